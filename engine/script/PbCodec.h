#pragma once

#include "engine/script/PbSchema.h"
#include "engine/script/PbValues.h"

#include <cstdint>
#include <string_view>
#include <vector>

struct lua_State;

namespace engine::script::pb {

enum class Defaults { automatic, always, never, metatable };

struct Options {
    bool enumAsName = true;
    Int64As int64As = Int64As::number;
    Defaults defaults = Defaults::automatic;
    bool decodeDefaultArray = false;
    bool decodeDefaultMessage = false;
    bool encodeDefaults = false;
    bool decodeHooks = false;
    bool encodeHooks = false;
};

/// What scripts have loaded and chosen. pb.state() replaces it as a whole.
struct Library {
    Schema schema;
    Options options;
    Table listMetatable;  ///< for the lists in decoded messages
    Table mapMetatable;   ///< for the maps in them
};

/// Turns the bytes of a message into a Lua table.
class Decoder {
public:
    Decoder(lua_State* L, Library& pb) : L(L), pb(pb), schema(pb.schema), options(pb.options) {}

    /// Fills the table at the top. `isNew` is false for one that a script has given, which may have fields
    /// already. The type's own hook is left to the caller.
    void message(const Type& type, std::string_view bytes, bool isNew = true);
    /// Lets the type's hook replace the value at the top.
    void hook(const Type& type);

    /// Pushes the type's table of default values. It is made once, and serves as its own metatable.
    void pushDefaults(const Type& type);
    /// Pushes what the schema gives as the default; nil when it gives none, or one that doesn't suit.
    void pushDefault(const Field& field);
    /// Pushes what "unpack" gives for an absent field.
    void pushAbsent(const Type& type, const Field& field);

private:
    void entries(const Field& field, Wire wire, Reader& reader, int table, int keys, int position);
    void entry(const Type& type, Wire wire, Reader& reader, int map);
    void value(const Field& field, Wire wire, Reader& reader);
    void enumeration(const Type& type, std::uint64_t bits);
    void pushZero(const Field& field, bool isProto3);
    void pushList(const Field& field);
    void pushEmpty(const Type& type);
    void fillIn(const Type& type, int table, int keys, const std::uint64_t* present, bool isNew);
    bool isFilled(const Type& type) const;

    lua_State* L;
    Library& pb;
    Schema& schema;
    const Options& options;
    int depth = 0;
    std::vector<const Type*> emptied;  ///< the types around the empty message that is being made
};

/// Turns a Lua table into the bytes of a message.
class Encoder {
public:
    Encoder(lua_State* L, Library& pb) : L(L), schema(pb.schema), options(pb.options) {}

    Output bytes;

    /// Encodes the table at the top as a message, and leaves it there.
    void message(const Type& type);
    /// Lets the type's hook replace the value at the top.
    void hook(const Type& type);

private:
    void field(const Type& type, const Field& field, int given);  ///< `given` is the Lua type of its value
    std::uint64_t whole(const Field& field, int given);
    void list(const Type& type, const Field& field);
    void map(const Field& field);
    void value(const Field& field);
    void enumeration(const Field& field);
    [[noreturn]] void fail(const Field& field, std::string_view expected);

    lua_State* L;
    Schema& schema;
    const Options& options;
    int depth = 0;
};

/// The names of the type's fields as a Lua list, so that each is made only once.
void pushKeys(lua_State* L, const Type& type);
/// Gives the value at the top to the function, whose result takes its place unless it is nil.
void replaceTop(lua_State* L, const Function& function);

}  // namespace engine::script::pb
