#include "client/resource/holders/ConfigLoadParam.h"

#include "client/config/ByteArray.h"
#include "client/config/tables/ConfigTable.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"

namespace client {

std::shared_ptr<IConfigDataBase> ConfigLoadParam::getConfig(const std::string& name) {
    if (_config) return _config;
    const auto tableFactory = ConfigRelevance::getConfig().find(name);
    if (tableFactory == ConfigRelevance::getConfig().end()) return nullptr;
    try {
        const auto table = tableFactory->second();
        ByteArray reader(_bytes);
        table->decodeFromByteArray(reader);
        _config = table;
        saveToSd();
        _bytes = {};
    } catch (const engine::FormatError& error) {
        fail(error.what());
    }
    return _config;
}

void ConfigLoadParam::fail(const std::string& reason) const {
    engine::log::error("the table in {} is damaged: {}", url, reason);
}

void ConfigLoadParam::Destroy(bool removeAll) {
    DecodingLoadParam::Destroy(removeAll);
    _bytes = {};
}

}  // namespace client
