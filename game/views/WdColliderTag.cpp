/*
 * Registers the tag and lists its collider type as a field.
 */
#include "game/views/WdColliderTag.hpp"

REGISTER(WdColliderTag);

void WdColliderTag::fields(rec::Fields& v) { v("colliderType", colliderType); }
