#pragma once

#include "client/proto/ProtoMessage.h"

#include <cstddef>
#include <utility>

namespace client {

/// The code that the lists of all structures share, so that it is compiled only once. With a std::vector for
/// each of the 178 structures the catalogue takes five times as long to compile.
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

    /// Keeps the memory.
    void clear();

    // For code that knows the class of the structures only at run time.

    /// Adds new structures and returns the first of them. `type` is the class of the list's structures.
    ProtoMessage* append(const ProtoClass& type, std::size_t more);
    /// The first one, or null. For the others see elementAt().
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
