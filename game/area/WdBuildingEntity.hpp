#pragma once
#include "engine/core/Record.hpp"
#include "game/base/Repository.hpp"
#include "game/world/WdVec.hpp"

ENUM(WdBuildingWorkType, None, MaterialCrafting)

/// Something that a building makes; the first in its queue is running.
struct WdBuildingWork : Object {
    WdBuildingWorkType type{};
    int code = 0;  // of the material made
    int amount = 0;
    int p1 = 0, p2 = 0;
    double start = 0;  // when it was queued, in world time
    float duration = 0;

    double completeAt() const { return start + double(duration); }
    void beforeWrite() { savedCompleteAt = completeAt(); }
    void fields(rec::Fields& v);

  private:
    double savedCompleteAt = 0;
};

/// A building as it is saved.
struct WdBuildingEntity : Object {
    int no = 0;
    int area = 0;  // code of its area
    int code = 0;
    int level = 1;
    WdVec pos;  // middle of its footprint
    std::vector<Ref<WdBuildingWork>> works;

    int pk() const { return no; }
    int index1() const { return area; }
    void fields(rec::Fields& v);
};

class WdBuildingRepository : public Repository2<WdBuildingEntity> {};

/// The plan of a building that can be put up.
class WdBuildingBpDAO : public Object {
  public:
    int code = 0;
    int pk() const { return code; }
    void fields(rec::Fields&) {}
};

class WdBuildingBpRepository : public Repository1<WdBuildingBpDAO> {};
