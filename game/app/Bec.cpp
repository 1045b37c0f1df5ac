#include "game/app/Bec.hpp"

#include "game/app/SoundService.hpp"

Bec Bec::instance;

bool Bec::CanEnter(const std::string& name, float threshold, const std::string& fx) {
    auto known = last.find(name);
    if (denyAll || (known != last.end() && Time::real - known->second < threshold)) return false;
    last[name] = Time::real;
    if (auto sound = BeanContainer::GetBean<SoundService>()) sound->PlayFx(fx, true);
    return true;
}

void Bec::Clear() {
    last.clear();
    denyAll = false;
}
