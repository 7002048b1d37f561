#pragma once

#include <map>
#include <string>
#include <vector>

/// One member of a message: "role_list ProtoGateRole[]".
struct Member {
    std::string name;
    std::string type;  ///< int, long, uint, ulong, float, double, string, bytes, bool, or a structure
    bool isList = false;
    bool isStructure = false;
};

struct Message {
    std::string name;   ///< "Proto50100001", "ProtoGateRole"
    std::string kind;   ///< request, reply, push or struct
    std::string topic;  ///< What its module is about; empty for a struct
    std::vector<Member> members;

    bool isStructure() const { return kind == "struct"; }
    /// The structures that it holds, each once, by name.
    std::vector<std::string> structures() const;
};

/// One file of the catalogue.
struct Module {
    std::string name;  ///< "0100-login"
    std::vector<Message> messages;
};

/// The whole catalogue, checked: every name is known and used once, and no structure holds itself. So there
/// is a limit to how deep a server can nest a message.
class Schema {
public:
    /// Throws std::runtime_error, "FILE:LINE: what is wrong", at the first mistake.
    explicit Schema(const std::vector<std::string>& paths);

    std::vector<Module> modules;
    std::map<std::string, const Message*> byName;
};
