#pragma once

#include "client/proto/ProtoList.h"
#include "client/proto/ProtoMessage.h"

#include <array>
#include <cstddef>
#include <new>
#include <type_traits>

namespace client {

/// The type of a message's member. The code of a list type is that of its element type plus 100.
enum class ProtoType : std::uint8_t {
    int32 = 1,
    int64,
    uint32,
    uint64,
    float32,
    float64,
    string,
    message,
    bytes,
    boolean,
    int32List = 101,
    int64List,
    uint32List,
    uint64List,
    float32List,
    float64List,
    stringList,
    messageList,
    bytesList,
};

/// Describes one member of a message class. Each class has one table of its members, which is made at compile
/// time and shared by all its messages.
struct ProtoField {
    const char* name;
    ProtoType field_type;
    std::uint32_t offset;                      ///< Position of the member in the message object, in bytes.
    const ProtoClass* messageClass = nullptr;  ///< Class of the structure, or of the structures in the list.
    std::uint32_t consecutiveInt32Count = 0;   ///< Number of int32 members in a row, from this one on.

    int base_field_type() const { return static_cast<int>(field_type) % 100; }
    bool is_array() const { return static_cast<int>(field_type) >= 100; }

    /// The value of this member in `owner`. T must be the member's C++ type, which visit() finds out.
    template <class T>
    T& valueIn(ProtoMessage& owner) const {
        return *reinterpret_cast<T*>(reinterpret_cast<std::byte*>(&owner) + offset);
    }
    template <class T>
    const T& valueIn(const ProtoMessage& owner) const {
        return *reinterpret_cast<const T*>(reinterpret_cast<const std::byte*>(&owner) + offset);
    }

    /// Calls the function once, with the value of this member in each of the given messages. The values have
    /// the C++ type of the member, like std::int32_t& or ProtoListBase&.
    template <class Function, class... Owners>
    decltype(auto) visit(Function&& function, Owners&... owners) const {
        switch (field_type) {
            case ProtoType::int32: return function(valueIn<std::int32_t>(owners)...);
            case ProtoType::int64: return function(valueIn<std::int64_t>(owners)...);
            case ProtoType::uint32: return function(valueIn<std::uint32_t>(owners)...);
            case ProtoType::uint64: return function(valueIn<std::uint64_t>(owners)...);
            case ProtoType::float32: return function(valueIn<float>(owners)...);
            case ProtoType::float64: return function(valueIn<double>(owners)...);
            case ProtoType::boolean: return function(valueIn<bool>(owners)...);
            case ProtoType::message: return function(valueIn<ProtoMessage>(owners)...);
            case ProtoType::int32List: return function(valueIn<std::vector<std::int32_t>>(owners)...);
            case ProtoType::int64List: return function(valueIn<std::vector<std::int64_t>>(owners)...);
            case ProtoType::uint32List: return function(valueIn<std::vector<std::uint32_t>>(owners)...);
            case ProtoType::uint64List: return function(valueIn<std::vector<std::uint64_t>>(owners)...);
            case ProtoType::float32List: return function(valueIn<std::vector<float>>(owners)...);
            case ProtoType::float64List: return function(valueIn<std::vector<double>>(owners)...);
            case ProtoType::messageList: return function(valueIn<ProtoListBase>(owners)...);
            case ProtoType::stringList:
            case ProtoType::bytesList: return function(valueIn<std::vector<std::string>>(owners)...);
            case ProtoType::string:
            case ProtoType::bytes: break;
        }
        return function(valueIn<std::string>(owners)...);
    }
};

/// Describes a class of messages, for code that handles messages of all classes.
struct ProtoClass {
    const char* name;  ///< like "Proto50100001"
    const ProtoField* m_field_list;
    std::uint64_t m_field_size;
    std::size_t size;  ///< Size of one message object, in bytes.
    /// Constructs `count` new messages, one after another in the memory at `memory`, and returns the first.
    ProtoMessage* (*construct)(void* memory, std::size_t count);
};

/// Returns the message with this index in an array of messages. All of them have the class `type`.
template <class Message>
Message* elementAt(Message* first, const ProtoClass& type, std::size_t index) {
    using Byte = std::conditional_t<std::is_const_v<Message>, const std::byte, std::byte>;
    return reinterpret_cast<Message*>(reinterpret_cast<Byte*>(first) + index * type.size);
}

/// Makes the table of a class's members from the rows in its generated source file.
template <std::size_t count>
constexpr std::array<ProtoField, count> makeProtoFields(const ProtoField (&rows)[count]) {
    auto fields = std::to_array(rows);
    std::uint32_t int32RunLength = 0;
    for (std::size_t i = count; i-- > 0;) {
        int32RunLength = fields[i].field_type == ProtoType::int32 ? int32RunLength + 1 : 0;
        fields[i].consecutiveInt32Count = int32RunLength;
    }
    return fields;
}

template <class Message, std::size_t count>
constexpr ProtoClass makeProtoClass(const char* name, const std::array<ProtoField, count>& fields) {
    return {name, fields.data(), count, sizeof(Message),
            [](void* memory, std::size_t remainingCount) -> ProtoMessage* {
                auto* const first = static_cast<Message*>(memory);
                for (Message* next = first; remainingCount > 0; --remainingCount) new (next++) Message;
                return first;
            }};
}

}  // namespace client
