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

/// How deep messages may be nested, as in the stock library. Broken ones could nest a million levels.
inline constexpr int deepestMessage = 100;

/// The type of a field, with the numbers that compiled schemas use.
enum class Kind : std::uint8_t {
    none = 0,  ///< a field whose schema doesn't say
    decimal64,
    decimal32,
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

const char* nameOf(Kind kind);
Wire wireOf(Kind kind);

class Type;

struct Field {
    std::string name;
    std::int32_t number = 0;
    Kind kind = Kind::none;
    Wire wire = Wire::varint;  ///< of one value
    bool isWhole = false;      ///< a single whole number as a varint, as most fields are
    bool isList = false;
    bool isPacked = false;     ///< for writing; when reading, both forms are understood
    bool hasPresence = false;  ///< absent and default differ: proto2, oneof and "optional"
    std::string typeName;      ///< of a message or enumeration, with the leading point
    std::optional<std::string> defaultText;
    std::string oneof;
    int oneofIndex = 0;                  ///< from 1; 0 outside a oneof
    mutable const Type* type = nullptr;  ///< found when it is first needed, since its file may come later
};

/// One message, enumeration or map entry.
class Type {
public:
    std::string name;  ///< ".game.Item"
    bool isEnumeration = false;
    bool isMap = false;
    bool isProto3 = false;

    std::vector<Field> fields;                                 ///< in ascending order of their numbers
    std::vector<std::pair<std::string, std::int32_t>> values;  ///< of an enumeration, as listed

    std::string_view shortName() const { return std::string_view(name).substr(name.rfind('.') + 1); }
    const Field* field(std::int32_t number) const;
    const Field* field(std::string_view name) const;
    /// Of several names for one number, the last.
    const std::string* valueName(std::int32_t number) const;
    std::optional<std::int32_t> value(std::string_view name) const;

    // Lua values that belong to the type.
    mutable Table keys;  ///< the names of the fields, in their order: cheaper than making the strings anew
    mutable Table defaults;
    bool hasOwnDefaults = false;  ///< `defaults` comes from a script
    Function decodeHook;
    Function encodeHook;
};

/// All known types. Their files may be loaded in any order, again, or without their imports.
class Schema {
public:
    /// Loads a compiled schema of one or more files. When it is broken, nothing changes, and the result is
    /// the position of what can't be read.
    std::optional<std::size_t> load(std::string_view compiled);

    /// "Item", ".Item", "game.Item" or ".game.Item". Null when it is unknown.
    Type* find(std::string_view name);

    /// The type of a message or enumeration field. One that was never loaded is empty: a message without
    /// fields, an enumeration without names.
    const Type& typeOf(const Field& field) const { return field.type ? *field.type : link(field); }
    /// Whether scripts have cleared the field's type. Such a field is skipped until the type is loaded again.
    bool isTypeCleared(const Field& field) const {
        return !field.typeName.empty() && &typeOf(field) == &clearedType;
    }
    bool isMap(const Field& field) const {
        return field.isList && field.kind == Kind::message && typeOf(field).isMap;
    }

    void clear();
    void clear(std::string_view name);
    /// Forgets one field of a message or value of an enumeration.
    void clear(const Type& type, std::string_view name);

    /// While one lives, types that are replaced or cleared stay in memory: a hook may do that in the middle
    /// of a message.
    class Use {
    public:
        explicit Use(Schema& schema) : schema(schema) { ++schema.uses; }
        ~Use() {
            if (--schema.uses == 0) schema.replaced.clear();
        }
        Use(const Use&) = delete;

    private:
        Schema& schema;
    };

    const std::map<std::string, std::shared_ptr<Type>, std::less<>>& all() const { return types; }

private:
    const Type& link(const Field& field) const;
    void forgetLinks();
    /// Puts the type in the place of the one of that name, whose hooks it takes over.
    void replace(std::shared_ptr<Type> type);

    int uses = 0;
    std::vector<std::shared_ptr<Type>> replaced;
    std::map<std::string, std::shared_ptr<Type>, std::less<>> types;
    std::set<std::string> cleared;
    std::map<std::string, std::vector<Field>> extensions;  ///< by the type that they extend
    Type missingType;
    Type clearedType;
};

}  // namespace engine::script::pb
