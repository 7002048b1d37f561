#pragma once

#include "engine/script/Reference.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

class MsgPacket;

/// A handler of messages: a script's function and its table.
struct LuaMsgStruct {
    engine::script::Function luaFun;  ///< empty if the handler is registered by name
    std::string funName;              ///< looked up in the table for each packet
    engine::script::Table ltable;     ///< the function's first argument
    bool disVn = false;               ///< the client's C++ listeners don't get the packet
};

/// The scripts' handlers for one message number, in the order in which they registered. LuaUtil::addLuaMsg()
/// explains the rules. Main thread only.
class LuaMsgList {
public:
    void add(LuaMsgStruct handler);

    /// Calls all handlers. A handler that is registered meanwhile is called, too, unless it replaces one that
    /// has already been called. If a handler throws or logs the player out, the later ones aren't called.
    /// Returns true if the client's C++ listeners must not get the packet.
    bool call(const std::shared_ptr<MsgPacket>& packet);

private:
    struct Entry {
        LuaMsgStruct handler;
        /// The number of the latest packet for which this handler, or one that it has replaced, was called.
        std::uint64_t lastPacketNumber = 0;
    };

    std::vector<Entry> entries;
    std::uint64_t packetCount = 0;
};

}  // namespace client
