#include "game/base/NativeService.hpp"

#include <cstdlib>

BEAN(Service, NativeService);

std::string NativeService::GetCountryCode() const {
    for (const char* name : {"LC_ALL", "LANG"}) {  // like ko_KR.UTF-8
        const char* value = std::getenv(name);
        std::string locale = value ? value : "";
        size_t line = locale.find('_');
        if (line != locale.npos && locale.size() >= line + 3) return locale.substr(line + 1, 2);
    }
    return "UN";
}
