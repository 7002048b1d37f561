#include "LuaDes_generated.h"
#include "engine/core/Error.h"
#include "engine/core/Gzip.h"
#include "engine/core/Text.h"
#include "tools/pack/Packing.h"

#include <lua.hpp>

#include <algorithm>
#include <memory>
#include <vector>

namespace tools {
namespace {

struct Script {
    std::string name;
    std::string file;  ///< its path in the folder
    std::string text;
};

/// Escapes all bytes, because a quote or a line feed would break the Lua string.
std::string scriptReturning(const std::string& bytes) {
    std::string text = "return \"";
    for (const char byte : bytes) text += fmt::format("\\{:03}", static_cast<unsigned char>(byte));
    return text + "\"\n";
}

/// Compiles a script without running it. If it has a mistake, this throws a message like "town/inn.lua:12:
/// '}' expected". Otherwise the mistake would only be found on a phone.
void checkSyntax(const Script& script) {
    const std::unique_ptr<lua_State, decltype(&lua_close)> lua(luaL_newstate(), &lua_close);
    if (luaL_loadbuffer(lua.get(), script.text.data(), script.text.size(), ("@" + script.file).c_str()) != 0)
        throw engine::FormatError("{}", lua_tostring(lua.get(), -1));
}

}  // namespace

ScriptPack makeScriptPack(const std::string& folder) {
    std::vector<Script> scripts;
    for (const auto& [file, bytes] : readFolder(folder)) {
        const bool isScript = file.ends_with(".lua");
        if (!isScript && !file.ends_with(".pb")) continue;
        const std::string name = file.substr(file.rfind('/') + 1);
        scripts.push_back({name.substr(0, name.find('.')), file, isScript ? bytes : scriptReturning(bytes)});
    }
    std::ranges::sort(scripts, {}, &Script::name);

    ScriptPack pack;
    engine::text::MapIgnoringCase<std::string> filesByName;
    flatbuffers::FlatBufferBuilder builder;
    std::vector<flatbuffers::Offset<LuaDes::OneDesData>> records;
    for (const Script& script : scripts) {
        if (const auto [existingScript, isNew] = filesByName.emplace(script.name, script.file); !isNew)
            throw engine::ArgumentError(
                "{} and {} have the same name, which scripts can't have even in different folders",
                existingScript->second, script.file);
        checkSyntax(script);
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
