#pragma once

#include "client/proto/ProtoClass.h"

#include <limits>
#include <random>

namespace client {

enum class SampleValues { ordinary, extreme, empty };

/// Fills messages of any class with values that are the same in every run. Even if the values are empty, each
/// list gets two elements, or one element if it is deeply nested.
class SampleMessages {
public:
    explicit SampleMessages(SampleValues values) : values(values) {}

    void fill(ProtoMessage& message, int depth = 0) {
        const ProtoClass& type = message.getClass();
        for (std::uint64_t i = 0; i < type.m_field_size; ++i) {
            const ProtoField& field = type.m_field_list[i];
            field.visit([&](auto& member) { fillMember(member, field, depth); }, message);
        }
    }

private:
    template <class T>
    void fillMember(T& member, const ProtoField&, int) {
        member = sampleNumber<T>();
    }
    void fillMember(std::string& member, const ProtoField& field, int) {
        const bool isText = field.base_field_type() == static_cast<int>(ProtoType::string);
        if (values == SampleValues::empty) return;
        if (values == SampleValues::ordinary) {
            member = isText ? "长弓手 Ali" : std::string("\x00\xFF\x80", 3);
            return;
        }
        member.assign(random() % 300, isText ? 'x' : '\xFE');
    }
    void fillMember(ProtoMessage& member, const ProtoField&, int depth) { fill(member, depth + 1); }
    template <class T>
    void fillMember(std::vector<T>& list, const ProtoField& field, int depth) {
        for (int remainingElements = listLengthAt(depth); remainingElements > 0; --remainingElements)
            fillMember(list.emplace_back(), field, depth);
    }
    void fillMember(ProtoListBase& list, const ProtoField& field, int depth) {
        for (int remainingElements = listLengthAt(depth); remainingElements > 0; --remainingElements)
            fill(*list.append(*field.messageClass, 1), depth + 1);
    }

    static int listLengthAt(int depth) { return depth < 2 ? 2 : 1; }

    template <class T>
    T sampleNumber() {
        if (values == SampleValues::empty) return 0;
        if constexpr (std::is_same_v<T, bool>) return true;
        if (values == SampleValues::ordinary) return static_cast<T>(random() % 100000);
        const T choices[] = {std::numeric_limits<T>::lowest(), std::numeric_limits<T>::max(),
                             static_cast<T>(-1), static_cast<T>(127), static_cast<T>(128)};
        return choices[random() % std::size(choices)];
    }

    const SampleValues values;
    std::minstd_rand random;
};

}  // namespace client
