#pragma once

#include "engine/script/PbWire.h"
#include "engine/script/Reference.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace engine::script::pb {

/// How deep messages may be nested, as in the official protobuf library. Without a limit, a damaged message
/// could have a million levels.
inline constexpr int maxNestingLevels = 100;

/// The type of a field, with the numbers that compiled schemas use.
enum class FieldKind : std::uint8_t {
    none = 0,  ///< the schema doesn't contain the field's type
    float64,
    float32,
    int64,
    uint64,
    int32,
    fixed64,
    fixed32,
    boolean,
    text,
    group,
    message,
    bytes,
    uint32,
    enumeration,
    sfixed32,
    sfixed64,
    sint32,
    sint64
};

const char* kindName(FieldKind kind);
WireType wireTypeOf(FieldKind kind);

class Type;

struct Field {
    std::string name;
    std::int32_t number = 0;
    FieldKind kind = FieldKind::none;
    WireType wireType = WireType::varint;  ///< how a single value of the field is encoded
    bool isSingleVarint = false;           ///< one integer that is encoded as a varint, like most fields
    bool isList = false;
    bool isPacked = false;  ///< whether the list is written as packed; both forms can be read
    /// Whether an absent field differs from one with its default value, as in proto2, oneof and "optional".
    bool hasPresence = false;
    std::string typeName;  ///< full name of the message or enumeration, with a dot in front
    std::optional<std::string> defaultText;
    std::string oneofName;
    int oneofIndex = 0;  ///< counts from 1; 0 if the field isn't in a oneof
    /// Null until it is first needed, since the type's file may be loaded later.
    mutable const Type* type = nullptr;
};

/// One message, enumeration or map entry.
class Type {
public:
    std::string name;  ///< ".game.Item"
    bool isEnumeration = false;
    bool isMap = false;
    bool isProto3 = false;

    std::vector<Field> fields;  ///< in ascending order of their numbers
    /// Names and numbers of an enumeration, in the schema's order.
    std::vector<std::pair<std::string, std::int32_t>> values;

    std::string_view shortName() const { return std::string_view(name).substr(name.rfind('.') + 1); }
    const Field* field(std::int32_t number) const;
    const Field* field(std::string_view name) const;
    /// Returns the name of this number in an enumeration, or null. If it has several, returns the last one.
    const std::string* valueName(std::int32_t number) const;
    std::optional<std::int32_t> valueNumber(std::string_view name) const;

    // Lua values that are stored with the type.
    mutable Table
        fieldNames;  ///< names of the fields in their order, so that Lua needn't make these strings again
    mutable Table defaultValues;
    bool hasScriptDefaults = false;
    Function decodeHook;
    Function encodeHook;
};

/// All loaded types. Schema files may be loaded in any order, several times, or without the files that they
/// import.
class Schema {
public:
    /// Loads a compiled schema of one or more files. If it is damaged, nothing changes, and the result is the
    /// position of the error.
    std::optional<std::size_t> load(std::string_view compiledSchema);

    /// Finds a type by its full name, like ".game.Item". The first dot may be missing. Returns null if the
    /// type is unknown.
    Type* find(std::string_view name);

    /// Returns the type of a message or enumeration field. If that type isn't loaded, returns an empty one: a
    /// message without fields, or an enumeration without names.
    const Type& typeOf(const Field& field) const { return field.type ? *field.type : resolveType(field); }
    /// Whether scripts have cleared the field's type. Such a field is skipped until the type is loaded again.
    bool isTypeCleared(const Field& field) const {
        return !field.typeName.empty() && &typeOf(field) == &clearedType;
    }
    bool isMap(const Field& field) const {
        return field.isList && field.kind == FieldKind::message && typeOf(field).isMap;
    }

    void clear();
    void clear(std::string_view name);
    /// Removes one field of a message, or one value of an enumeration.
    void clear(const Type& originalType, std::string_view name);

    /// While an object of this class exists, types that are replaced or cleared stay in memory. A script's
    /// hook may replace or clear types while a message is being encoded or decoded.
    class TypePin {
    public:
        explicit TypePin(Schema& schema) : schema(schema) { ++schema.pinCount; }
        ~TypePin() {
            if (--schema.pinCount == 0) schema.replacedTypes.clear();
        }
        TypePin(const TypePin&) = delete;

    private:
        Schema& schema;
    };

    const std::map<std::string, std::shared_ptr<Type>, std::less<>>& allTypes() const { return types; }

private:
    /// Finds the type of the field, and stores it in Field::type.
    const Type& resolveType(const Field& field) const;
    void resetFieldTypes();
    /// Stores the type, which takes over the hooks and script defaults of an older type with the same name.
    void storeType(std::shared_ptr<Type> type);

    int pinCount = 0;
    std::vector<std::shared_ptr<Type>> replacedTypes;
    std::map<std::string, std::shared_ptr<Type>, std::less<>> types;
    std::set<std::string> clearedTypeNames;
    std::map<std::string, std::vector<Field>> extensions;  ///< by the name of the type that they extend
    Type missingType;                                      ///< stands for types that were never loaded
    Type clearedType;                                      ///< stands for types that scripts have cleared
};

}  // namespace engine::script::pb
