#pragma once

#include "engine/core/Error.h"

#include <flatbuffers/flatbuffers.h>

#include <cstdint>
#include <string_view>

namespace engine {

/// The root table of a FlatBuffers buffer, for classes that flatc generated. Checked first, so that reading
/// it can't leave the bytes; damaged ones throw FormatError. They must outlive it and begin a std::string,
/// not lie somewhere in one, since the numbers are read in place.
template <class Root>
const Root& readFlatBuffer(std::string_view bytes) {
    const auto* const data = reinterpret_cast<const std::uint8_t*>(bytes.data());
    if (reinterpret_cast<std::uintptr_t>(data) % sizeof(std::uint64_t) != 0)
        throw ArgumentError("a FlatBuffers table in the middle of other bytes");
    if (bytes.size() < FLATBUFFERS_MAX_BUFFER_SIZE) {
        flatbuffers::Verifier verifier(data, bytes.size());
        if (verifier.VerifyBuffer<Root>(nullptr)) return *flatbuffers::GetRoot<Root>(data);
    }
    throw FormatError("a damaged FlatBuffers table");
}

}  // namespace engine
