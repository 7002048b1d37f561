#include "client/config/views/ConfigRow.h"

namespace client {

bool TableCell::find(const ConfigPath& what) {
    const std::optional<bool> answer = LuaConfigUtil::hasConfigIfScriptsLoaded(what);
    certain = certain && answer;
    return answer.value_or(false);
}

std::string TableCell::nameOrId() const {
    const std::string& text = LuaConfigUtil::getConfigString(path);
    return text.empty() ? path.rowId() : text;
}

}  // namespace client
