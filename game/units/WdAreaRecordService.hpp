#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/base/Repository.hpp"
#include "game/world/World.hpp"

/// Keeps records that belong to areas. Those of dungeons end when their world moves to another act.
template <class Repository>
class WdAreaRecordService : public Object, public WdDataService {
  public:
    using Row = typename Repository::Row;
    AutoWired<Repository> repository;

    /// A number without a record does nothing.
    void Delete(int no) { repository->Delete(no); }
    void OnReadyDungeon(WorldType world) override {
        repository->DeleteIf(
            [&](const Row& row) { return row.area.IsDungeon() && row.area.GetWorldType() == world; });
    }
    void OnBuildFloor(WdAreaKey key) override {
        for (const Ref<Row>& row : ofArea(key)) Delete(row->no);
    }
    void OnStartArea(WdAreaKey) override {}

  protected:
    std::vector<Ref<Row>> ofArea(const WdAreaKey& key) const { return repository->ReadAllIndex1(key.code()); }
    /// Gives the record its number and stores it.
    Ref<Row> store(Ref<Row> row) {
        row->no = repository->GetMaxPk() + 1;
        repository->Create(row);
        return row;
    }
};
