#pragma once

#include <cstddef>
#include <memory>
#include <string_view>

namespace client {

/// Collects encoded messages. Most of them fit into the buffer in the stream itself.
class ProtoWriterStream {
public:
    ProtoWriterStream() = default;
    ProtoWriterStream(const ProtoWriterStream&) = delete;
    ProtoWriterStream& operator=(const ProtoWriterStream&) = delete;

    std::string_view bytes() const { return {start, written}; }

    // For ProtoMessage::Serialize(). It keeps its position in a local variable and passes it to finish() at
    // the end. A position in this object would be loaded and stored again for every byte.

    char* position() { return ensure_space(start + written); }
    void finish(char* position) { written = offset(position); }

    /// Makes room for so many bytes and `spare` more. Returns the position, which may have moved.
    char* ensure_space(char* position, std::size_t room = 0) {
        return static_cast<std::size_t>(end - position) < room + spare ? grow(position, room) : position;
    }
    /// Enough for any number with its key.
    static constexpr std::size_t spare = 32;

    /// A position as its distance from the start, which stays valid when the buffer moves.
    std::size_t offset(const char* position) const { return static_cast<std::size_t>(position - start); }
    char* at(std::size_t offset) { return start + offset; }

private:
    char* grow(char* position, std::size_t room);

    char small[1024];
    std::unique_ptr<char[]> large;
    char* start = small;
    char* end = small + sizeof(small);
    std::size_t written = 0;
};

}  // namespace client
