#include "engine/script/PbSchema.h"

#include "engine/core/Error.h"

#include <google/protobuf/descriptor.pb.h>

#include <algorithm>

namespace engine::script::pb {
namespace {

using google::protobuf::DescriptorProto;
using google::protobuf::EnumDescriptorProto;
using google::protobuf::FieldDescriptorProto;
using google::protobuf::FileDescriptorSet;

using Types = std::vector<std::shared_ptr<Type>>;

Field readField(const FieldDescriptorProto& from, const DescriptorProto& message, bool isProto3) {
    Field field;
    field.name = from.name();
    field.number = from.number();
    field.kind = static_cast<Kind>(from.type());
    field.isList = from.label() == FieldDescriptorProto::LABEL_REPEATED;
    const bool canBePacked = wireOf(field.kind) != Wire::length;
    field.isPacked =
        field.isList && canBePacked && (from.options().has_packed() ? from.options().packed() : isProto3);
    field.typeName = from.type_name();
    if (from.has_default_value()) field.defaultText = from.default_value();
    // "optional" of proto3 is written as a oneof of its own, which scripts don't see.
    if (from.has_oneof_index() && !from.proto3_optional() && from.oneof_index() < message.oneof_decl_size()) {
        field.oneof = message.oneof_decl(from.oneof_index()).name();
        field.oneofIndex = from.oneof_index() + 1;
    }
    field.hasPresence = !isProto3 || from.has_oneof_index();
    return field;
}

void readEnumeration(const EnumDescriptorProto& from, const std::string& scope, Types& types) {
    auto type = std::make_shared<Type>();
    type->name = scope + "." + from.name();
    type->isEnumeration = true;
    for (const auto& value : from.value()) type->values.emplace_back(value.name(), value.number());
    types.push_back(std::move(type));
}

void readMessage(const DescriptorProto& from, const std::string& scope, bool isProto3, Types& types) {
    auto type = std::make_shared<Type>();
    type->name = scope + "." + from.name();
    type->isMap = from.options().map_entry();
    type->isProto3 = isProto3;
    for (const auto& field : from.field()) type->fields.push_back(readField(field, from, isProto3));
    std::sort(type->fields.begin(), type->fields.end(),
              [](const Field& left, const Field& right) { return left.number < right.number; });
    for (const auto& inner : from.nested_type()) readMessage(inner, type->name, isProto3, types);
    for (const auto& inner : from.enum_type()) readEnumeration(inner, type->name, types);
    types.push_back(std::move(type));
}

}  // namespace

const char* nameOf(Kind kind) {
    static constexpr const char* names[]{
        "",      "double",  "float", "int64",  "uint64", "int32",    "fixed64",  "fixed32", "bool",  "string",
        "group", "message", "bytes", "uint32", "enum",   "sfixed32", "sfixed64", "sint32",  "sint64"};
    return names[static_cast<int>(kind)];
}

Wire wireOf(Kind kind) {
    switch (kind) {
        case Kind::decimal64:
        case Kind::fixed64:
        case Kind::sfixed64: return Wire::fixed64;
        case Kind::decimal32:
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
    // Numbers mostly go 1, 2, 3...
    const auto guess = static_cast<std::size_t>(number) - 1;
    if (guess < fields.size() && fields[guess].number == number) return &fields[guess];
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
    for (const auto& [name, value] : values)
        if (value == number) return &name;
    return nullptr;
}

std::optional<std::int32_t> Type::value(std::string_view name) const {
    for (const auto& [known, value] : values)
        if (known == name) return value;
    return std::nullopt;
}

bool Schema::load(std::string_view compiled) {
    FileDescriptorSet files;
    if (!files.ParseFromArray(compiled.data(), static_cast<int>(compiled.size()))) return false;
    Types loaded;
    for (const auto& file : files.file()) {
        const bool isProto3 = file.syntax() == "proto3";
        const std::string scope = file.package().empty() ? "" : "." + file.package();
        for (const auto& message : file.message_type()) readMessage(message, scope, isProto3, loaded);
        for (const auto& enumeration : file.enum_type()) readEnumeration(enumeration, scope, loaded);
    }
    forgetLinks();
    for (auto& type : loaded) replace(types[type->name], type);
    return true;
}

Type* Schema::find(std::string_view name) {
    std::string full(name);
    if (!full.starts_with('.')) full.insert(full.begin(), '.');
    const auto found = types.find(full);
    return found == types.end() ? nullptr : found->second.get();
}

const Type* Schema::find(const Field& field) {
    if (!field.type) field.type = find(field.typeName);
    return field.type;
}

const Type& Schema::typeOf(const Field& field) {
    if (!find(field)) throw ArgumentError("type '{}' of field '{}' is unknown", field.typeName, field.name);
    return *field.type;
}

void Schema::forgetLinks() {
    for (const auto& [name, type] : types)
        for (const Field& field : type->fields) field.type = nullptr;
}

void Schema::replace(std::shared_ptr<Type>& old, std::shared_ptr<Type> type) {
    if (old && uses > 0) replaced.push_back(std::move(old));
    old = std::move(type);
}

void Schema::clear() {
    for (auto& [name, type] : types) replace(type, nullptr);
    types.clear();
}

void Schema::clear(std::string_view name) {
    const Type* type = find(name);
    if (!type) return;
    forgetLinks();
    const auto found = types.find(type->name);
    replace(found->second, nullptr);
    types.erase(found);
}

}  // namespace engine::script::pb
