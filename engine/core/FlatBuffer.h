#pragma once

#include "engine/core/Error.h"

#include <flatbuffers/flatbuffers.h>

#include <cstdint>
#include <string_view>

namespace engine {

/// The root table of a FlatBuffers buffer, for classes that flatc generated. Checked first, so that reading
/// it can't leave the bytes; damaged ones throw FormatError. They must outlive it. The numbers are read in
/// place, so nothing at an odd address is a table: no part of a std::string, and on phones no short one.
template <class Root>
const Root& readFlatBuffer(std::string_view bytes) {
    const auto* const data = reinterpret_cast<const std::uint8_t*>(bytes.data());
    const bool isAligned = reinterpret_cast<std::uintptr_t>(data) % sizeof(std::uint64_t) == 0;
    if (isAligned && bytes.size() < FLATBUFFERS_MAX_BUFFER_SIZE) {
        flatbuffers::Verifier verifier(data, bytes.size());
        if (verifier.VerifyBuffer<Root>(nullptr)) return *flatbuffers::GetRoot<Root>(data);
    }
    throw FormatError("a damaged FlatBuffers table");
}

}  // namespace engine
