#include "engine/script/PbSchema.h"

#include <algorithm>
#include <utility>

namespace engine::script::pb {
namespace {

// A compiled schema is itself a protobuf message, a google.protobuf.FileDescriptorSet. It is read here and
// not by the official protobuf library, because that doesn't report the position of an error.

/// Thrown if the schema can't be read at this position.
struct UnreadableSchema {
    const char* place;
};

/// One field of a message. The compiled schema consists of such messages.
struct Item {
    std::uint64_t number;
    Wire wire;
    std::string_view text;    ///< the value, if the wire type is `length`
    std::uint64_t whole = 0;  ///< the value, if the wire type is `varint`
    const char* place;        ///< where the value begins

    std::string_view asText() const {
        if (wire != Wire::length) throw UnreadableSchema{place};
        return text;
    }
    std::int32_t asNumber() const {
        if (wire != Wire::varint) throw UnreadableSchema{place};
        return static_cast<std::int32_t>(whole);
    }
    bool asBoolean() const { return asNumber() != 0; }
};

template <class Take>
void forEachEncodedField(std::string_view message, Take take) {
    Reader reader(message);
    while (!reader.isAtEnd()) {
        std::uint64_t key = 0;
        if (!reader.tryReadVarint(key)) throw UnreadableSchema{reader.place()};
        Item item{key >> 3, wireTypeOf(key), {}, 0, reader.place()};
        Reader value = reader;
        if (!reader.trySkipValue(key)) throw UnreadableSchema{item.place};
        if (item.wire == Wire::length) item.text = value.take(value.varint());
        if (item.wire == Wire::varint) item.whole = value.varint();
        take(item);
    }
}

using Types = std::vector<std::shared_ptr<Type>>;

struct Extension {
    std::string extended;
    Field field;
};

struct Loaded {
    Types types;
    std::vector<Extension> extensions;
    bool isProto3 = false;  ///< whether the file that is being read has the syntax "proto3"
    int depth = 0;          ///< number of messages around the one that is being read
};

/// The numbers here and below are those of the fields in google/protobuf/descriptor.proto.
Extension readField(const Item& from, const Loaded& loaded) {
    Extension read;
    Field& field = read.field;
    std::optional<bool> isPacked;
    bool isOptional = false;
    forEachEncodedField(from.asText(), [&](const Item& item) {
        switch (item.number) {
            case 1: field.name = item.asText(); break;
            case 2: read.extended = item.asText(); break;
            case 3: field.number = item.asNumber(); break;
            case 4: field.isList = item.asNumber() == 3; break;
            case 5: {
                const std::int32_t type = item.asNumber();
                if (type < 1 || type > static_cast<std::int32_t>(Kind::sint64))
                    throw UnreadableSchema{item.place};
                field.kind = static_cast<Kind>(type);
                field.wire = wireTypeOf(field.kind);
                break;
            }
            case 6: field.typeName = item.asText(); break;
            case 7: field.defaultText = item.asText(); break;
            case 8:
                forEachEncodedField(item.asText(), [&](const Item& option) {
                    if (option.number == 2) isPacked = option.asBoolean();
                });
                break;
            case 9: field.oneofIndex = item.asNumber() + 1; break;
            case 17: isOptional = item.asBoolean(); break;
        }
    });
    if (field.name.empty()) throw UnreadableSchema{from.place};
    field.isPacked = field.isList && field.wire != Wire::length && isPacked.value_or(loaded.isProto3);
    field.isSingleVarint = !field.isList && field.wire == Wire::varint && field.kind != Kind::none &&
                           field.kind != Kind::boolean && field.kind != Kind::enumeration;
    field.hasPresence = !loaded.isProto3 || field.oneofIndex || !read.extended.empty();
    // protoc puts an optional field into a oneof of its own, which scripts shouldn't see.
    if (isOptional) field.oneofIndex = 0;
    return read;
}

void readExtension(const Item& from, Loaded& loaded) {
    Extension extension = readField(from, loaded);
    if (extension.extended.empty()) throw UnreadableSchema{from.place};
    loaded.extensions.push_back(std::move(extension));
}

void readEnumeration(const Item& from, const std::string& scope, Types& types) {
    auto type = std::make_shared<Type>();
    type->isEnumeration = true;
    forEachEncodedField(from.asText(), [&](const Item& item) {
        if (item.number == 1) type->name = scope + "." + std::string(item.asText());
        if (item.number != 2) return;
        auto& [name, number] = type->values.emplace_back("", 0);
        forEachEncodedField(item.asText(), [&](const Item& value) {
            if (value.number == 1) name = value.asText();
            if (value.number == 2) number = value.asNumber();
        });
    });
    types.push_back(std::move(type));
}

void readMessage(const Item& from, const std::string& scope, Loaded& loaded) {
    if (++loaded.depth > maxNestingLevels) throw UnreadableSchema{from.place};
    auto type = std::make_shared<Type>();
    type->isProto3 = loaded.isProto3;
    std::vector<std::string> oneofs;
    forEachEncodedField(from.asText(), [&](const Item& item) {
        if (item.number == 1) type->name = scope + "." + std::string(item.asText());
        if (item.number == 2) type->fields.push_back(readField(item, loaded).field);
        if (item.number == 7)
            forEachEncodedField(item.asText(), [&](const Item& option) {
                if (option.number == 7) type->isMap = option.asBoolean();
            });
        if (item.number == 8)
            forEachEncodedField(item.asText(), [&, &name = oneofs.emplace_back()](const Item& oneof) {
                if (oneof.number == 1) name = oneof.asText();
            });
    });
    // A second loop, because nested types need the name of this message.
    forEachEncodedField(from.text, [&](const Item& item) {
        if (item.number == 3) readMessage(item, type->name, loaded);
        if (item.number == 4) readEnumeration(item, type->name, loaded.types);
        if (item.number == 6) readExtension(item, loaded);
    });
    for (Field& field : type->fields) {
        const auto index = static_cast<std::size_t>(field.oneofIndex) - 1;
        if (index < oneofs.size())
            field.oneof = oneofs[index];
        else
            field.oneofIndex = 0;
    }
    loaded.types.push_back(std::move(type));
    --loaded.depth;
}

void readFileDescription(const Item& from, Loaded& loaded) {
    std::string scope;
    loaded.isProto3 = false;
    forEachEncodedField(from.asText(), [&](const Item& item) {
        if (item.number == 2 && !item.asText().empty()) scope = "." + std::string(item.text);
        if (item.number == 12) loaded.isProto3 = item.asText() == "proto3";
    });
    // A second loop, because the types need `scope` and `isProto3`.
    forEachEncodedField(from.text, [&](const Item& item) {
        if (item.number == 4) readMessage(item, scope, loaded);
        if (item.number == 5) readEnumeration(item, scope, loaded.types);
        if (item.number == 7) readExtension(item, loaded);
    });
}

/// Adds a field in the order of the field numbers, or replaces the one that has the same number.
void add(std::vector<Field>& fields, const Field& field) {
    const auto place =
        std::lower_bound(fields.begin(), fields.end(), field.number,
                         [](const Field& known, std::int32_t number) { return known.number < number; });
    if (place != fields.end() && place->number == field.number)
        *place = field;
    else
        fields.insert(place, field);
}

}  // namespace

const char* kindName(Kind kind) {
    static constexpr const char* names[]{
        "",      "double",  "float", "int64",  "uint64", "int32",    "fixed64",  "fixed32", "bool",  "string",
        "group", "message", "bytes", "uint32", "enum",   "sfixed32", "sfixed64", "sint32",  "sint64"};
    return names[static_cast<int>(kind)];
}

Wire wireTypeOf(Kind kind) {
    switch (kind) {
        case Kind::float64:
        case Kind::fixed64:
        case Kind::sfixed64: return Wire::fixed64;
        case Kind::float32:
        case Kind::fixed32:
        case Kind::sfixed32: return Wire::fixed32;
        case Kind::text:
        case Kind::group:
        case Kind::message:
        case Kind::bytes: return Wire::length;
        default: return Wire::varint;
    }
}

const Field* Type::field(std::int32_t number) const {
    // Most messages number their fields 1, 2, 3 and so on, so this position is tried first.
    const auto guessedIndex = static_cast<std::size_t>(number) - 1;
    if (guessedIndex < fields.size() && fields[guessedIndex].number == number) return &fields[guessedIndex];
    const auto found =
        std::lower_bound(fields.begin(), fields.end(), number,
                         [](const Field& field, std::int32_t wanted) { return field.number < wanted; });
    return found != fields.end() && found->number == number ? &*found : nullptr;
}

const Field* Type::field(std::string_view name) const {
    const auto found =
        std::find_if(fields.begin(), fields.end(), [&](const Field& field) { return field.name == name; });
    return found == fields.end() ? nullptr : &*found;
}

const std::string* Type::valueName(std::int32_t number) const {
    const auto found = std::find_if(values.rbegin(), values.rend(),
                                    [&](const auto& value) { return value.second == number; });
    return found == values.rend() ? nullptr : &found->first;
}

std::optional<std::int32_t> Type::value(std::string_view name) const {
    for (const auto& [known, value] : values)
        if (known == name) return value;
    return std::nullopt;
}

std::optional<std::size_t> Schema::load(std::string_view compiled) {
    Loaded loaded;
    try {
        forEachEncodedField(compiled, [&](const Item& item) {
            if (item.number == 1) readFileDescription(item, loaded);
        });
    } catch (const UnreadableSchema& unreadable) {
        return unreadable.place - compiled.data();
    }
    for (const auto& type : loaded.types) {
        std::ranges::stable_sort(type->fields, {}, &Field::number);
        for (const Field& field : std::exchange(type->fields, {})) add(type->fields, field);
        if (const auto known = extensions.find(type->name); known != extensions.end())
            for (const Field& field : known->second) add(type->fields, field);
        cleared.erase(type->name);
        replace(type);
    }
    for (const auto& [extended, field] : loaded.extensions) {
        add(extensions[extended], field);
        const Type* type = find(extended);
        if (!type) continue;
        auto extendedType = std::make_shared<Type>(*type);
        add(extendedType->fields, field);
        replace(std::move(extendedType));
    }
    resetFieldTypes();
    return std::nullopt;
}

Type* Schema::find(std::string_view name) {
    std::string full(name);
    if (!full.starts_with('.')) full.insert(full.begin(), '.');
    const auto found = types.find(full);
    return found == types.end() ? nullptr : found->second.get();
}

const Type& Schema::link(const Field& field) const {
    const auto found = types.find(field.typeName);
    if (found != types.end())
        field.type = found->second.get();
    else
        field.type = cleared.contains(field.typeName) ? &clearedType : &missingType;
    return *field.type;
}

void Schema::resetFieldTypes() {
    for (const auto& [name, type] : types)
        for (const Field& field : type->fields) field.type = nullptr;
}

void Schema::replace(std::shared_ptr<Type> type) {
    auto& place = types[type->name];
    if (place) {
        type->decodeHook = place->decodeHook;
        type->encodeHook = place->encodeHook;
        type->hasScriptDefaults = place->hasScriptDefaults;
        type->defaults = type->hasScriptDefaults ? place->defaults : Table();
        type->keys = Table();
        if (uses > 0) replaced.push_back(std::move(place));
    }
    place = std::move(type);
}

void Schema::clear() {
    if (uses > 0)
        for (auto& [name, type] : types) replaced.push_back(std::move(type));
    types.clear();
    extensions.clear();
    cleared.clear();
}

void Schema::clear(std::string_view name) {
    const Type* type = find(name);
    if (!type) return;
    const auto found = types.find(type->name);
    cleared.insert(type->name);
    if (uses > 0) replaced.push_back(std::move(found->second));
    types.erase(found);
    resetFieldTypes();
}

void Schema::clear(const Type& from, std::string_view name) {
    const auto hasName = [&](const auto& entry) {
        if constexpr (requires { entry.name; })
            return entry.name == name;
        else
            return entry.first == name;
    };
    const auto type = std::make_shared<Type>(from);
    std::erase_if(type->fields, hasName);
    std::erase_if(type->values, hasName);
    if (const auto known = extensions.find(from.name); known != extensions.end())
        std::erase_if(known->second, hasName);
    replace(type);
    resetFieldTypes();
}

}  // namespace engine::script::pb
