#include "client/config/views/ConfigRow.h"

namespace client {

bool TableCell::pathExists(const ConfigPath& searchedPath) {
    const std::optional<bool> isFound = LuaConfigUtil::hasConfigIfScriptsLoaded(searchedPath);
    isExistenceKnown = isExistenceKnown && isFound;
    return isFound.value_or(false);
}

std::string TableCell::nameOrId() const {
    const std::string& text = LuaConfigUtil::getConfigString(path);
    return text.empty() ? path.rowId() : text;
}

}  // namespace client
