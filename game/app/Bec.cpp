/*
 * Spaces out entries of the same name, and tells by when a run of input began whether it counts.
 */
#include "game/app/Bec.hpp"

#include "engine/input/Input.hpp"
#include "game/app/SoundService.hpp"

Bec Bec::instance;

bool Bec::CanEnter(const std::string& name, float threshold, const std::string& fx) {
    auto known = last.find(name);
    // A refusal doesn't renew the time: with a threshold of 0.5, tries at 0, 0.4 and 0.6 give yes,
    // no, yes.
    if (denyAll || (known != last.end() && Time::real - known->second < threshold)) return false;
    last[name] = Time::real;
    if (auto sound = BeanContainer::GetBean<SoundService>()) sound->PlayFx(fx, true);
    return true;
}

bool Bec::Means(double since) {
    constexpr double glance = 0.4;
    return Input::runBegan() > since && Time::real - since >= glance;
}

bool Bec::ReadsOn(double until) {
    constexpr double longest = 1.5;
    return Input::runBegan() <= until && Time::real - until <= longest;
}

void Bec::Clear() {
    last.clear();
    denyAll = false;
}
