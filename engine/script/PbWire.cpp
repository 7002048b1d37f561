#include "engine/script/PbWire.h"

namespace engine::script::pb {

bool Reader::tryReadLongVarint(std::uint64_t& value) {
    std::uint64_t sum = 0;
    const char* place = position;
    for (int shift = 0; shift < 70 && place != end; shift += 7) {
        const auto byte = static_cast<unsigned char>(*place++);
        if (shift < 64) sum |= static_cast<std::uint64_t>(byte & 0x7f) << shift;
        if (byte < 0x80) {
            value = sum;
            position = place;
            return true;
        }
    }
    return false;
}

bool Reader::trySkipNonGroupValue(Wire wire) {
    const char* const start = position;
    std::uint64_t size = 0;
    switch (wire) {
        case Wire::varint: return tryReadVarint(size);
        case Wire::fixed64: size = 8; break;
        case Wire::fixed32: size = 4; break;
        case Wire::length:
            if (!tryReadVarint(size)) return false;
            break;
        default: return false;
    }
    if (size > rest().size()) {
        position = start;
        return false;
    }
    position += size;
    return true;
}

bool Reader::trySkipValue(std::uint64_t key) {
    if (wireTypeOf(key) != Wire::groupStart) return trySkipNonGroupValue(wireTypeOf(key));
    if (const char* behind = endOfGroup(key)) position = behind;
    return true;
}

const char* Reader::endOfGroup(std::uint64_t key) {
    if (position < searched && std::binary_search(endless.begin(), endless.end(), position)) return nullptr;
    struct Open {
        std::uint64_t number;
        const char* place;
    };
    std::vector<Open> open{{key >> 3, position}};
    Reader inner(rest());
    while (inner.tryReadVarint(key)) {
        if (wireTypeOf(key) == Wire::groupStart) {
            open.push_back({key >> 3, inner.position});
        } else if (wireTypeOf(key) == Wire::groupEnd) {
            if (open.back().number != key >> 3) break;
            open.pop_back();
            if (open.empty()) return inner.position;
        } else if (!inner.trySkipNonGroupValue(wireTypeOf(key))) {
            break;
        }
    }
    endless.clear();
    for (const Open& group : open) endless.push_back(group.place);
    searched = inner.position;
    return nullptr;
}

}  // namespace engine::script::pb
