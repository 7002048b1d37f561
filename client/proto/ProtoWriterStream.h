#pragma once

#include <cstddef>
#include <memory>
#include <string_view>

namespace client {

/// Collects encoded messages. Most of them fit into the buffer in this object, which needs no allocation.
class ProtoWriterStream {
public:
    ProtoWriterStream() = default;
    ProtoWriterStream(const ProtoWriterStream&) = delete;
    ProtoWriterStream& operator=(const ProtoWriterStream&) = delete;

    std::string_view bytes() const { return {start, writtenSize}; }

    // The next functions are for ProtoMessage::Serialize(). It keeps the write position in a local variable
    // and passes it to finish(). A position in this object would be loaded and stored again for every byte.

    char* position() { return ensure_space(start + writtenSize); }
    void finish(char* position) { writtenSize = offset(position); }

    /// Makes sure that `extraSize` + `maxNumberFieldSize` bytes are free after `position`. Returns the
    /// position, which changes if the buffer has to move.
    char* ensure_space(char* position, std::size_t extraSize = 0) {
        return static_cast<std::size_t>(end - position) < extraSize + maxNumberFieldSize
                   ? grow(position, extraSize)
                   : position;
    }
    /// Enough bytes for any number together with its key.
    static constexpr std::size_t maxNumberFieldSize = 32;

    /// A position as its distance from the start, which stays valid when the buffer moves.
    std::size_t offset(const char* position) const { return static_cast<std::size_t>(position - start); }
    char* positionAt(std::size_t offset) { return start + offset; }

private:
    char* grow(char* position, std::size_t extraSize);

    char inlineBuffer[1024];
    std::unique_ptr<char[]> heapBuffer;
    char* start = inlineBuffer;
    char* end = inlineBuffer + sizeof(inlineBuffer);
    std::size_t writtenSize = 0;
};

}  // namespace client
