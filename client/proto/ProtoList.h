#pragma once

#include "client/proto/ProtoMessage.h"

#include <cstddef>
#include <utility>

namespace client {

/// Base class of all lists of structures, with the code that they share, so that it is compiled only once.
/// With a std::vector for each structure, the message classes take five times as long to compile.
class ProtoListBase {
public:
    ProtoListBase() = default;
    ProtoListBase(const ProtoListBase& other);
    ProtoListBase(ProtoListBase&& other) noexcept { swap(other); }
    ProtoListBase& operator=(ProtoListBase other) noexcept {
        swap(other);
        return *this;
    }
    ~ProtoListBase();

    std::size_t size() const { return count; }
    bool empty() const { return count == 0; }

    /// Removes all elements, but keeps the list's memory for new ones.
    void clear();

    // The next functions are for code that knows the class of the structures only at run time.

    /// Adds `addedCount` new structures of the list's class `type`, and returns the first of them.
    ProtoMessage* append(const ProtoClass& type, std::size_t addedCount);
    /// The first structure of the list, which must not be empty. Use elementAt() for the others.
    const ProtoMessage* data() const { return static_cast<const ProtoMessage*>(first); }

protected:
    void swap(ProtoListBase& other) noexcept {
        std::swap(first, other.first);
        std::swap(count, other.count);
        std::swap(capacity, other.capacity);
    }

    void* first = nullptr;
    std::uint32_t count = 0;
    std::uint32_t capacity = 0;
};

/// A list of structures inside a message, used like a std::vector.
template <class Message>
class ProtoList : public ProtoListBase {
public:
    using value_type = Message;

    Message* begin() { return static_cast<Message*>(first); }
    Message* end() { return begin() + count; }
    const Message* begin() const { return static_cast<const Message*>(first); }
    const Message* end() const { return begin() + count; }
    Message& operator[](std::size_t index) { return begin()[index]; }
    const Message& operator[](std::size_t index) const { return begin()[index]; }

    Message& emplace_back() { return static_cast<Message&>(*append(Message::protoClass, 1)); }
    void push_back(Message message) { emplace_back() = std::move(message); }
};

}  // namespace client
