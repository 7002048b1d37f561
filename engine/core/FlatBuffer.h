#pragma once

#include "engine/core/Error.h"

#include <flatbuffers/flatbuffers.h>

#include <cstdint>
#include <string_view>

namespace engine {

/// The root table of a FlatBuffers buffer, as a class that flatc has generated. The bytes must outlive the
/// result. Throws FormatError if the bytes are damaged, or if their address isn't a multiple of 8. Such an
/// address is possible for a part of a std::string and, on phones, for a whole std::string if it is short.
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
