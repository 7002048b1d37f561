#include "client/config/tables/ConfigTable.h"
#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "tools/pack/Packing.h"

namespace tools {

void convertTables(const std::string& folder, const std::string& output) {
    for (const std::string& file : engine::files::filesIn(folder)) {
        if (!file.ends_with(".txt")) continue;
        const std::size_t start = file.rfind('/') + 1;
        const std::string name = file.substr(start, file.rfind('.') - start);
        const auto tableFactory = client::ConfigRelevance::getConfig().find(name);
        if (tableFactory == client::ConfigRelevance::getConfig().end())
            throw engine::ArgumentError("the client has no table \"{}\"", name);
        engine::files::write(output + "/" + name + ".byte",
                             tableFactory->second()->decodeFromStr(engine::files::readText(file)));
    }
}

}  // namespace tools
