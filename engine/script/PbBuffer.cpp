#include "engine/script/BoundClass.h"
#include "engine/script/PbModules.h"

#include <fmt/format.h>

// The Lua module "pb.buffer" makes buffers, to which scripts add encoded values.

namespace engine::script::pb {
namespace {

Buffer& bufferAt(lua_State* L, int index) {
    Buffer* buffer = objectAt<Buffer>(L, index);
    if (!buffer) stack::throwBadArgument(L, index, "pb.Buffer");
    return *buffer;
}

/// Encodes the arguments of a Lua function. Each letter of a format text says how to encode one argument.
class Packer {
public:
    Packer(lua_State* L, int nextArgument, OutputBuffer& bytes)
        : L(L), nextArgument(nextArgument), bytes(bytes) {}

    void pack(std::string_view format) {
        for (const char letter : format) {
            if (letter == '(')
                bracketStarts.push_back(bytes.beginLengthPrefixedContent());
            else if (letter == ')')
                closeBracket();
            else if (letter == '#')
                insertLength();
            else if (letter == 'c')
                bytes.add(textAt(nextArgument++));
            else
                putValue(letter);
        }
        if (!bracketStarts.empty()) throw ArgumentError("a '(' has no ')'");
    }

private:
    void closeBracket() {
        if (bracketStarts.empty()) throw ArgumentError("a ')' has no '('");
        bytes.endLengthPrefixedContent(bracketStarts.back());
        bracketStarts.pop_back();
    }

    /// Reads a position from the next argument, and inserts there the length of all bytes after it.
    void insertLength() {
        const auto contentStart = integerBitsAt(L, nextArgument);
        if (!contentStart) stack::throwBadArgument(L, nextArgument, "number");
        if (*contentStart > bytes.size())
            throw ArgumentError("'#' at {} of {} bytes", *contentStart, bytes.size());
        char digits[10];
        const char* const end = OutputBuffer::writeVarint(digits, bytes.size() - *contentStart);
        bytes.insert(*contentStart, {digits, end});
        for (std::size_t& bracketStart : bracketStarts)
            if (bracketStart > *contentStart) bracketStart += static_cast<std::size_t>(end - digits);
        ++nextArgument;
    }

    std::string_view textAt(int index) {
        if (lua_type(L, index) != LUA_TSTRING) stack::throwBadArgument(L, index, "string");
        return stack::readText(L, index);
    }

    void putValue(char letter) {
        const FieldKind kind = kindOfFormatLetter(letter);
        if (kind == FieldKind::none) throw ArgumentError("the format has an unknown letter '{}'", letter);
        if (const char* expected = encodeSingleValue(bytes, kind, L, nextArgument))
            stack::throwBadArgument(L, nextArgument, expected);
        ++nextArgument;
    }

    lua_State* L;
    int nextArgument;
    OutputBuffer& bytes;
    std::vector<std::size_t> bracketStarts;  ///< for each open bracket, where its content begins
};

int newBuffer(lua_State* L) {
    Buffer buffer;
    buffer.bytes.add(joinedArguments(L, 1));
    pushObject(L, std::move(buffer));
    return 1;
}

int resetBuffer(lua_State* L) {
    const std::string content = joinedArguments(L, 2);
    Buffer& buffer = bufferAt(L, 1);
    buffer.bytes.truncate(0);
    buffer.bytes.add(content);
    lua_settop(L, 1);
    return 1;
}

int clearBuffer(lua_State* L) {
    bufferAt(L, 1).bytes = {};
    return 0;
}

int packIntoBuffer(lua_State* L) {
    Buffer* buffer = objectAt<Buffer>(L, 1);
    const int formatIndex = buffer ? 2 : 1;
    const auto format = Convert<std::string_view>::read(L, formatIndex);
    OutputBuffer bytes;
    if (!buffer) {
        Packer(L, formatIndex + 1, bytes).pack(format);
        stack::pushText(L, bytes.bytesFrom(0));
        return 1;
    }
    const std::size_t previousSize = buffer->bytes.size();
    const bool insertsLength = format.find('#') != format.npos;
    // A copy, so that the buffer stays unchanged if an argument is wrong.
    if (insertsLength) bytes = buffer->bytes;
    try {
        Packer(L, formatIndex + 1, insertsLength ? bytes : buffer->bytes).pack(format);
    } catch (const ArgumentError&) {
        buffer->bytes.truncate(previousSize);
        throw;
    }
    if (insertsLength) buffer->bytes = std::move(bytes);
    lua_settop(L, 1);
    return 1;
}

int bufferContent(lua_State* L) {
    stack::pushText(L, requestedPart(bufferAt(L, 1).bytes.bytesFrom(0), L, 2));
    return 1;
}

int bufferLength(lua_State* L) {
    lua_pushnumber(L, static_cast<double>(bufferAt(L, 1).bytes.size()));
    return 1;
}

int describeBuffer(lua_State* L) {
    lua_pushfstring(L, "pb.Buffer: %p", lua_topointer(L, 1));
    return 1;
}

constexpr luaL_Reg bufferFunctions[]{
    {"new", &detail::guard<&newBuffer>},        {"reset", &detail::guard<&resetBuffer>},
    {"delete", &detail::guard<&clearBuffer>},   {"pack", &detail::guard<&packIntoBuffer>},
    {"result", &detail::guard<&bufferContent>}, {"tohex", &detail::guard<&toHexadecimal>},
    {"__len", &detail::guard<&bufferLength>},   {"__tostring", &detail::guard<&describeBuffer>},
};

}  // namespace

FieldKind kindOfFormatLetter(char letter) {
    if (letter == 'd') return FieldKind::fixed32;
    if (letter == 'q') return FieldKind::fixed64;
    const std::size_t letterIndex = formatLetters.find(letter);
    return letterIndex == formatLetters.npos ? FieldKind::none : static_cast<FieldKind>(letterIndex + 1);
}

Data bytesAt(lua_State* L, int index) {
    if (const Buffer* buffer = objectAt<Buffer>(L, index)) {
        const auto copy = std::make_shared<const std::string>(buffer->bytes.bytesFrom(0));
        return {*copy, copy};
    }
    if (const ByteSlice* slice = objectAt<ByteSlice>(L, index)) return {slice->unreadBytes(), slice->data};
    if (!lua_isnoneornil(L, index) && lua_type(L, index) != LUA_TSTRING)
        stack::throwBadArgument(L, index, "string, pb.Buffer or pb.Slice");
    return {stack::readText(L, index), nullptr};
}

std::string joinedArguments(lua_State* L, int firstIndex) {
    std::string joinedBytes;
    for (int i = firstIndex; i <= lua_gettop(L); ++i) joinedBytes += bytesAt(L, i).bytes;
    return joinedBytes;
}

std::string_view requestedPart(std::string_view bytes, lua_State* L, int index) {
    const auto size = static_cast<std::int64_t>(bytes.size());
    const auto position = [&](int argumentIndex, std::int64_t defaultPosition) {
        if (lua_isnoneornil(L, argumentIndex)) return defaultPosition;
        const auto requested = Convert<std::int64_t>::read(L, argumentIndex);
        return requested < 0 ? std::max<std::int64_t>(size + requested + 1, 0) : requested;
    };
    const std::int64_t from = std::max<std::int64_t>(position(index, 1), 1);
    const std::int64_t to = std::min(position(index + 1, size), size);
    if (from > to) return {};
    return bytes.substr(static_cast<std::size_t>(from) - 1, static_cast<std::size_t>(to - from + 1));
}

int toHexadecimal(lua_State* L) {
    const Data data = bytesAt(L, 1);
    std::string text;
    for (const char byte : requestedPart(data.bytes, L, 2)) {
        if (!text.empty()) text += ' ';
        text += fmt::format("{:02X}", static_cast<unsigned char>(byte));
    }
    stack::pushText(L, text);
    return 1;
}

void openBufferModule(lua_State* L, int upvalue) {
    lua_newtable(L);
    addFunctions(L, bufferFunctions, upvalue);
    registerClass<Buffer>(L);
    makeCallable(L);
}

}  // namespace engine::script::pb
