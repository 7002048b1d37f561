#pragma once

#include "engine/script/PbSchema.h"
#include "engine/script/PbValues.h"

#include <cstdint>
#include <string_view>
#include <vector>

struct lua_State;

namespace engine::script::pb {

enum class DefaultsMode { automatic, always, never, metatable };

/// The options that scripts set with pb.option().
struct CodecOptions {
    bool decodesEnumsAsNames = true;
    Int64Format int64Format = Int64Format::number;
    DefaultsMode defaults = DefaultsMode::automatic;
    bool addsMissingLists = false;
    bool addsMissingMessages = false;
    bool encodesDefaultValues = false;
    bool callsDecodeHooks = false;
    bool callsEncodeHooks = false;
};

/// The types that scripts have loaded, and the options that they have set. pb.state() replaces both.
struct TypeLibrary {
    Schema schema;
    CodecOptions options;
    Table listMetatable;  ///< for the lists in decoded messages
    Table mapMetatable;   ///< for the maps in decoded messages
};

/// Turns the bytes of a message into a Lua table.
class MessageDecoder {
public:
    MessageDecoder(lua_State* L, TypeLibrary& typeLibrary)
        : L(L), typeLibrary(typeLibrary), schema(typeLibrary.schema), options(typeLibrary.options) {}

    /// Decodes a message into the table at the top of the stack. `isNewTable` is false if a script has passed
    /// the table, which may have fields already. Calls the hooks of nested messages, but not that of the
    /// message itself.
    void decodeMessage(const Type& type, std::string_view bytes, bool isNewTable = true);
    /// If scripts have enabled hooks and set one for this type, calls it with the decoded value at the top of
    /// the stack. The hook may replace this value.
    void callDecodeHook(const Type& type);

    /// Pushes the type's table of default values, which is kept for later calls and also used as a metatable.
    void pushDefaultsTable(const Type& type);
    /// Pushes the field's default value from the schema, or nil if there is none of the right type.
    void pushDefaultValue(const Field& field);
    /// Pushes the value that the Lua function "unpack" returns for a field that the message doesn't have.
    void pushValueForMissingField(const Type& type, const Field& field);

private:
    void decodeListEntries(const Field& field, WireType wireType, Reader& reader, int tableIndex,
                           int fieldNamesIndex, int fieldIndex);
    void decodeMapEntry(const Type& type, WireType wireType, Reader& reader, int mapIndex);
    void decodeValue(const Field& field, WireType wireType, Reader& reader);
    void pushEnumValue(const Type& type, std::uint64_t bits);
    void pushZeroValue(const Field& field, bool isProto3);
    void pushEmptyList(const Field& field);
    void pushEmptyMessage(const Type& type);
    void fillMissingFields(const Type& type, int tableIndex, int fieldNamesIndex,
                           const std::uint64_t* presentFieldBits, bool isNewTable);
    bool usesDefaultValues(const Type& type) const;

    lua_State* L;
    TypeLibrary& typeLibrary;
    Schema& schema;
    const CodecOptions& options;
    int depth = 0;
    /// Types of the messages around the empty message that fillMissingFields() is creating.
    std::vector<const Type*> enclosingTypes;
};

/// Turns a Lua table into the bytes of a message.
class MessageEncoder {
public:
    MessageEncoder(lua_State* L, TypeLibrary& typeLibrary)
        : L(L), schema(typeLibrary.schema), options(typeLibrary.options) {}

    OutputBuffer bytes;

    /// Encodes the table at the top of the stack as a message, and leaves the table there.
    void encodeMessage(const Type& type);
    /// Like MessageDecoder::callDecodeHook(), but for a value that is encoded afterwards.
    void callEncodeHook(const Type& type);

private:
    /// encodeField(), encodeList(), encodeMap() and encodeValue() encode the value at the top of the stack.
    /// `luaType` is its Lua type.
    void encodeField(const Type& type, const Field& field, int luaType);
    /// Returns the 64 bits of the integer at the top of the stack.
    std::uint64_t integerBitsOnTop(const Field& field, int luaType);
    void encodeList(const Type& type, const Field& field);
    void encodeMap(const Field& field);
    void encodeValue(const Field& field);
    void encodeEnumValue(const Field& field);
    [[noreturn]] void throwTypeMismatch(const Field& field, std::string_view expected);

    lua_State* L;
    Schema& schema;
    const CodecOptions& options;
    int depth = 0;
};

/// Pushes a Lua list with the names of the type's fields.
void pushFieldNames(lua_State* L, const Type& type);
/// Calls the function with the value at the top of the stack. If the result isn't nil, it replaces the value.
void applyHook(lua_State* L, const Function& function);

}  // namespace engine::script::pb
