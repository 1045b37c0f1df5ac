/*
 * Creates the records of persons and moves them between areas.
 */
#include "game/units/WdNpcService.hpp"

BEAN(Repository, WdNpcRepository);
BEAN(Service, WdNpcService);

void WdNpcEntity::fields(rec::Fields& v) {
    v("no", no)("area", area)("code", code)("pos", pos)("talkCount", talkCount)("closeness", closeness);
    v("param1", param1)("param2", param2);
}

Ref<WdNpcEntity> WdNpcService::NewNpc(const WdAreaKey& key, int code, WdVec pos) {
    auto npc = make<WdNpcEntity>();
    npc->no = npc->code = code;
    npc->area = key;
    npc->pos = pos;
    repository->Create(npc);
    return npc;
}

void WdNpcService::ChangeArea(WdNpcEntity& entity, const WdAreaKey& area) {
    // Keeps the record alive while the repository doesn't hold it.
    Ref<WdNpcEntity> npc = &entity;
    // The area is an index of the repository, so the record leaves under the old area before the
    // field changes.
    repository->Delete(npc->code);
    npc->area = area;
    repository->Create(npc);
}
