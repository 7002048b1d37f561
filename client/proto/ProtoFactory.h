#pragma once

#include "client/proto/ProtoMessage.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace client {

/// Finds message classes by their names, like "Proto50100001" or "ProtoPair", and creates, encodes and
/// decodes messages. The build generates the list of classes.
class ProtoFactory {
public:
    /// All message classes, sorted by name.
    static const std::span<const ProtoClass* const> classes;

    /// Index of the class with this name in `classes`, or -1.
    static int find_key_index(std::string_view name);

    /// Creates a message of the class with this name. Null if there is no such class.
    static std::unique_ptr<ProtoMessage> create_instance(std::string_view name);

    /// Resets the message and returns 0. If no class has this name, returns -1 and does nothing.
    static int recycle_instance(std::string_view name, ProtoMessage& message);

    static std::string Serialize(const ProtoMessage& message);

    /// Decodes a message of the class with this name. Throws engine::ArgumentError if there is no such class.
    static std::unique_ptr<ProtoMessage> Deserialize(std::string_view body, std::string_view name);
};

}  // namespace client
