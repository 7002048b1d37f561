#include "client/config/views/ConfigRow.h"

namespace client {

bool Cell::find(const ConfigPath& what) {
    const std::optional<bool> answer = LuaConfigUtil::hasConfigIfScriptsLoaded(what);
    certain = certain && answer;
    return answer.value_or(false);
}

std::string Cell::nameOrId() const {
    const std::string& text = LuaConfigUtil::getConfigString(path);
    return text.empty() ? path.rowId() : text;
}

}  // namespace client
