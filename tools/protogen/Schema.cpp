#include "tools/protogen/Schema.h"

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>
#include <stdexcept>

namespace {

const std::set<std::string> scalarTypes = {"int",    "long",   "uint",  "ulong", "float",
                                           "double", "string", "bytes", "bool"};

[[noreturn]] void fail(const std::string& location, const std::string& problem) {
    throw std::runtime_error(location + ": " + problem);
}

Message parseHeader(const std::string& line, const std::string& topic, const std::string& location) {
    std::istringstream words(line);
    Message message;
    std::string name;
    words >> message.kind >> name;
    const bool isNumbered = message.kind == "request" || message.kind == "reply" || message.kind == "push";
    if (isNumbered) {
        if (name.size() != 8 || name.find_first_not_of("0123456789") != std::string::npos)
            fail(location, "a " + message.kind + " needs a number of eight digits");
        message.name = "Proto" + name;
        message.topic = topic;
    } else if (message.kind == "struct" && name.starts_with("Proto")) {
        message.name = name;
    } else {
        fail(location, "expected a request, reply, push or struct: " + line);
    }
    return message;
}

Member parseMember(const std::string& line, const std::string& location) {
    std::istringstream words(line);
    Member member;
    words >> member.name >> member.type;
    if (member.type.ends_with("[]")) {
        member.isList = true;
        member.type.resize(member.type.size() - 2);
    }
    if (member.type == "bool" && member.isList) fail(location, "the protocol has no lists of bool");
    member.isStructure = !scalarTypes.contains(member.type);
    return member;
}

Module parseModule(const std::filesystem::path& path) {
    std::ifstream file(path);
    if (!file) fail(path, "can't be read");
    Module module{path.stem(), {}};
    std::string topic;
    std::string line;
    for (int lineNumber = 1; std::getline(file, line); ++lineNumber) {
        const std::string location = path.string() + ":" + std::to_string(lineNumber);
        if (line.empty()) continue;
        if (line.starts_with("# ")) {
            topic = line.substr(line.find_first_not_of("# 0123456789"));
        } else if (!line.starts_with("  ")) {
            module.messages.push_back(parseHeader(line, topic, location));
        } else {
            if (module.messages.empty()) fail(location, "a member without a message");
            auto& members = module.messages.back().members;
            members.push_back(parseMember(line, location));
            for (std::size_t i = 0; i + 1 < members.size(); ++i)
                if (members[i].name == members.back().name) fail(location, "a second " + members[i].name);
        }
    }
    return module;
}

void checkStructures(const Schema& schema, const Message& message, std::set<std::string>& checkedNames,
                     std::set<std::string>& enclosingNames) {
    if (checkedNames.contains(message.name)) return;
    if (!enclosingNames.insert(message.name).second) fail(message.name, "holds itself");
    for (const std::string& name : message.structures()) {
        const auto found = schema.messagesByName.find(name);
        if (found == schema.messagesByName.end() || !found->second->isStructure())
            fail(message.name, "no struct is called " + name);
        checkStructures(schema, *found->second, checkedNames, enclosingNames);
    }
    enclosingNames.erase(message.name);
    checkedNames.insert(message.name);
}

}  // namespace

std::vector<std::string> Message::structures() const {
    std::set<std::string> names;
    for (const Member& member : members)
        if (member.isStructure) names.insert(member.type);
    return {names.begin(), names.end()};
}

Schema::Schema(const std::vector<std::string>& paths) {
    for (const std::string& path : paths) modules.push_back(parseModule(path));
    for (const Module& module : modules)
        for (const Message& message : module.messages)
            if (!messagesByName.emplace(message.name, &message).second) fail(message.name, "exists twice");
    std::set<std::string> checkedNames;
    std::set<std::string> enclosingNames;
    for (const auto& [name, message] : messagesByName)
        checkStructures(*this, *message, checkedNames, enclosingNames);
}
