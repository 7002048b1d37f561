#include "engine/script/BoundClass.h"
#include "engine/script/PbModules.h"

// The Lua module "pb.slice" decodes values from bytes, one after the other.

namespace engine::script::pb {
namespace {

ByteSlice& selfByteSlice(lua_State* L) {
    ByteSlice* slice = objectAt<ByteSlice>(L, 1);
    if (!slice) stack::throwBadArgument(L, 1, "pb.Slice");
    return *slice;
}

/// Makes a slice from three arguments of a Lua function: the bytes at the stack index `index`, and then the
/// first and the last position.
ByteSlice readByteSlice(lua_State* L, int index) {
    const Data data = bytesAt(L, index);
    ByteSlice slice;
    slice.data = std::make_shared<const std::string>(data.bytes);
    const std::string_view allBytes = *slice.data;
    const std::string_view part = requestedPart(allBytes, L, index + 1);
    const std::size_t partStart = part.empty() ? 0 : static_cast<std::size_t>(part.data() - allBytes.data());
    slice.views.push_back({partStart, partStart, partStart + part.size()});
    return slice;
}

int resetByteSlice(lua_State* L) {
    selfByteSlice(L) = readByteSlice(L, 2);
    lua_settop(L, 1);
    return 1;
}

int clearByteSlice(lua_State* L) {
    lua_settop(L, 1);
    selfByteSlice(L) = readByteSlice(L, 2);
    return 0;
}

int byteSliceLevel(lua_State* L) {
    const ByteSlice& slice = selfByteSlice(L);
    const auto count = static_cast<std::int64_t>(slice.views.size());
    if (lua_isnoneornil(L, 2)) {
        lua_pushnumber(L, static_cast<double>(count));
        return 1;
    }
    auto requestedLevel = Convert<std::int64_t>::read(L, 2);
    if (requestedLevel < 0) requestedLevel += count + 1;
    if (requestedLevel < 1 || requestedLevel > count) {
        lua_pushnil(L);
        return 1;
    }
    const ByteSlice::View& view = slice.views[static_cast<std::size_t>(requestedLevel) - 1];
    lua_pushnumber(L, static_cast<double>(view.readOffset + 1));
    lua_pushnumber(L, static_cast<double>(view.startOffset + 1));
    lua_pushnumber(L, static_cast<double>(view.endOffset));
    return 3;
}

int enterByteSlice(lua_State* L) {
    ByteSlice& slice = selfByteSlice(L);
    ByteSlice::View& outerView = slice.views.back();
    const std::string_view allBytes = *slice.data;
    std::string_view part;
    if (lua_isnoneornil(L, 2)) {
        Reader reader(slice.unreadBytes());
        part = reader.readBytes(reader.readVarint());
        outerView.readOffset = static_cast<std::size_t>(reader.currentPosition() - allBytes.data());
    } else {
        part = requestedPart(
            allBytes.substr(outerView.startOffset, outerView.endOffset - outerView.startOffset), L, 2);
    }
    const std::size_t partStart =
        part.empty() ? outerView.readOffset : static_cast<std::size_t>(part.data() - allBytes.data());
    slice.views.push_back({partStart, partStart, partStart + part.size()});
    lua_settop(L, 1);
    return 1;
}

int leaveByteSlice(lua_State* L) {
    ByteSlice& slice = selfByteSlice(L);
    const std::int64_t count = lua_isnoneornil(L, 2) ? 1 : Convert<std::int64_t>::read(L, 2);
    const auto viewCount = static_cast<std::int64_t>(slice.views.size());
    if (count < 0 || count > viewCount) throw ArgumentError("leaving {} of {} views", count, viewCount);
    slice.views.resize(static_cast<std::size_t>(std::max<std::int64_t>(viewCount - count, 1)));
    lua_settop(L, 1);
    lua_pushnumber(L, static_cast<double>(slice.views.size()));
    return 2;
}

/// Decodes values and pushes them. The letters of a format text say what to decode.
class Unpacker {
public:
    Unpacker(lua_State* L, int nextArgument, std::string_view view, std::size_t startOffset,
             Int64Format int64Format)
        : L(L),
          nextArgument(nextArgument),
          view(view),
          reader(view.substr(startOffset)),
          int64Format(int64Format) {}

    void unpack(std::string_view format) {
        for (const char letter : format) {
            luaL_checkstack(L, 2, "too many values");
            if (letter == '@')
                lua_pushnumber(L, static_cast<double>(readOffset() + 1));
            else if (letter == '*')
                moveTo(takeArgument());
            else if (letter == '+')
                moveBy(takeArgument());
            else
                pushValue(letter);
        }
    }
    std::size_t readOffset() const {
        return static_cast<std::size_t>(reader.currentPosition() - view.data());
    }

private:
    std::int64_t takeArgument() { return Convert<std::int64_t>::read(L, nextArgument++); }

    void moveTo(std::int64_t position) {
        const auto size = static_cast<std::int64_t>(view.size());
        if (position < 0) position += size + 1;
        if (position < 1 || position > size + 1)
            throw ArgumentError("position {} of {} bytes", position, size);
        reader = Reader(view.substr(static_cast<std::size_t>(position) - 1));
    }
    void moveBy(std::int64_t step) {
        const auto currentOffset = static_cast<std::int64_t>(readOffset()),
                   size = static_cast<std::int64_t>(view.size());
        if (step < -currentOffset || step > size - currentOffset)
            throw ArgumentError("{} bytes further from position {} of {}", step, currentOffset + 1, size);
        moveTo(currentOffset + step + 1);
    }

    void pushValue(char letter) {
        const FieldKind kind = kindOfFormatLetter(letter);
        if (kind == FieldKind::none && letter != 'c')
            throw ArgumentError("the format has an unknown letter '{}'", letter);
        const std::int64_t count = letter == 'c' ? takeArgument() : 0;
        if (reader.isAtEnd()) return lua_pushnil(L);
        if (letter == 'c') return stack::pushText(L, reader.readBytes(static_cast<std::uint64_t>(count)));
        decodeSingleValue(L, kind, reader, int64Format);
    }

    lua_State* L;
    int nextArgument;
    std::string_view view;
    Reader reader;
    Int64Format int64Format;
};

int unpackFromByteSlice(lua_State* L) {
    ByteSlice* slice = objectAt<ByteSlice>(L, 1);
    const Data data = bytesAt(L, 1);
    const auto format = Convert<std::string_view>::read(L, 2);
    const Int64Format int64Format = library(L).options.int64Format;
    const int initialTop = lua_gettop(L);
    if (slice) {
        const ByteSlice::View view = slice->views.back();
        Unpacker unpacker(
            L, 3, std::string_view(*data.owner).substr(view.startOffset, view.endOffset - view.startOffset),
            view.readOffset - view.startOffset, int64Format);
        unpacker.unpack(format);
        slice->views.back().readOffset = view.startOffset + unpacker.readOffset();
    } else {
        Unpacker(L, 3, data.bytes, 0, int64Format).unpack(format);
    }
    return lua_gettop(L) - initialTop;
}

int byteSliceContent(lua_State* L) {
    stack::pushText(L, requestedPart(selfByteSlice(L).unreadBytes(), L, 2));
    return 1;
}

int byteSliceLength(lua_State* L) {
    lua_pushnumber(L, static_cast<double>(selfByteSlice(L).unreadBytes().size()));
    return 1;
}

int describeByteSlice(lua_State* L) {
    lua_pushfstring(L, "pb.Slice: %p", lua_topointer(L, 1));
    return 1;
}

constexpr luaL_Reg byteSliceFunctions[]{
    {"new", &detail::guard<&newByteSlice>},
    {"reset", &detail::guard<&resetByteSlice>},
    {"delete", &detail::guard<&clearByteSlice>},
    {"level", &detail::guard<&byteSliceLevel>},
    {"enter", &detail::guard<&enterByteSlice>},
    {"leave", &detail::guard<&leaveByteSlice>},
    {"unpack", &detail::guard<&unpackFromByteSlice>},
    {"result", &detail::guard<&byteSliceContent>},
    {"tohex", &detail::guard<&toHexadecimal>},
    {"__len", &detail::guard<&byteSliceLength>},
    {"__tostring", &detail::guard<&describeByteSlice>},
};

}  // namespace

int newByteSlice(lua_State* L) {
    pushObject(L, readByteSlice(L, 1));
    return 1;
}

void openSliceModule(lua_State* L, int upvalue) {
    lua_newtable(L);
    addFunctions(L, byteSliceFunctions, upvalue);
    registerClass<ByteSlice>(L);
    makeCallable(L);
}

}  // namespace engine::script::pb
