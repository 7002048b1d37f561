#pragma once

#include "client/proto/ProtoClass.h"

#include <limits>
#include <random>

namespace client {

enum class Values { ordinary, extreme, empty };

/// Fills messages of any class with values that are the same in every run. Even if the values are empty, each
/// list gets two elements, or one element if it is deeply nested.
class SampleMessages {
public:
    explicit SampleMessages(Values values) : values(values) {}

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
        member = number<T>();
    }
    void fillMember(std::string& member, const ProtoField& field, int) {
        const bool isText = field.base_field_type() == static_cast<int>(ProtoType::string);
        if (values == Values::empty) return;
        if (values == Values::ordinary) {
            member = isText ? "长弓手 Ali" : std::string("\x00\xFF\x80", 3);
            return;
        }
        member.assign(random() % 300, isText ? 'x' : '\xFE');
    }
    void fillMember(ProtoMessage& member, const ProtoField&, int depth) { fill(member, depth + 1); }
    template <class T>
    void fillMember(std::vector<T>& list, const ProtoField& field, int depth) {
        for (int left = listLengthAt(depth); left > 0; --left) fillMember(list.emplace_back(), field, depth);
    }
    void fillMember(ProtoListBase& list, const ProtoField& field, int depth) {
        for (int left = listLengthAt(depth); left > 0; --left)
            fill(*list.append(*field.message, 1), depth + 1);
    }

    static int listLengthAt(int depth) { return depth < 2 ? 2 : 1; }

    template <class T>
    T number() {
        if (values == Values::empty) return 0;
        if constexpr (std::is_same_v<T, bool>) return true;
        if (values == Values::ordinary) return static_cast<T>(random() % 100000);
        const T choices[] = {std::numeric_limits<T>::lowest(), std::numeric_limits<T>::max(),
                             static_cast<T>(-1), static_cast<T>(127), static_cast<T>(128)};
        return choices[random() % std::size(choices)];
    }

    const Values values;
    std::minstd_rand random;
};

}  // namespace client
