#pragma once
#include <map>

#include "engine/ui/Text.hpp"
#include "game/app/GoPooler.hpp"
#include "game/areagen/BluePrint.hpp"
#include "game/world/WdActors.hpp"
#include "game/world/WdAreaKey.hpp"

class RuleService;
class StringBundleService;
class WdArea;
class WdAreaService;
class WdEnemy;
class WdHero;
class WdUnit;
class World;
class WorldService;
enum class WdObjectType : int;

/// A dot on a map.
class WduMinimapTag : public GoItem {
  public:
    Ref<Image> icon;
    void fields(rec::Fields& v) override;
};

/// The dots of an area's units, each kind in a box of its own. A unit that has gone leaves its dot where it
/// was.
class WduMinimapTags : public Component {
  public:
    static constexpr float tile = 5;  // units of the canvas that a tile of the map takes
    AutoWired<GoPooler> goPooler;
    Ref<SceneNode> enemyBox, heroBox, objectBox;
    Ref<WduMinimapTag> enemyMold, heroMold, objectMold;
    std::map<WdObjectType, Ref<Sprite>> objectLooks;  // objects of other types have no dot

    void Clear();
    void AddHero(WdHero& hero);
    void AddEnemy(WdEnemy& enemy);
    void AddEnemies(WdArea& area);
    void AddObjects(WdArea& area);
    void RemoveTag(const WdUnitKey& key);
    /// Puts every dot where its unit is.
    void Place(WdArea& area);
    static Vec2 UnitPosInMinimap(const WdUnit& unit);
    void fields(rec::Fields& v) override;

  private:
    Ref<WduMinimapTag> add(const WdUnitKey& key, const Ref<WduMinimapTag>& mold, const Ref<SceneNode>& box);
    std::map<WdUnitKey, Ref<WduMinimapTag>> tags;
};

/// The map of the area in a corner of the HUD, with the hero in its middle.
class WduMinimap : public Component {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<WdAreaService> areaService;
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> stringBundleService;
    Ref<UiRect> anchor;  // moves under the hero
    Ref<RawImage> mapImage;
    Ref<Text> floorLabel;
    Ref<WduMinimapTags> tags;

    void Boot(World& world);
    void Display();
    void RefreshUI();
    void OnClickMinimap();
    static Color ColorOf(BpTileType type);
    void fields(rec::Fields& v) override;

  private:
    std::string floorText() const;
    Routine<> TraceAll();
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Display(); }
    void OnEnemyDead(Ref<WdEnemy> enemy);
    void OnEnemyBorn(Ref<WdEnemy> enemy);
    Ref<World> world;
    Handle<> traceRoutine;
};
