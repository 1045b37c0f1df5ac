#pragma once
#include <map>
#include <string>

/// Keeps a button from firing twice and plays its sound. Handlers of buttons begin with
///     if (!Bec::instance.Can()) return;
/// Where a press costs something or answers a question they ask Means() before.
class Bec {
  public:
    static constexpr float defaultThreshold = 0.25f;
    static Bec instance;
    bool denyAll = false;

    bool Can(const std::string& name = "default") { return CanEnter(name, defaultThreshold, "click"); }
    /// Lets a name through again only so many seconds of real time after the last time.
    bool CanEnter(const std::string& name, float threshold, const std::string& fx);
    /// Whether the last press is meant for what has been there since that real time. Who taps on in haste
    /// means nothing that has come up meanwhile; after a pause he has seen it.
    static bool Means(double since);
    /// Whether the last press belongs to a text that was there until that real time: who taps on to read ends
    /// with some taps too many. Who still taps after a while wants something.
    static bool ReadsOn(double until);
    void Clear();
    void Clear(const std::string& name) { last.erase(name); }

  private:
    std::map<std::string, double> last;
};
