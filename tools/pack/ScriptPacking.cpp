#include "LuaDes_generated.h"
#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Gzip.h"
#include "engine/core/Text.h"
#include "tools/pack/Packing.h"

#include <algorithm>
#include <vector>

namespace tools {
namespace {

struct Script {
    std::string name;
    std::string text;
};

/// Escapes everything, so that any bytes are good Lua.
std::string asScript(const std::string& bytes) {
    std::string text = "return \"";
    for (const char byte : bytes) text += fmt::format("\\{:03}", static_cast<unsigned char>(byte));
    return text + "\"\n";
}

void collect(const std::string& folder, std::vector<Script>& found) {
    for (const std::string& file : engine::files::filesIn(folder)) {
        const std::string name = file.substr(file.rfind('/') + 1);
        if (name.ends_with(".lua"))
            found.push_back({name.substr(0, name.find('.')), engine::files::read(file)});
        else if (name.ends_with(".pb"))
            found.push_back({name.substr(0, name.find('.')), asScript(engine::files::read(file))});
    }
    for (const std::string& inner : engine::files::foldersIn(folder)) collect(inner, found);
}

}  // namespace

ScriptPack makeScriptPack(const std::string& folder) {
    if (!engine::files::folderExists(folder)) throw engine::FileError("there is no folder '{}'", folder);
    std::vector<Script> scripts;
    collect(folder, scripts);
    std::ranges::sort(scripts, {}, &Script::name);

    ScriptPack pack;
    engine::text::MapIgnoringCase<bool> names;
    flatbuffers::FlatBufferBuilder builder;
    std::vector<flatbuffers::Offset<LuaDes::OneDesData>> records;
    for (const Script& script : scripts) {
        if (!names.emplace(script.name, true).second)
            throw engine::ArgumentError("two scripts are called '{}'", script.name);
        records.push_back(LuaDes::CreateOneDesDataDirect(
            builder, static_cast<std::int32_t>(pack.scripts.size()),
            static_cast<std::int32_t>(script.text.size()), script.name.c_str()));
        pack.scripts += engine::gzip(script.text);
    }
    builder.Finish(LuaDes::CreateDesDataDirect(builder, &records));
    pack.index.assign(reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize());
    return pack;
}

}  // namespace tools
