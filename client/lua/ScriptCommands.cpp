#include "client/core/Deployment.h"
#include "client/lua/LuaCommand.h"
#include "client/lua/LuaManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace client {
namespace {

using engine::Value;

/// The result for a C++ object is the name of its class.
std::string typeName(const Value& value) {
    switch (value.kind()) {
        case Value::Kind::none: throw engine::ArgumentError("a value is missing");
        case Value::Kind::boolean: return "boolean";
        case Value::Kind::int32:
        case Value::Kind::decimal: return "number";
        case Value::Kind::int64: return "int64";
        case Value::Kind::text: return "string";
        case Value::Kind::vector: return "Vector3";
        case Value::Kind::list: return "list";
        case Value::Kind::table:
        case Value::Kind::function:
        case Value::Kind::object: break;
    }
    return value.text();
}

/// Runs the test script only if its digest is in the settings, because an attacker could answer in place of
/// the content server and send any script.
void testLodComplete(LoadRequest& request, const Value& /*param*/) {
    HeldFile<JsonLoadParam> script(request, "_luaTest");
    if (!script) return;
    const std::string text = script->text();
    script.giveBack(true);
    if (engine::toHex(engine::sha256(text)) != Deployment::getInstance().developmentScriptDigest)
        return engine::log::warn("{} isn't run: it has not the digest of the settings", request.url());
    LuaManager::getInstance().getFuntion("execLoadString").call(text);
}

void loadTestScript() {
    // The result of getNewTime() begins with "?", and not every server accepts a second "?" in an address.
    const std::string time = engine::text::replaceAll(UrlManager::getNewTime(), "?", "%3F");
    const std::string address = UrlManager::GetServerFilePath("/aaatest/test.lua") + "?a=" + time;
    LoadManager::getInstance().LoadTxt(address, &testLodComplete, {.isReal = true, .isThrowError = false});
}

}  // namespace

LuaCommands scriptCommands() {
    static constexpr LuaCommand commands[]{
        {0, "returns the type of the value", [](const Value& value) { return typeName(value); }},
        {28, "runs the developers' test script", [] { loadTestScript(); }},
    };
    return commands;
}

}  // namespace client
