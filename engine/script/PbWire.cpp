#include "engine/script/PbWire.h"

namespace engine::script::pb {

bool Reader::tryReadLongVarint(std::uint64_t& value) {
    std::uint64_t bits = 0;
    const char* nextByte = position;
    for (int shift = 0; shift < 70 && nextByte != end; shift += 7) {
        const auto byte = static_cast<unsigned char>(*nextByte++);
        if (shift < 64) bits |= static_cast<std::uint64_t>(byte & 0x7f) << shift;
        if (byte < 0x80) {
            value = bits;
            position = nextByte;
            return true;
        }
    }
    return false;
}

bool Reader::trySkipNonGroupValue(WireType wireType) {
    const char* const start = position;
    std::uint64_t size = 0;
    switch (wireType) {
        case WireType::varint: return tryReadVarint(size);
        case WireType::fixed64: size = 8; break;
        case WireType::fixed32: size = 4; break;
        case WireType::length:
            if (!tryReadVarint(size)) return false;
            break;
        default: return false;
    }
    if (size > unreadBytes().size()) {
        position = start;
        return false;
    }
    position += size;
    return true;
}

bool Reader::trySkipValue(std::uint64_t key) {
    if (wireTypeOf(key) != WireType::groupStart) return trySkipNonGroupValue(wireTypeOf(key));
    if (const char* groupEnd = endOfGroup(key)) position = groupEnd;
    return true;
}

const char* Reader::endOfGroup(std::uint64_t key) {
    if (position < searchedEnd && std::binary_search(unclosedGroups.begin(), unclosedGroups.end(), position))
        return nullptr;
    struct OpenGroup {
        std::uint64_t number;
        const char* contentStart;
    };
    std::vector<OpenGroup> openGroups{{key >> 3, position}};
    Reader groupReader(unreadBytes());
    while (groupReader.tryReadVarint(key)) {
        if (wireTypeOf(key) == WireType::groupStart) {
            openGroups.push_back({key >> 3, groupReader.position});
        } else if (wireTypeOf(key) == WireType::groupEnd) {
            if (openGroups.back().number != key >> 3) break;
            openGroups.pop_back();
            if (openGroups.empty()) return groupReader.position;
        } else if (!groupReader.trySkipNonGroupValue(wireTypeOf(key))) {
            break;
        }
    }
    unclosedGroups.clear();
    for (const OpenGroup& group : openGroups) unclosedGroups.push_back(group.contentStart);
    searchedEnd = groupReader.position;
    return nullptr;
}

}  // namespace engine::script::pb
