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
        const auto make = client::ConfigRelevance::getConfig().find(name);
        if (make == client::ConfigRelevance::getConfig().end())
            throw engine::ArgumentError("the client has no table \"{}\"", name);
        engine::files::write(output + "/" + name + ".byte",
                             make->second()->decodeFromStr(engine::files::readText(file)));
    }
}

}  // namespace tools
