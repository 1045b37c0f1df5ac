#pragma once
#include <typeindex>

#include "engine/scene/Component.hpp"
#include "game/story/WdScriptService.hpp"
#include "game/story/WduInteractiveMenu.hpp"
#include "game/world/WdIScriptPresenter.hpp"

class AccountService;
class SettingService;
class SoundService;
class StringBundleService;
class WdArea;
class WdArtifactService;
class WdEnemy;
class WdCamera;
class WdSceneShot;
struct WdNpcEntity;
class WdRewardService;
class WduMonologue;
class WduPopups;
class WduScriptCropBox;
class WduTalkBoxPooler;
class WduUIPresenter;
class WorldSaveService;

/// Plays scripts, block after block, and lets anybody say a word. Whatever plays runs on this object: it goes
/// on when whoever asked for it has better things to do.
class WdScriptPresenter : public Component, public WdIScriptPresenter {
    AutoWired<WdScriptService> scriptService;
    AutoWired<WdRewardService> rewardService;
    AutoWired<WorldService> worldService;
    AutoWired<WdNpcService> npcService;
    AutoWired<WdPetService> petService;
    AutoWired<StringBundleService> sb;
    AutoWired<SoundService> soundService;
    AutoWired<WdQuestService> questService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WdHistoryService> historyService;
    AutoWired<WdArtifactService> artifactService;
    AutoWired<RuleService> ruleService;
    AutoWired<AccountService> accountService;
    AutoWired<WorldSaveService> worldSaveService;
    AutoWired<SettingService> settingService;

  public:
    // Authored
    Ref<WduTalkBoxPooler> _talkBoxPooler;
    Ref<WduScriptCropBox> _cropBox;
    Ref<WduMonologue> _monologueBox;

    Ref<World> world;
    Ref<WdScript> script;  // that is played, or was played last

    void Boot(World& world) override;
    bool isPlaying() const override { return playing > 0; }
    bool hasMonologue() const override;
    Ref<RuleScript> GetScript(WdNpc& npc) const override;

    // Scripts. A request that comes while something plays is dropped.
    void PlayHeroScript(Ref<RuleScript> rule) override;
    Routine<> PlayNpcScript(Ref<WdNpc> npc) override;
    Routine<> PlayNoRuleScript(std::string profile) override;
    Routine<> PlayNoRuleScript(Ref<WdScriptProfile> profile);

    // Single words, in the player's language
    Routine<> PlayTalk(Ref<WdUnit> unit, std::string text) override;
    void PlaySimpleMonolog(std::string text) override;
    Routine<> PlaySimpleMonologWait(std::string text) override;

    void OnTouch() override;
    void ReadMonologue() override;
    /// What the NewGame block starts.
    void SetNextGame(WorldType type, WdGameMode mode) { nextGameType = type, nextGameMode = mode; }

    // What blocks have in common
    Ref<WdUnit> FindTargetUnit(WdUnitKey unit) const;
    /// Throws when the marker is none.
    WdVec GetPos(const std::string& marker, WdVec offset) const;
    std::string GetTalkMessage(WdUnitKey unitKey, ScriptSequence sequence,
                               const std::vector<std::string>& messages);
    std::string GetTalkerName(const WdUnit& unit);
    bool IsSatisfied(const WdScIfData& condition) const;
    static bool CheckSatisfied(int current, int value, WdScIfValueCondition vc);

    void onCreate() override;
    void onDestroy() override;
    void fields(rec::Fields& v) override;

  private:
    // The player (WdScriptPresenter.cpp)
    /// The world holds still while one of these lives.
    class Playing {
      public:
        explicit Playing(WdScriptPresenter& player) : player(&player) { player.countPlaying(1); }
        Playing(const Playing&) = delete;
        ~Playing() {
            if (player) player->countPlaying(-1);
        }

      private:
        Ref<WdScriptPresenter> player;
    };
    void countPlaying(int change);
    using Handler = std::function<Routine<>(Ref<WdScBlock>)>;
    template <class B>
    void handle(Routine<> (WdScriptPresenter::*play)(Ref<B>)) {
        handlers[typeid(B)] = [this, play](Ref<WdScBlock> block) {
            return (this->*play)(Ref<B>(static_cast<B*>(block.get())));
        };
    }
    Routine<> PlayHeroScriptRoutine(Ref<RuleScript> rule);
    Routine<> playScriptOf(Ref<WdNpc> npc);
    Routine<> playProfile(Ref<WdScriptProfile> profile);
    Routine<> PlayScriptLines(Ref<WdNpc> talker = nullptr);
    Routine<> playBlocks(Ref<WdScriptProfile> profile);
    void OnScriptDone();
    /// What was paid for, or comes from a part that isn't told again, belongs to the player already.
    void earnRewards() { earned = rewards.size(); }
    void grantEarnedRewards();
    void holdRendering();
    void releaseRendering();
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate);
    void OnStartSceneScript(Ref<RuleScript> rule) { PlayHeroScript(rule); }
    void OnEnemyDead(Ref<WdEnemy> enemy);
    Routine<> tellAfterFight(Ref<RuleScript> rule);
    void OnHeroDead();
    void OnHeroBack();
    void breakOff();
    /// Once the one that was broken off has ended.
    Routine<> tellAnother(bool isWanted);

    // What is said (WdScriptTalks.cpp)
    void handleTalks();
    Routine<> PlaySimpleTalk(Ref<WdUnit> unit, std::string text);
    Routine<> talkAlone(Ref<WdUnit> unit, std::string text);
    Routine<> monologueAlone(std::string text);
    Routine<> showMonologue(std::string text);
    /// The number that was chosen; none when the menu was closed without a choice. The pad begins at `focus`.
    Routine<std::optional<int>> choose(std::vector<WduInteractiveMenu::Menu> menus, size_t focus = 0);
    Routine<> openPopup(WduPopupType type);
    bool isShown(const WdScMenuInfo& item);
    std::string textOf(ScriptSequence sequence, const std::vector<std::string>& keys);
    Routine<> PlayTalk(Ref<WdScTalk> block);
    Routine<> PlaySeqTalk(Ref<WdScSeqTalk> block);
    Routine<> PlayMenuTalk(Ref<WdScMenuTalk> block);
    Routine<> PlayMenu(Ref<WdScMenu> block);
    Routine<> PlayMenuPopup(Ref<WdScMenuPopup> block);
    Routine<> PlayMonologue(Ref<WdScMonologue> block);

    // What is shown (WdScriptStaging.cpp)
    void handleStaging();
    /// None, and a line in the log, when the unit isn't here.
    Ref<WdUnit> target(WdUnitKey key, const char* trouble = "can not found target: ") const;
    Ref<WdUnit> actorOf(WdUnitKey key, const std::string& soundFx);
    static void TurnCollider(WdUnit& unit, bool on);
    /// Whoever was named as well, as far as there is room.
    void show(Ref<WdUnit> first, float easing);
    void leaveStage();
    Routine<> WalkTo(Ref<WdUnit> unit, std::function<WdVec()> goal, WdUnitFaceSide lastSide);
    /// A pet keeps to the side where nobody stands.
    WdVec freeSide(const std::string& marker, WdVec offset) const;
    WdVec sideInSight(const std::string& marker, WdVec offset) const;
    void stopStrollers(const Ref<WdNpc>& talker);
    /// Two who talk stand side by side, in sight: nobody in front of the other, nor under his words.
    Routine<> stepAside(Ref<WdNpc> talker);
    Routine<> PlayAnim(Ref<WdUnit> unit, Ref<WdScAnimation> block);
    Routine<> PlaySetPosition(Ref<WdScSetPosition> block);
    Routine<> PlayWalkTo(Ref<WdScWalkTo> block);
    Routine<> PlayCamTarget(Ref<WdScCamTarget> block);
    Routine<> PlayScreenCrop(Ref<WdScScreenCrop> block);
    Routine<> PlayFadeScreen(Ref<WdScFadeScreen> block);
    Routine<> PlayFaceSide(Ref<WdScFaceSide> block);
    Routine<> PlayJump(Ref<WdScJump> block);
    Routine<> PlayDoing(Ref<WdScDoing> block);
    Routine<> PlayAnimation(Ref<WdScAnimation> block);
    Routine<> PlayCarry(Ref<WdScCarry> block);
    Routine<> PlayCarryHide(Ref<WdScCarryHide> block);
    Routine<> PlayWait(Ref<WdScWait> block);
    Routine<> PlayNoon(Ref<WdScNoon> block);
    Routine<> PlaySoundEffect(Ref<WdScSoundEffect> block);
    Routine<> PlayTouch(Ref<WdScTouch> block);
    Routine<> talkAfterwards(Ref<WdUnit> unit);
    Routine<> PlaySetState(Ref<WdScSetState> block);

    // What changes the world, and what is played (WdScriptChanges.cpp)
    void handleChanges();
    Routine<> PlayChangeArea(Ref<WdScChangeArea> block);
    Routine<> PlayMoveNpc(Ref<WdScMoveNpc> block);
    Routine<> PlayNewNpc(Ref<WdScNewNpc> block);
    Routine<> PlayRemoveNpc(Ref<WdScRemoveNpc> block);
    Routine<> PlayNewPet(Ref<WdScNewPet> block);
    Routine<> PlayRemoveMaterial(Ref<WdScRemoveMaterial> block);
    Routine<> PlayHistory(Ref<WdScHistory> block);
    Routine<> PlayAreaFlag(Ref<WdScAddAreaFlag> block);
    Routine<> PlayPopup(Ref<WdScPopup> block);
    Routine<> PlayReadScroll(Ref<WdScReadScroll> block);
    Routine<> PlayBackUp(Ref<WdScBackUp> block);
    Routine<> PlayReward(Ref<WdScReward> block);
    Routine<> PlayQuest(Ref<WdScQuest> block);
    Routine<> PlayQuestComplete(Ref<WdScQuestComplete> block);
    Routine<> PlayRecoverHero(Ref<WdScRecoverHero> block);
    Routine<> PlayOpenPortal(Ref<WdScOpenPortal> block);
    Routine<> PlayNewGame(Ref<WdScNewGame> block);
    Routine<> PlayReview(Ref<WdScReview> block);
    Routine<> PlayIf(Ref<WdScIf> block);
    Routine<> PlayIfAll(Ref<WdScIfAll> block);
    Routine<> PlayEndIf(Ref<WdScEndIf> block);
    Routine<> PlayStop(Ref<WdScStop> block);
    Routine<> PlaySubScript(Ref<WdScSubScript> block);
    void bring(Ref<WdNpcEntity> record);
    void collect(WdReward reward);
    void finishQuest(const Ref<WdScReward>& first);
    bool completesQuest() const;

    WdCamera& mainCam() const;
    WduUIPresenter& ui() const;

    std::unordered_map<std::type_index, Handler> handlers;
    int playing = 0;
    WdAreaKey playedIn;     // where what is playing began, or where it leads to
    bool skipFlag = false;  // up to the next EndIf
    bool stopFlag = false;
    bool brokenOff = false;          // the hero fell or left; it can be told again
    std::vector<Ref<WdUnit>> stage;  // whom the scene is about
    Ref<WdSceneShot> shot;
    Handle<> demandRenderingRoutine, afterFight;
    std::vector<WdReward> rewards;  // to be handed out at the end
    size_t earned = 0;              // the first of them can't be lost any more
    std::vector<WdReward> unshown;  // collected before their turn
    WorldType nextGameType{};
    WdGameMode nextGameMode{};
};
