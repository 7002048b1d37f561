#include "tools/protogen/Output.h"
#include "tools/protogen/Schema.h"

#include <fmt/format.h>

#include <map>
#include <string_view>

namespace {

constexpr std::string_view headerTemplate = R"(#pragma once

#include "client/proto/ProtoList.h"
{includes}
namespace client {{

{comment}class {name} final : public ProtoMessage {{
public:
{members}
    static const ProtoClass protoClass;
    const ProtoClass& getClass() const override;
}};

}}  // namespace client
)";

constexpr std::string_view sourceFileTemplate = R"({includes}#include "client/proto/ProtoClass.h"

#include <cstddef>

// The classes have no virtual bases, so a member lies at the same place in each of their objects.
#pragma GCC diagnostic ignored "-Winvalid-offsetof"

namespace client {{
{tables}
}}  // namespace client
)";

constexpr std::string_view fieldTableTemplate = R"(
static constexpr auto fieldsOf{shortName} = makeProtoFields({{
{rows}}});
constexpr ProtoClass {name}::protoClass =
    makeProtoClass<{name}>("{name}", fieldsOf{shortName});
const ProtoClass& {name}::getClass() const {{
    return protoClass;
}}
)";

constexpr std::string_view registryTemplate = R"({includes}#include "client/proto/ProtoFactory.h"

namespace client {{

static constexpr const ProtoClass* allProtoClasses[] = {{
{rows}}};
const std::span<const ProtoClass* const> ProtoFactory::classes = allProtoClasses;

}}  // namespace client
)";

struct Type {
    std::string_view cppType;
    std::string_view enumeratorName;  ///< its name in the enumeration ProtoType
    std::string_view initializer;     ///< the initial value, if the type needs one
};

const std::map<std::string_view, Type> types = {
    {"int", {"std::int32_t", "int32", " = 0"}},    {"long", {"std::int64_t", "int64", " = 0"}},
    {"uint", {"std::uint32_t", "uint32", " = 0"}}, {"ulong", {"std::uint64_t", "uint64", " = 0"}},
    {"float", {"float", "float32", " = 0"}},       {"double", {"double", "float64", " = 0"}},
    {"string", {"std::string", "string", ""}},     {"bytes", {"std::string", "bytes", ""}},
    {"bool", {"bool", "boolean", " = false"}},
};

Type typeOf(const Member& member) {
    return member.isStructure ? Type{member.type, "message", ""} : types.at(member.type);
}

std::string cppName(const Member& member) {
    return member.name == "delete" ? "delete_" : member.name;
}

std::string makeIncludeLine(std::string_view name) {
    return fmt::format("#include \"client/proto/messages/{}.h\"\n", name);
}

std::string makeMemberDeclaration(const Member& member) {
    const Type type = typeOf(member);
    const std::string_view comment = member.type == "bytes" ? "  // bytes, not text" : "";
    if (!member.isList)
        return fmt::format("    {} {}{};{}\n", type.cppType, cppName(member), type.initializer, comment);
    const std::string_view listType = member.isStructure ? "ProtoList" : "std::vector";
    return fmt::format("    {}<{}> {};{}\n", listType, type.cppType, cppName(member), comment);
}

std::string makeHeader(const Message& message) {
    std::string includes;
    for (const std::string& structure : message.structures()) includes += makeIncludeLine(structure);
    std::string members;
    for (const Member& member : message.members) members += makeMemberDeclaration(member);
    std::string comment;
    if (!message.isStructure()) comment = fmt::format("/// A {} about {}.\n", message.kind, message.topic);
    return fmt::format(headerTemplate, fmt::arg("includes", includes), fmt::arg("comment", comment),
                       fmt::arg("name", message.name), fmt::arg("members", members));
}

std::string makeFieldTableRow(const Message& message, const Member& member) {
    std::string row = fmt::format("    {{\"{}\", ProtoType::{}{}, offsetof({}, {})", member.name,
                                  typeOf(member).enumeratorName, member.isList ? "List" : "", message.name,
                                  cppName(member));
    if (member.isStructure) {
        const std::string type = "&" + member.type + "::protoClass";
        row += row.size() + type.size() > 105 ? ",\n     " + type : ", " + type;
    }
    return row + "},\n";
}

std::string makeFieldTable(const Message& message) {
    std::string rows;
    for (const Member& member : message.members) rows += makeFieldTableRow(message, member);
    return fmt::format(fieldTableTemplate, fmt::arg("name", message.name),
                       fmt::arg("shortName", message.name.substr(5)), fmt::arg("rows", rows));
}

std::string makeSourceFile(const Module& module) {
    std::string includes;
    std::string tables;
    for (const Message& message : module.messages) {
        includes += makeIncludeLine(message.name);
        tables += makeFieldTable(message);
    }
    return fmt::format(sourceFileTemplate, fmt::arg("includes", includes), fmt::arg("tables", tables));
}

}  // namespace

void writeClasses(const Schema& schema, const std::filesystem::path& folder) {
    for (const Module& module : schema.modules) {
        for (const Message& message : module.messages)
            writeIfChanged(folder / (message.name + ".h"), makeHeader(message));
        writeIfChanged(folder / (module.name + ".cpp"), makeSourceFile(module));
    }
}

void writeRegistry(const Schema& schema, const std::filesystem::path& file) {
    std::string includes;
    std::string rows;
    // The map is sorted by name, which ProtoFactory needs for its binary search.
    for (const auto& [name, message] : schema.messagesByName) {
        includes += makeIncludeLine(name);
        rows += fmt::format("    &{}::protoClass,\n", name);
    }
    writeIfChanged(file,
                   fmt::format(registryTemplate, fmt::arg("includes", includes), fmt::arg("rows", rows)));
}
