/*
 * Finds the records of persons by number or by area, on top of the shared service for area
 * records.
 */
#pragma once
#include "game/units/WdAreaRecordService.hpp"
#include "game/units/WdNpcEntity.hpp"

class WdNpcService : public WdAreaRecordService<WdNpcRepository> {
  public:
    /// Throws when somebody with this code exists already.
    Ref<WdNpcEntity> NewNpc(const WdAreaKey& key, int code, WdVec pos);
    Ref<WdNpcEntity> Get(int no) const { return repository->Read(no); }
    std::vector<Ref<WdNpcEntity>> GetNpcs(const WdAreaKey& key) const { return ofArea(key); }
    // Use this rather than setting the area directly, which would leave the index behind.
    void ChangeArea(WdNpcEntity& entity, const WdAreaKey& area);
};
