/*
 * Creates, lists and clears the records of things by area.
 */
#pragma once
#include "game/units/WdAreaRecordService.hpp"
#include "game/units/WdObjectEntity.hpp"

class WdObjectService : public WdAreaRecordService<WdObjectRepository> {
  public:
    Ref<WdObjectEntity> NewObject(const WdAreaKey& key, int code, WdVec pos);
    std::vector<Ref<WdObjectEntity>> GetObjects(const WdAreaKey& key) const { return ofArea(key); }
    void ClearAll(const WdAreaKey& key);
    // The same for every code; NewObject starts with it.
    float GetHp(int code) const { return 100; }
};
