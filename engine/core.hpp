#pragma once
// What every source file starts with (precompiled): the standard library and the engine's core.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/EventBusTopic.hpp"
#include "engine/core/Files.hpp"
#include "engine/core/Log.hpp"
#include "engine/core/Object.hpp"
#include "engine/core/Random.hpp"
#include "engine/core/Record.hpp"
#include "engine/core/Routine.hpp"
#include "engine/core/Text.hpp"
#include "engine/core/Time.hpp"
#include "engine/core/Vec.hpp"
