#pragma once

#include "client/proto/ProtoMessage.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace client {

/// Finds a class of messages by its name, "Proto50100001" or "ProtoPair". The build makes the list.
class ProtoFactory {
public:
    /// All of them, sorted by name.
    static const std::span<const ProtoClass* const> classes;

    /// Where a name stands in the list, or -1.
    static int find_key_index(std::string_view name);

    /// None for a name that no class has.
    static std::unique_ptr<ProtoMessage> create_instance(std::string_view name);

    /// Resets the message and returns 0. Without a class of that name it returns -1 and leaves the message
    /// alone.
    static int recycle_instance(std::string_view name, ProtoMessage& message);

    /// The encoded body.
    static std::string Serialize(const ProtoMessage& message);

    /// Throws engine::ArgumentError for a name that no class has.
    static std::unique_ptr<ProtoMessage> Deserialize(std::string_view body, std::string_view name);
};

}  // namespace client
