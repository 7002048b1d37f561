#include "engine/app/Files.h"
#include "engine/script/BoundClass.h"
#include "engine/script/PbModules.h"

#include <bit>
#include <cstdio>
#include <filesystem>

// The small Lua modules "pb.conv", "pb.io" and "pb.unsafe".

namespace engine::script::pb {
namespace {

// "pb.conv" converts numbers to the integers that represent them in a message, and back.

/// Returns the 64 bits of the integer that the script has passed.
std::uint64_t integerArgument(lua_State* L) {
    const auto bits = integerBitsAt(L, 1);
    if (!bits) stack::throwBadArgument(L, 1, "number");
    return *bits;
}

template <auto convert>
int convertArgument(lua_State* L) {
    const auto result = convert(integerArgument(L));
    const Int64Format int64Format = library(L).options.int64Format;
    if constexpr (sizeof(result) < 8 || std::is_same_v<decltype(result), const double>)
        lua_pushnumber(L, result);
    else if constexpr (std::is_signed_v<decltype(result)>)
        pushSigned(L, result, int64Format);
    else
        pushUnsigned(L, result, int64Format);
    return 1;
}

int encodeInt32(lua_State* L) {
    const auto number = static_cast<std::int32_t>(integerArgument(L));
    pushIntegerBits(L, static_cast<std::uint64_t>(number), library(L).options.int64Format);
    return 1;
}
int encodeFloat(lua_State* L) {
    lua_pushnumber(L, std::bit_cast<std::uint32_t>(Convert<float>::read(L, 1)));
    return 1;
}
int encodeDouble(lua_State* L) {
    pushUnsigned(L, std::bit_cast<std::uint64_t>(Convert<double>::read(L, 1)),
                 library(L).options.int64Format);
    return 1;
}

constexpr auto toInt32 = [](std::uint64_t bits) { return static_cast<std::int32_t>(bits); };
constexpr auto toUint32 = [](std::uint64_t bits) { return static_cast<std::uint32_t>(bits); };

constexpr luaL_Reg conversions[]{
    {"encode_int32", &detail::guard<&encodeInt32>},
    {"decode_int32", &detail::guard<&convertArgument<toInt32>>},
    {"encode_uint32", &detail::guard<&convertArgument<toUint32>>},
    {"decode_uint32", &detail::guard<&convertArgument<toUint32>>},
    {"encode_sint32",
     &detail::guard<&convertArgument<[](std::uint64_t bits) { return toUint32(zigzag(toInt32(bits))); }>>},
    {"decode_sint32",
     &detail::guard<&convertArgument<[](std::uint64_t bits) { return toInt32(unzigzag(toUint32(bits))); }>>},
    {"encode_sint64",
     &detail::guard<
         &convertArgument<[](std::uint64_t bits) { return zigzag(static_cast<std::int64_t>(bits)); }>>},
    {"decode_sint64", &detail::guard<&convertArgument<&unzigzag>>},
    {"encode_float", &detail::guard<&encodeFloat>},
    {"decode_float",
     &detail::guard<
         &convertArgument<[](std::uint64_t bits) { return std::bit_cast<float>(toUint32(bits)); }>>},
    {"encode_double", &detail::guard<&encodeDouble>},
    {"decode_double",
     &detail::guard<&convertArgument<[](std::uint64_t bits) { return std::bit_cast<double>(bits); }>>},
};

// "pb.io" reads and writes files.

std::string readStandardInput() {
    std::string bytes;
    char chunk[4096];
    while (const std::size_t count = std::fread(chunk, 1, sizeof(chunk), stdin)) bytes.append(chunk, count);
    if (std::ferror(stdin)) throw FileError("the standard input can't be read");
    return bytes;
}

int readFileOrInput(lua_State* L) {
    stack::pushText(
        L, lua_isnoneornil(L, 1) ? readStandardInput() : files::read(Convert<std::string>::read(L, 1)));
    return 1;
}
int writeToOutput(lua_State* L) {
    const std::string bytes = joinedArguments(L, 1);
    if (std::fwrite(bytes.data(), 1, bytes.size(), stdout) != bytes.size() || std::fflush(stdout) != 0)
        throw FileError("the standard output can't be written");
    lua_pushboolean(L, true);
    return 1;
}
int dumpToFile(lua_State* L) {
    const auto path = Convert<std::string>::read(L, 1);
    const std::string folder = std::filesystem::path(path).parent_path();
    if (!folder.empty() && !files::folderExists(folder)) throw FileError("there is no folder {}", folder);
    files::write(path, joinedArguments(L, 2));
    lua_pushboolean(L, true);
    return 1;
}

constexpr luaL_Reg fileFunctions[]{
    {"read", &detail::guard<&catchFileErrors<&readFileOrInput>>},
    {"write", &detail::guard<&catchFileErrors<&writeToOutput>>},
    {"dump", &detail::guard<&catchFileErrors<&dumpToFile>>},
};

// "pb.unsafe" has functions that take bytes by address and size. The address is an object that contains the
// bytes, since with a real address scripts could read any memory.

struct BytesHandle {
    std::shared_ptr<const std::string> bytes;
};

std::size_t sizeAt(lua_State* L, int index, std::size_t maxSize) {
    if (lua_isnoneornil(L, index)) return maxSize;
    const auto size = Convert<std::int64_t>::read(L, index);
    if (size < 0 || static_cast<std::size_t>(size) > maxSize)
        throw ArgumentError("{} of {} bytes", size, maxSize);
    return static_cast<std::size_t>(size);
}

int toUserdata(lua_State* L) {
    lua_settop(L, 2);
    if (!objectAt<BytesHandle>(L, 1))
        pushObject(L, BytesHandle{std::make_shared<const std::string>(bytesAt(L, 1).bytes)});
    else
        lua_pushvalue(L, 1);
    lua_pushnumber(L, static_cast<double>(sizeAt(L, 2, objectAt<BytesHandle>(L, -1)->bytes->size())));
    return 2;
}

/// Calls a Lua function that takes bytes. The script has passed an address at the stack index `index`, and
/// then a size, which are replaced by the bytes.
template <NativeFunction function, int index>
int callWithBytes(lua_State* L) {
    const BytesHandle* address = objectAt<BytesHandle>(L, index);
    if (!address) stack::throwBadArgument(L, index, "address");
    const std::size_t size = sizeAt(L, index + 1, address->bytes->size());
    stack::pushText(L, std::string_view(*address->bytes).substr(0, size));
    lua_replace(L, index);
    lua_settop(L, index);
    return function(L);
}

int selectState(lua_State* L) {
    const auto state = Convert<std::string_view>::read(L, 1);
    if (state != "global" && state != "local") throw ArgumentError("there is no state '{}'", state);
    lua_pushboolean(L, true);  // both names stand for the same state
    return 1;
}

constexpr luaL_Reg unsafeFunctions[]{
    {"touserdata", &detail::guard<&toUserdata>},
    {"decode", &detail::guard<&callWithBytes<&decode, 2>>},
    {"load", &detail::guard<&callWithBytes<&load, 1>>},
    {"slice", &detail::guard<&callWithBytes<&newByteSlice, 1>>},
    {"use", &detail::guard<&selectState>},
};

}  // namespace

void openConversionModule(lua_State* L, int upvalue) {
    lua_newtable(L);
    addFunctions(L, conversions, upvalue);
}

void openFileModule(lua_State* L, int upvalue) {
    lua_newtable(L);
    addFunctions(L, fileFunctions, upvalue);
}

void openUnsafeModule(lua_State* L, int upvalue) {
    lua_newtable(L);
    registerClass<BytesHandle>(L);
    lua_pop(L, 1);
    lua_newtable(L);
    addFunctions(L, unsafeFunctions, upvalue);
}

}  // namespace engine::script::pb
