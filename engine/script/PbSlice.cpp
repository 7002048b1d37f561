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
    const std::string_view whole = *slice.data;
    const std::string_view part = requestedPart(whole, L, index + 1);
    const std::size_t first = part.empty() ? 0 : static_cast<std::size_t>(part.data() - whole.data());
    slice.views.push_back({first, first, first + part.size()});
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

int level(lua_State* L) {
    const ByteSlice& slice = selfByteSlice(L);
    const auto count = static_cast<std::int64_t>(slice.views.size());
    if (lua_isnoneornil(L, 2)) {
        lua_pushnumber(L, static_cast<double>(count));
        return 1;
    }
    auto wanted = Convert<std::int64_t>::read(L, 2);
    if (wanted < 0) wanted += count + 1;
    if (wanted < 1 || wanted > count) {
        lua_pushnil(L);
        return 1;
    }
    const ByteSlice::View& view = slice.views[static_cast<std::size_t>(wanted) - 1];
    lua_pushnumber(L, static_cast<double>(view.place + 1));
    lua_pushnumber(L, static_cast<double>(view.first + 1));
    lua_pushnumber(L, static_cast<double>(view.end));
    return 3;
}

int enter(lua_State* L) {
    ByteSlice& slice = selfByteSlice(L);
    ByteSlice::View& outer = slice.views.back();
    const std::string_view whole = *slice.data;
    std::string_view part;
    if (lua_isnoneornil(L, 2)) {
        Reader reader(slice.rest());
        part = reader.take(reader.varint());
        outer.place = static_cast<std::size_t>(reader.place() - whole.data());
    } else {
        part = requestedPart(whole.substr(outer.first, outer.end - outer.first), L, 2);
    }
    const std::size_t first =
        part.empty() ? outer.place : static_cast<std::size_t>(part.data() - whole.data());
    slice.views.push_back({first, first, first + part.size()});
    lua_settop(L, 1);
    return 1;
}

int leave(lua_State* L) {
    ByteSlice& slice = selfByteSlice(L);
    const std::int64_t count = lua_isnoneornil(L, 2) ? 1 : Convert<std::int64_t>::read(L, 2);
    const auto views = static_cast<std::int64_t>(slice.views.size());
    if (count < 0 || count > views) throw ArgumentError("leaving {} of {} views", count, views);
    slice.views.resize(static_cast<std::size_t>(std::max<std::int64_t>(views - count, 1)));
    lua_settop(L, 1);
    lua_pushnumber(L, static_cast<double>(slice.views.size()));
    return 2;
}

/// Decodes values and pushes them. The letters of a format text say what to decode.
class Unpacker {
public:
    Unpacker(lua_State* L, int argument, std::string_view view, std::size_t place, Int64Format int64Format)
        : L(L), argument(argument), view(view), reader(view.substr(place)), int64Format(int64Format) {}

    void unpack(std::string_view format) {
        for (const char letter : format) {
            luaL_checkstack(L, 2, "too many values");
            if (letter == '@')
                lua_pushnumber(L, static_cast<double>(place() + 1));
            else if (letter == '*')
                moveTo(number());
            else if (letter == '+')
                moveBy(number());
            else
                pushValue(letter);
        }
    }
    std::size_t place() const { return static_cast<std::size_t>(reader.place() - view.data()); }

private:
    std::int64_t number() { return Convert<std::int64_t>::read(L, argument++); }

    void moveTo(std::int64_t position) {
        const auto size = static_cast<std::int64_t>(view.size());
        if (position < 0) position += size + 1;
        if (position < 1 || position > size + 1)
            throw ArgumentError("position {} of {} bytes", position, size);
        reader = Reader(view.substr(static_cast<std::size_t>(position) - 1));
    }
    void moveBy(std::int64_t step) {
        const auto from = static_cast<std::int64_t>(place()), size = static_cast<std::int64_t>(view.size());
        if (step < -from || step > size - from)
            throw ArgumentError("{} bytes further from position {} of {}", step, from + 1, size);
        moveTo(from + step + 1);
    }

    void pushValue(char letter) {
        const Kind kind = kindOfFormatLetter(letter);
        if (kind == Kind::none && letter != 'c')
            throw ArgumentError("the format has an unknown letter '{}'", letter);
        const std::int64_t count = letter == 'c' ? number() : 0;
        if (reader.isAtEnd()) return lua_pushnil(L);
        if (letter == 'c') return stack::pushText(L, reader.take(static_cast<std::uint64_t>(count)));
        decodeSingleValue(L, kind, reader, int64Format);
    }

    lua_State* L;
    int argument;
    std::string_view view;
    Reader reader;
    Int64Format int64Format;
};

int unpackFromByteSlice(lua_State* L) {
    ByteSlice* slice = objectAt<ByteSlice>(L, 1);
    const Data data = bytesAt(L, 1);
    const auto format = Convert<std::string_view>::read(L, 2);
    const Int64Format int64Format = library(L).options.int64Format;
    const int before = lua_gettop(L);
    if (slice) {
        const ByteSlice::View view = slice->views.back();
        Unpacker unpacker(L, 3, std::string_view(*data.owner).substr(view.first, view.end - view.first),
                          view.place - view.first, int64Format);
        unpacker.unpack(format);
        slice->views.back().place = view.first + unpacker.place();
    } else {
        Unpacker(L, 3, data.bytes, 0, int64Format).unpack(format);
    }
    return lua_gettop(L) - before;
}

int byteSliceContent(lua_State* L) {
    stack::pushText(L, requestedPart(selfByteSlice(L).rest(), L, 2));
    return 1;
}

int byteSliceLength(lua_State* L) {
    lua_pushnumber(L, static_cast<double>(selfByteSlice(L).rest().size()));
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
    {"level", &detail::guard<&level>},
    {"enter", &detail::guard<&enter>},
    {"leave", &detail::guard<&leave>},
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
