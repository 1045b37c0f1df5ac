/*
 * Creates the records of things in an area and deletes them together.
 */
#include "game/units/WdObjectService.hpp"

BEAN(Repository, WdObjectRepository);
BEAN(Service, WdObjectService);

void WdObjectEntity::fields(rec::Fields& v) {
    v("no", no)("area", area)("code", code)("pos", pos)("hp", hp)("value", value);
}

Ref<WdObjectEntity> WdObjectService::NewObject(const WdAreaKey& key, int code, WdVec pos) {
    auto object = make<WdObjectEntity>();
    object->area = key;
    object->code = code;
    object->pos = pos;
    // Must be above 0, or the new object would count as dead at once.
    object->hp = GetHp(code);
    return store(object);
}

void WdObjectService::ClearAll(const WdAreaKey& key) {
    // GetObjects returns a list of its own, so deleting doesn't disturb the loop.
    for (const Ref<WdObjectEntity>& object : GetObjects(key)) Delete(object->no);
}
