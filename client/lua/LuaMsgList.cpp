#include "client/lua/LuaMsgList.h"

#include "client/net/MsgPacket.h"

#include <algorithm>

namespace client {
namespace {

std::string classOf(const LuaMsgStruct& handler) {
    return handler.ltable.parse<std::string>("classname");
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
            if (classOf(entry.handler) == classname)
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
    bool isKept = false;
    while (true) {
        const auto next =
            std::ranges::find_if(entries, [&](const Entry& e) { return e.lastPacket != number; });
        if (next == entries.end()) return isKept;
        next->lastPacket = number;
        isKept |= next->handler.disVn;
        // Copies, because the function may drop its own entry.
        const engine::script::Table table = next->handler.ltable;
        engine::script::Function function = next->handler.luaFun;
        if (const std::string& name = next->handler.funName; !name.empty()) {
            function = table.function(name);
            if (!function)
                throw engine::ArgumentError("message {}: there is no function '{}'", packet->id, name);
        }
        function.call(table, packet);
    }
}

}  // namespace client
