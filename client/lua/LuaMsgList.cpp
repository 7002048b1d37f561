#include "client/lua/LuaMsgList.h"

#include "client/net/ConnectionManager.h"
#include "client/net/MsgPacket.h"

#include <algorithm>

namespace client {
namespace {

std::string classOf(const LuaMsgStruct& handler) {
    return handler.ltable.parse<std::string>("classname");
}

engine::script::Function functionOf(const LuaMsgStruct& handler) {
    if (handler.luaFun) return handler.luaFun;
    const auto function = handler.ltable.function(handler.funName);
    if (!function) throw engine::ArgumentError("there is no function '{}'", handler.funName);
    return function;
}

}  // namespace

void LuaMsgList::add(LuaMsgStruct handler) {
    const bool isNamed = !handler.luaFun;
    const auto isSame = [&](const Entry& entry) {
        return isNamed ? entry.handler.funName == handler.funName : entry.handler.luaFun == handler.luaFun;
    };
    if (std::ranges::any_of(entries, isSame)) return;

    Entry added{std::move(handler)};
    if (!isNamed && !entries.empty()) {
        const std::string classname = classOf(added.handler);
        std::vector<Entry> kept;
        for (const Entry& entry : entries) {
            // The first handler may lack a "classname", and classOf() would throw then.
            if (entry.handler.ltable.get(engine::Value("classname")).text() == classname)
                added.lastPacket = std::max(added.lastPacket, entry.lastPacket);
            else
                kept.push_back(entry);
        }
        entries = std::move(kept);
    }
    entries.push_back(std::move(added));
}

bool LuaMsgList::call(const std::shared_ptr<MsgPacket>& packet) {
    const std::uint64_t number = ++packets;
    const std::uint32_t logouts = ConnectionManager::getInstace().logouts;
    bool isKept = false;
    while (true) {
        const auto next =
            std::ranges::find_if(entries, [&](const Entry& e) { return e.lastPacket != number; });
        if (next == entries.end()) return isKept;
        next->lastPacket = number;
        isKept |= next->handler.disVn;
        // This is a copy, because the function may remove its own entry.
        const LuaMsgStruct handler = next->handler;
        try {
            functionOf(handler).call(handler.ltable, packet);
        } catch (const engine::Error& error) {
            throw engine::script::ScriptError("message {}: {}", packet->id, error.what());
        }
        if (ConnectionManager::getInstace().logouts != logouts) return true;
    }
}

}  // namespace client
