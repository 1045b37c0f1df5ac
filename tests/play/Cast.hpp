#pragma once
#include "game/area/WdPartyAreaHelper.hpp"
#include "game/base/Shuffle.hpp"
#include "tests/play/Mortal.hpp"

/// What somebody has bought for the weather play.
struct Wardrobe {
    int upgrades = 0;  // the level of each
    int lead = 1;      // at which his hero begins
};

/// Which way on somebody takes: any, or rather one that pays two skills, or one to a fight.
enum class Doors { Any, Two, Fight };

/// One of the cast at the weather play.
class Member : public Mortal {
  public:
    using Report = std::function<void(const std::string& line)>;
    struct Part {
        int hero, seed;
        Wardrobe bought;
        Doors doors;
        const Skill& player;
    };
    Member(const Part& part, Report report) : Mortal(part.player), part(part), report(std::move(report)) {}

  protected:
    static constexpr int stage = 101, lastFloor = 21;
    const Part part;
    const Report report;
    const Ref<Wounds> wounds = make<Wounds>();

    /// In the Greenroom, with every upgrade at the level wished and as many of the cast as come along by
    /// then.
    void arrive() {
        const auto& [upgrades, lead] = part.bought;
        shuffle(part.seed);
        openArea(WdAreaKey::partyVillage);
        seconds(2);
        listen();
        WdPlayerEntity& player = *world().player();
        for (const auto& [code, upgrade] : rules->partyUpgrades)
            if (upgrades > 0) player.SetPartyUpgrade(code, upgrades);
        std::vector<int> others;
        for (const auto& [code, row] : rules->hero)
            if (row->IsForParty() && row->state == WdHeroState::Ready) others.push_back(code);
        Shuffle(others);
        others.resize(std::min(others.size(), size_t(upgrades * 6)));
        for (int code : others) player.AddUnlockedInParty(code);
        player.AddPartyHero(part.hero);
        player.AddUnlockedInParty(part.hero);
        player.SetPartyHeroStartingLv(part.hero, lead);
        world().ChangeHero(part.hero);
        seconds(1);
        world().eventBus->onAttack.Add(wounds.get(), &Wounds::OnAttack);
    }
    bool isOnStage() const {
        return area().key().act == stage && !popups().IsOpened(WduPopupType::PartyWrapUp);
    }
    /// By how much a door may be farther than others and still be taken.
    float wish(WdPartyAreaType to) const {
        const float life = hero().entity->stats.hpRate;
        constexpr float anyway = 100;
        if (to == WdPartyAreaType::Heal && life < 0.5f) return anyway;
        if (to == WdPartyAreaType::Survival && life < 0.8f) return -anyway;
        if (to == WdPartyAreaType::Survival && part.doors == Doors::Two) return anyway;
        return to == WdPartyAreaType::Battle && part.doors != Doors::Any ? anyway / 2 : 0;
    }
    /// Fights, fetches hearts when he is hurt, and keeps his ground as long as others are still to come.
    void play() {
        constexpr int Heart = 471;
        if (hero().entity->stats.hpRate < 0.7f)
            for (const auto& [no, drop] : area().dropMaterials)
                if (drop->code() == Heart && distance(drop->pos()) < 6) return steerTo(drop->pos());
        holdsOut = area().key().type == WdPartyAreaType::Survival && area().entity->remainTime() > 0;
        fight();
    }
};

/// A whole play. Goes through any door, but to the soup when he is hurt, and only unhurt where he has to
/// survive. Tells of each floor as a ride does, survival floors by negative numbers, and in the end of the
/// last floor, the time and the coins.
class Play : public Member {
  public:
    using Member::Member;
    void TestBody() override {
        arrive();
        const double start = Time::now;
        ASSERT_TRUE(use(object(Board), [&] { return popups().IsOpened(WduPopupType::StartParty); }));
        listen();
        ASSERT_TRUE(until([&] { return isOnStage(); }));
        int floor = 1;
        while (isOnStage()) {
            floor = area().key().level;
            if (!playFloor() || !leave()) break;
        }
        const bool isStuck = isOnStage() && !hero().IsDead() && floor < lastFloor;
        report(str("end ", floor, ' ', int(isStuck), ' ', int(Time::now - start), ' ',
                   world().player()->NeedBattleBook().coin));
    }

  private:
    static constexpr int Board = 856, Plate = 111;

    bool playFloor() {
        seconds(1);
        const WdAreaKey here = area().key();
        const double start = Time::now;
        while (isOnStage() && !area().IsCleared() && Time::now < start + 400) {
            if (!isFree()) listen();
            play();
        }
        const bool cleared = isOnStage() && area().IsCleared();
        const int floor = here.type == WdPartyAreaType::Survival ? -here.level : here.level;
        report(str(floor, ' ', int(cleared), ' ', int(Time::now - start), " - ", wounds->from));
        return cleared;
    }
    /// Takes the rewards and goes on.
    bool leave() {
        seconds(1);
        gather();
        for (const auto& [no, o] : std::map(area().objects)) {
            if (o->code() != Plate) continue;
            walkTo(o->pos(), 0.15f, 12);
            seconds(2);
            listen();
        }
        const int floor = area().key().level;
        Ref<WdObject> way;
        float least = 1e9f;
        for (const auto& [key, doors] : area().GetGates()) {
            const WdAreaKey to = WdAreaKey::From(key);
            const float far = distance(doors.front()->pos()) - wish(to.type);
            if (to.act == stage && far < least) least = far, way = doors.front();
        }
        const auto gone = [&] { return area().key().level != floor || !isOnStage(); };
        if (!way || use(way, gone)) return bool(way);
        gather();  // the key had just fallen out of its box
        return use(way, gone);
    }
};

/// Comes to one floor unhurt, with the company that the doors before have given.
class Scene : public Member {
  public:
    Scene(const Part& part, WdPartyAreaType type, int floor, Report report)
        : Member(part, std::move(report)), type(type), floor(floor) {}
    void TestBody() override {
        arrive();
        WdAreaEntrance entrance{WdAreaKey::Build(stage, floor, type), WdAreaEntranceMethod::Gate};
        entrance.rewards = {{WdRewardType::Skill, part.hero, 0}};
        world().ChangeArea(entrance);
        ASSERT_TRUE(until([&] { return isOnStage(); }));
        // What a door promises lies on the floor behind it, and is his when he leaves that.
        if (floor > 1) world().AddHelper(part.hero, hero().pos());
        for (int before = 1; before < floor - 1; ++before) join(before);
        hero().entity->stats.RecoverAll();
        const double start = Time::now;
        while (isOnStage() && !area().IsCleared() && Time::now < start + 200) isFree() ? act() : listen();
        tell(isOnStage() && !hero().IsDead() && area().IsCleared(), int(Time::now - start));
    }

  protected:
    virtual void act() { play(); }
    virtual void tell(bool cleared, int time) {
        report(str(int(cleared), ' ', time, ' ', int(area().entity->theme)));
    }

  private:
    const WdPartyAreaType type;
    const int floor;

    /// What the door promised that he took on a floor before.
    void join(int before) {
        auto gates =
            make<WdPartyAreaHelper>()->MakeGates(WdAreaKey::Build(stage, before, WdPartyAreaType::Battle));
        Shuffle(gates);
        const auto gate = std::ranges::max_element(gates, {}, [&](auto& g) { return wish(g.type); });
        for (const WdReward& reward : gate->rewards)
            if (reward.type == WdRewardType::Skill)
                rules->hero.contains(reward.code) ? world().AddHelper(reward.code, hero().pos())
                                                  : world().EquipSkill(reward.code);
    }
};

/// The same, standing still.
class Idler : public Scene {
  public:
    using Scene::Scene;
    void act() override { stand(); }
};
