#pragma once

#include "engine/script/Reference.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

class MsgPacket;

/// One handler: a script's function and its table.
struct LuaMsgStruct {
    engine::script::Function luaFun;  ///< none if the handler is registered by name
    std::string funName;              ///< looked up in the table for each packet
    engine::script::Table ltable;     ///< the function's first argument
    bool disVn = false;               ///< keeps the packet from the core's own listeners
};

/// The scripts' handlers of one message, in the order in which they registered. LuaUtil::addLuaMsg() tells
/// the rules. Main thread only.
class LuaMsgList {
public:
    void add(LuaMsgStruct handler);

    /// Calls all handlers. One that is registered meanwhile is called, too, unless it replaces one that has
    /// already been called. When a handler fails or logs the player out, the rest isn't called. True if the
    /// core's own listeners must not get the packet.
    bool call(const std::shared_ptr<MsgPacket>& packet);

private:
    struct Entry {
        LuaMsgStruct handler;
        std::uint64_t lastPacket = 0;  ///< number of the latest packet that it or its predecessor got
    };

    std::vector<Entry> entries;
    std::uint64_t packets = 0;
};

}  // namespace client
