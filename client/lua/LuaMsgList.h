#pragma once

#include "engine/script/Reference.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

class MsgPacket;

/// A script's function with its table.
struct LuaMsgStruct {
    engine::script::Function luaFun;  ///< none when it goes by its name
    std::string funName;              ///< looked up in the table each time
    engine::script::Table ltable;     ///< its first argument
    bool disVn = false;               ///< the core doesn't hear of the packet
};

/// The scripts' handlers of one message, in the order in which they registered. LuaUtil::addLuaMsg() tells
/// the rules. Main thread only.
class LuaMsgList {
public:
    void add(LuaMsgStruct handler);

    /// Handlers may register others meanwhile. These are called, too, except in the place of one that has had
    /// the packet. A failing one ends it, and so does one that logs the player out. True when the core is not
    /// to hear of the packet.
    bool call(const std::shared_ptr<MsgPacket>& packet);

private:
    struct Entry {
        LuaMsgStruct handler;
        std::uint64_t lastPacket = 0;  ///< it, or the one whose place it took, was called for
    };

    std::vector<Entry> entries;
    std::uint64_t packets = 0;
};

}  // namespace client
