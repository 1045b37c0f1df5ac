/*
 * Creates and stores the records of breakable objects, and lists the fields that are kept of them.
 */
#include "game/units/WdResourceService.hpp"

#include "game/world/RuleService.hpp"

BEAN(Repository, WdResourceRepository);
BEAN(Service, WdResourceService);

void WdResourceEntity::fields(rec::Fields& v) {
    v("no", no)("area", area)("code", code)("pos", pos)("hp", hp)("value", value);
}

// A new object starts with the full life of its rule, and goes to the store with no still 0 and
// value empty.
Ref<WdResourceEntity> WdResourceService::NewResource(const WdAreaKey& key, int code, WdVec pos) {
    auto resource = make<WdResourceEntity>();
    resource->area = key;
    resource->code = code;
    resource->pos = pos;
    resource->hp = ruleService->resources.at(code)->life;
    return store(resource);
}
