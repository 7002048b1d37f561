#include "tools/protogen/Output.h"
#include "tools/protogen/Schema.h"

#include <map>

namespace {

const std::map<std::string, std::string> protobufTypes = {
    {"int", "int32"},     {"long", "int64"},    {"uint", "uint32"}, {"ulong", "uint64"}, {"float", "float"},
    {"double", "double"}, {"string", "string"}, {"bytes", "bytes"}, {"bool", "bool"}};

void addWithContainedStructures(const Schema& schema, const std::string& name,
                                std::set<std::string>& messageNames) {
    messageNames.insert(name);
    for (const std::string& structureName : schema.messagesByName.at(name)->structures())
        addWithContainedStructures(schema, structureName, messageNames);
}

std::string makeFieldDeclaration(const Member& member, int fieldNumber) {
    std::string text = "  ";
    // The game's protocol sends members of the types float and double even if they are 0. proto3 does that
    // only for "optional" members.
    const bool isFloatingPoint = member.type == "float" || member.type == "double";
    if (member.isList)
        text += "repeated ";
    else if (isFloatingPoint)
        text += "optional ";
    text += member.isStructure ? member.type : protobufTypes.at(member.type);
    text += " " + member.name + " = " + std::to_string(fieldNumber);
    const bool isPackable = !member.isStructure && member.type != "string" && member.type != "bytes";
    if (member.isList && isPackable) text += " [packed = false]";
    return text + ";\n";
}

}  // namespace

void writeProtobuf(const Schema& schema, const std::filesystem::path& file,
                   std::set<std::string> messageNames) {
    for (const std::string& name : std::set(messageNames))
        addWithContainedStructures(schema, name, messageNames);
    std::string text = "syntax = \"proto3\";\n\npackage protocol;\n";
    for (const auto& [name, message] : schema.messagesByName) {
        if (!messageNames.empty() && !messageNames.contains(name)) continue;
        text += "\nmessage " + name + " {\n";
        int fieldNumber = 0;
        for (const Member& member : message->members) text += makeFieldDeclaration(member, ++fieldNumber);
        text += "}\n";
    }
    writeIfChanged(file, text);
}
