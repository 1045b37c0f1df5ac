#include "game/base/AnalyticsService.hpp"

BEAN(Service, AnalyticsService);
