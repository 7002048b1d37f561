#include "client/lua/LuaMsgList.h"

#include "client/net/ConnectionManager.h"
#include "client/net/MsgPacket.h"

#include <algorithm>

namespace client {
namespace {

std::string classNameOf(const LuaMsgStruct& handler) {
    return handler.ltable.parse<std::string>("classname");
}

engine::script::Function findFunction(const LuaMsgStruct& handler) {
    if (handler.luaFun) return handler.luaFun;
    const auto function = handler.ltable.function(handler.funName);
    if (!function) throw engine::ArgumentError("there is no function '{}'", handler.funName);
    return function;
}

}  // namespace

void LuaMsgList::add(LuaMsgStruct handler) {
    const bool isRegisteredByName = !handler.luaFun;
    const auto isSameHandler = [&](const Entry& entry) {
        return isRegisteredByName ? entry.handler.funName == handler.funName
                                  : entry.handler.luaFun == handler.luaFun;
    };
    if (std::ranges::any_of(entries, isSameHandler)) return;

    Entry newEntry{std::move(handler)};
    if (!isRegisteredByName && !entries.empty()) {
        const std::string classname = classNameOf(newEntry.handler);
        std::vector<Entry> remainingEntries;
        for (const Entry& entry : entries) {
            // This doesn't call classNameOf(), which throws if a handler has no "classname".
            if (entry.handler.ltable.get(engine::Value("classname")).text() == classname)
                newEntry.lastPacketNumber = std::max(newEntry.lastPacketNumber, entry.lastPacketNumber);
            else
                remainingEntries.push_back(entry);
        }
        entries = std::move(remainingEntries);
    }
    entries.push_back(std::move(newEntry));
}

bool LuaMsgList::call(const std::shared_ptr<MsgPacket>& packet) {
    const std::uint64_t packetNumber = ++packetCount;
    const std::uint32_t logoutCountBefore = ConnectionManager::getInstace().logoutCount;
    bool isPacketConsumed = false;
    while (true) {
        const auto nextEntry =
            std::ranges::find_if(entries, [&](const Entry& e) { return e.lastPacketNumber != packetNumber; });
        if (nextEntry == entries.end()) return isPacketConsumed;
        nextEntry->lastPacketNumber = packetNumber;
        isPacketConsumed |= nextEntry->handler.disVn;
        // This is a copy, because the function may remove its own entry.
        const LuaMsgStruct handler = nextEntry->handler;
        try {
            findFunction(handler).call(handler.ltable, packet);
        } catch (const engine::Error& error) {
            throw engine::script::ScriptError("message {}: {}", packet->id, error.what());
        }
        if (ConnectionManager::getInstace().logoutCount != logoutCountBefore) return true;
    }
}

}  // namespace client
