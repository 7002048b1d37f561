#include "tools/protogen/Output.h"
#include "tools/protogen/Schema.h"

#include <map>

namespace {

const std::map<std::string, std::string> protobufTypes = {
    {"int", "int32"},     {"long", "int64"},    {"uint", "uint32"}, {"ulong", "uint64"}, {"float", "float"},
    {"double", "double"}, {"string", "string"}, {"bytes", "bytes"}, {"bool", "bool"}};

void addWithContainedStructures(const Schema& schema, const std::string& name, std::set<std::string>& names) {
    names.insert(name);
    for (const std::string& held : schema.messagesByName.at(name)->structures())
        addWithContainedStructures(schema, held, names);
}

std::string declaration(const Member& member, int number) {
    std::string text = "  ";
    // The game's protocol sends members of the types float and double even if they are 0. proto3 does that
    // only for "optional" members.
    const bool isFloatingPoint = member.type == "float" || member.type == "double";
    if (member.isList)
        text += "repeated ";
    else if (isFloatingPoint)
        text += "optional ";
    text += member.isStructure ? member.type : protobufTypes.at(member.type);
    text += " " + member.name + " = " + std::to_string(number);
    const bool isPackable = !member.isStructure && member.type != "string" && member.type != "bytes";
    if (member.isList && isPackable) text += " [packed = false]";
    return text + ";\n";
}

}  // namespace

void writeProtobuf(const Schema& schema, const std::filesystem::path& file, std::set<std::string> names) {
    for (const std::string& name : std::set(names)) addWithContainedStructures(schema, name, names);
    std::string text = "syntax = \"proto3\";\n\npackage protocol;\n";
    for (const auto& [name, message] : schema.messagesByName) {
        if (!names.empty() && !names.contains(name)) continue;
        text += "\nmessage " + name + " {\n";
        int number = 0;
        for (const Member& member : message->members) text += declaration(member, ++number);
        text += "}\n";
    }
    writeIfChanged(file, text);
}
