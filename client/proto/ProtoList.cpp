#include "client/proto/ProtoList.h"

#include "client/proto/ProtoClass.h"

#include <algorithm>
#include <new>
#include <type_traits>

namespace client {
namespace {

/// Copies all members of one message to another, or moves them if `from` isn't const.
template <class Source>
void assign(ProtoMessage& to, Source& from) {
    const ProtoClass& type = to.getClass();
    for (std::uint64_t i = 0; i < type.m_field_size; ++i) {
        const auto assignMember = []<class T>(T& targetMember, auto& sourceMember) {
            if constexpr (std::is_same_v<T, ProtoMessage>)
                assign(targetMember, sourceMember);
            else if constexpr (std::is_const_v<Source>)
                targetMember = sourceMember;
            else
                targetMember = std::move(sourceMember);
        };
        type.m_field_list[i].visit(assignMember, to, from);
    }
}

}  // namespace

ProtoListBase::ProtoListBase(const ProtoListBase& other) {
    if (other.empty()) return;
    const ProtoClass& type = other.data()->getClass();
    ProtoMessage* const copies = append(type, other.count);
    for (std::size_t i = 0; i < other.count; ++i)
        assign(*elementAt(copies, type, i), *elementAt(other.data(), type, i));
}

ProtoListBase::~ProtoListBase() {
    clear();
    ::operator delete(first);
}

void ProtoListBase::clear() {
    if (empty()) return;
    auto* const messages = static_cast<ProtoMessage*>(first);
    const ProtoClass& type = messages->getClass();
    for (std::size_t i = 0; i < count; ++i) elementAt(messages, type, i)->~ProtoMessage();
    count = 0;
}

ProtoMessage* ProtoListBase::append(const ProtoClass& type, std::size_t addedCount) {
    if (addedCount > capacity - count) {
        ProtoListBase largerList;
        // A new list gets exactly the requested memory, because a decoded list doesn't grow.
        const std::size_t newCapacity = std::max<std::size_t>(count + addedCount, 2 * std::size_t{count});
        largerList.first = ::operator new(newCapacity* type.size);
        largerList.capacity = static_cast<std::uint32_t>(newCapacity);
        ProtoMessage* const movedMessages = type.construct(largerList.first, count);
        largerList.count = count;
        for (std::size_t i = 0; i < count; ++i)
            assign(*elementAt(movedMessages, type, i),
                   *elementAt(static_cast<ProtoMessage*>(first), type, i));
        swap(largerList);
    }
    void* const memory = static_cast<std::byte*>(first) + count * type.size;
    count += static_cast<std::uint32_t>(addedCount);
    return type.construct(memory, addedCount);
}

}  // namespace client
