#include "engine/script/PbSchema.h"

#include <algorithm>
#include <utility>

namespace engine::script::pb {
namespace {

// A compiled schema is itself a protobuf message, a google.protobuf.FileDescriptorSet. It is read here and
// not by the official protobuf library, because that doesn't report the position of an error.

/// Thrown if the schema can't be read at this position.
struct UnreadableSchema {
    const char* errorPosition;
};

/// One field of a message. The compiled schema consists of such messages.
struct EncodedField {
    std::uint64_t number;
    WireType wireType;
    std::string_view text;          ///< the value, if the wire type is `length`
    std::uint64_t varintValue = 0;  ///< the value, if the wire type is `varint`
    const char* valueStart;         ///< where the value begins

    std::string_view asText() const {
        if (wireType != WireType::length) throw UnreadableSchema{valueStart};
        return text;
    }
    std::int32_t asNumber() const {
        if (wireType != WireType::varint) throw UnreadableSchema{valueStart};
        return static_cast<std::int32_t>(varintValue);
    }
    bool asBoolean() const { return asNumber() != 0; }
};

template <class Handler>
void forEachEncodedField(std::string_view message, Handler handleField) {
    Reader reader(message);
    while (!reader.isAtEnd()) {
        std::uint64_t key = 0;
        if (!reader.tryReadVarint(key)) throw UnreadableSchema{reader.currentPosition()};
        EncodedField item{key >> 3, wireTypeOf(key), {}, 0, reader.currentPosition()};
        Reader valueReader = reader;
        if (!reader.trySkipValue(key)) throw UnreadableSchema{item.valueStart};
        if (item.wireType == WireType::length) item.text = valueReader.readBytes(valueReader.readVarint());
        if (item.wireType == WireType::varint) item.varintValue = valueReader.readVarint();
        handleField(item);
    }
}

using Types = std::vector<std::shared_ptr<Type>>;

struct Extension {
    std::string extendedTypeName;
    Field field;
};

struct LoadedSchema {
    Types types;
    std::vector<Extension> extensions;
    bool isProto3 = false;  ///< whether the file that is being read has the syntax "proto3"
    int depth = 0;          ///< number of messages that are being read, one inside the other
};

/// The numbers here and below are those of the fields in google/protobuf/descriptor.proto.
Extension readField(const EncodedField& description, const LoadedSchema& loaded) {
    Extension extension;
    Field& field = extension.field;
    std::optional<bool> isPacked;
    bool isOptional = false;
    forEachEncodedField(description.asText(), [&](const EncodedField& item) {
        switch (item.number) {
            case 1: field.name = item.asText(); break;
            case 2: extension.extendedTypeName = item.asText(); break;
            case 3: field.number = item.asNumber(); break;
            case 4: field.isList = item.asNumber() == 3; break;
            case 5: {
                const std::int32_t type = item.asNumber();
                if (type < 1 || type > static_cast<std::int32_t>(FieldKind::sint64))
                    throw UnreadableSchema{item.valueStart};
                field.kind = static_cast<FieldKind>(type);
                field.wireType = wireTypeOf(field.kind);
                break;
            }
            case 6: field.typeName = item.asText(); break;
            case 7: field.defaultText = item.asText(); break;
            case 8:
                forEachEncodedField(item.asText(), [&](const EncodedField& option) {
                    if (option.number == 2) isPacked = option.asBoolean();
                });
                break;
            case 9: field.oneofIndex = item.asNumber() + 1; break;
            case 17: isOptional = item.asBoolean(); break;
        }
    });
    if (field.name.empty()) throw UnreadableSchema{description.valueStart};
    field.isPacked = field.isList && field.wireType != WireType::length && isPacked.value_or(loaded.isProto3);
    field.isSingleVarint = !field.isList && field.wireType == WireType::varint &&
                           field.kind != FieldKind::none && field.kind != FieldKind::boolean &&
                           field.kind != FieldKind::enumeration;
    field.hasPresence = !loaded.isProto3 || field.oneofIndex || !extension.extendedTypeName.empty();
    // protoc puts an optional field into a oneof of its own, which scripts shouldn't see.
    if (isOptional) field.oneofIndex = 0;
    return extension;
}

void readExtension(const EncodedField& description, LoadedSchema& loaded) {
    Extension extension = readField(description, loaded);
    if (extension.extendedTypeName.empty()) throw UnreadableSchema{description.valueStart};
    loaded.extensions.push_back(std::move(extension));
}

void readEnumeration(const EncodedField& description, const std::string& scope, Types& types) {
    auto type = std::make_shared<Type>();
    type->isEnumeration = true;
    forEachEncodedField(description.asText(), [&](const EncodedField& item) {
        if (item.number == 1) type->name = scope + "." + std::string(item.asText());
        if (item.number != 2) return;
        auto& [name, number] = type->values.emplace_back("", 0);
        forEachEncodedField(item.asText(), [&](const EncodedField& value) {
            if (value.number == 1) name = value.asText();
            if (value.number == 2) number = value.asNumber();
        });
    });
    types.push_back(std::move(type));
}

void readMessage(const EncodedField& description, const std::string& scope, LoadedSchema& loaded) {
    if (++loaded.depth > maxNestingLevels) throw UnreadableSchema{description.valueStart};
    auto type = std::make_shared<Type>();
    type->isProto3 = loaded.isProto3;
    std::vector<std::string> oneofNames;
    forEachEncodedField(description.asText(), [&](const EncodedField& item) {
        if (item.number == 1) type->name = scope + "." + std::string(item.asText());
        if (item.number == 2) type->fields.push_back(readField(item, loaded).field);
        if (item.number == 7)
            forEachEncodedField(item.asText(), [&](const EncodedField& option) {
                if (option.number == 7) type->isMap = option.asBoolean();
            });
        if (item.number == 8)
            forEachEncodedField(item.asText(),
                                [&, &name = oneofNames.emplace_back()](const EncodedField& oneof) {
                                    if (oneof.number == 1) name = oneof.asText();
                                });
    });
    // A second loop, because nested types need the name of this message.
    forEachEncodedField(description.text, [&](const EncodedField& item) {
        if (item.number == 3) readMessage(item, type->name, loaded);
        if (item.number == 4) readEnumeration(item, type->name, loaded.types);
        if (item.number == 6) readExtension(item, loaded);
    });
    for (Field& field : type->fields) {
        const auto index = static_cast<std::size_t>(field.oneofIndex) - 1;
        if (index < oneofNames.size())
            field.oneofName = oneofNames[index];
        else
            field.oneofIndex = 0;
    }
    loaded.types.push_back(std::move(type));
    --loaded.depth;
}

void readFileDescription(const EncodedField& description, LoadedSchema& loaded) {
    std::string scope;
    loaded.isProto3 = false;
    forEachEncodedField(description.asText(), [&](const EncodedField& item) {
        if (item.number == 2 && !item.asText().empty()) scope = "." + std::string(item.text);
        if (item.number == 12) loaded.isProto3 = item.asText() == "proto3";
    });
    // A second loop, because the types need `scope` and `isProto3`.
    forEachEncodedField(description.text, [&](const EncodedField& item) {
        if (item.number == 4) readMessage(item, scope, loaded);
        if (item.number == 5) readEnumeration(item, scope, loaded.types);
        if (item.number == 7) readExtension(item, loaded);
    });
}

/// Adds a field in the order of the field numbers, or replaces the one that has the same number.
void addField(std::vector<Field>& fields, const Field& field) {
    const auto insertPosition =
        std::lower_bound(fields.begin(), fields.end(), field.number,
                         [](const Field& existing, std::int32_t number) { return existing.number < number; });
    if (insertPosition != fields.end() && insertPosition->number == field.number)
        *insertPosition = field;
    else
        fields.insert(insertPosition, field);
}

}  // namespace

const char* kindName(FieldKind kind) {
    static constexpr const char* names[]{
        "",      "double",  "float", "int64",  "uint64", "int32",    "fixed64",  "fixed32", "bool",  "string",
        "group", "message", "bytes", "uint32", "enum",   "sfixed32", "sfixed64", "sint32",  "sint64"};
    return names[static_cast<int>(kind)];
}

WireType wireTypeOf(FieldKind kind) {
    switch (kind) {
        case FieldKind::float64:
        case FieldKind::fixed64:
        case FieldKind::sfixed64: return WireType::fixed64;
        case FieldKind::float32:
        case FieldKind::fixed32:
        case FieldKind::sfixed32: return WireType::fixed32;
        case FieldKind::text:
        case FieldKind::group:
        case FieldKind::message:
        case FieldKind::bytes: return WireType::length;
        default: return WireType::varint;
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

std::optional<std::int32_t> Type::valueNumber(std::string_view name) const {
    for (const auto& [knownName, number] : values)
        if (knownName == name) return number;
    return std::nullopt;
}

std::optional<std::size_t> Schema::load(std::string_view compiledSchema) {
    LoadedSchema loaded;
    try {
        forEachEncodedField(compiledSchema, [&](const EncodedField& item) {
            if (item.number == 1) readFileDescription(item, loaded);
        });
    } catch (const UnreadableSchema& unreadable) {
        return unreadable.errorPosition - compiledSchema.data();
    }
    for (const auto& type : loaded.types) {
        std::ranges::stable_sort(type->fields, {}, &Field::number);
        for (const Field& field : std::exchange(type->fields, {})) addField(type->fields, field);
        if (const auto typeExtensions = extensions.find(type->name); typeExtensions != extensions.end())
            for (const Field& field : typeExtensions->second) addField(type->fields, field);
        clearedTypeNames.erase(type->name);
        storeType(type);
    }
    for (const auto& [extendedTypeName, field] : loaded.extensions) {
        addField(extensions[extendedTypeName], field);
        const Type* type = find(extendedTypeName);
        if (!type) continue;
        auto extendedType = std::make_shared<Type>(*type);
        addField(extendedType->fields, field);
        storeType(std::move(extendedType));
    }
    resetFieldTypes();
    return std::nullopt;
}

Type* Schema::find(std::string_view name) {
    std::string fullName(name);
    if (!fullName.starts_with('.')) fullName.insert(fullName.begin(), '.');
    const auto found = types.find(fullName);
    return found == types.end() ? nullptr : found->second.get();
}

const Type& Schema::resolveType(const Field& field) const {
    const auto found = types.find(field.typeName);
    if (found != types.end())
        field.type = found->second.get();
    else
        field.type = clearedTypeNames.contains(field.typeName) ? &clearedType : &missingType;
    return *field.type;
}

void Schema::resetFieldTypes() {
    for (const auto& [name, type] : types)
        for (const Field& field : type->fields) field.type = nullptr;
}

void Schema::storeType(std::shared_ptr<Type> type) {
    auto& storedType = types[type->name];
    if (storedType) {
        type->decodeHook = storedType->decodeHook;
        type->encodeHook = storedType->encodeHook;
        type->hasScriptDefaults = storedType->hasScriptDefaults;
        type->defaultValues = type->hasScriptDefaults ? storedType->defaultValues : Table();
        type->fieldNames = Table();
        if (pinCount > 0) replacedTypes.push_back(std::move(storedType));
    }
    storedType = std::move(type);
}

void Schema::clear() {
    if (pinCount > 0)
        for (auto& [name, type] : types) replacedTypes.push_back(std::move(type));
    types.clear();
    extensions.clear();
    clearedTypeNames.clear();
}

void Schema::clear(std::string_view name) {
    const Type* type = find(name);
    if (!type) return;
    const auto found = types.find(type->name);
    clearedTypeNames.insert(type->name);
    if (pinCount > 0) replacedTypes.push_back(std::move(found->second));
    types.erase(found);
    resetFieldTypes();
}

void Schema::clear(const Type& originalType, std::string_view name) {
    const auto hasName = [&](const auto& entry) {
        if constexpr (requires { entry.name; })
            return entry.name == name;
        else
            return entry.first == name;
    };
    const auto type = std::make_shared<Type>(originalType);
    std::erase_if(type->fields, hasName);
    std::erase_if(type->values, hasName);
    if (const auto typeExtensions = extensions.find(originalType.name); typeExtensions != extensions.end())
        std::erase_if(typeExtensions->second, hasName);
    storeType(type);
    resetFieldTypes();
}

}  // namespace engine::script::pb
