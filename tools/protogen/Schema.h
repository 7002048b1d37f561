#pragma once

#include <map>
#include <string>
#include <vector>

/// One member of a message, like "role_list ProtoGateRole[]".
struct Member {
    std::string name;
    std::string type;  ///< int, long, uint, ulong, float, double, string, bytes, bool, or a structure
    bool isList = false;
    bool isStructure = false;
};

struct Message {
    std::string name;   ///< like "Proto50100001" or "ProtoGateRole"
    std::string kind;   ///< request, reply, push or struct
    std::string topic;  ///< the heading above the message in its file; empty for a struct
    std::vector<Member> members;

    bool isStructure() const { return kind == "struct"; }
    /// The names of the structures that this message contains, each once, sorted.
    std::vector<std::string> structures() const;
};

/// One file of the catalogue of messages.
struct Module {
    std::string name;  ///< like "0100-login"
    std::vector<Message> messages;
};

/// The whole catalogue of messages. The constructor checks that each name is defined exactly once, and that
/// no structure contains itself. Otherwise a server could send a message that is nested without a limit.
class Schema {
public:
    /// Throws a std::runtime_error at the first mistake, with "FILE:LINE: what is wrong" or, if a message
    /// doesn't fit the others, "MESSAGE: what is wrong".
    explicit Schema(const std::vector<std::string>& paths);

    std::vector<Module> modules;
    std::map<std::string, const Message*> messagesByName;
};
