#pragma once
#include <map>
#include <string>

/// Keeps a button from firing twice and plays its sound. Handlers of buttons begin with
///     if (!Bec::instance.Can()) return;
class Bec {
  public:
    static constexpr float defaultThreshold = 0.25f;
    /// So many seconds nobody has read yet what has just come up: a second quick press isn't meant for it.
    static constexpr double reading = 0.5;
    static Bec instance;
    bool denyAll = false;

    bool Can(const std::string& name = "default") { return CanEnter(name, defaultThreshold, "click"); }
    /// Lets a name through again only so many seconds of real time after the last time.
    bool CanEnter(const std::string& name, float threshold, const std::string& fx);
    void Clear();
    void Clear(const std::string& name) { last.erase(name); }

  private:
    std::map<std::string, double> last;
};
