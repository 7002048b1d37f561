// Generates the C++ classes of the messages between the client and the game servers. The files in
// client/proto/catalogue list these messages. The build runs this program.

#include "tools/protogen/Output.h"
#include "tools/protogen/Schema.h"

#include <cstdio>
#include <exception>
#include <stdexcept>
#include <vector>

int main(int count, char** arguments) try {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    std::vector<std::string> schemaFiles;
    std::set<std::string> messageNames;
    for (std::size_t i = 2; i < words.size(); ++i) {
        if (words[i].ends_with(".schema"))
            schemaFiles.push_back(words[i]);
        else
            messageNames.insert(words[i]);
    }
    if (schemaFiles.empty()) {
        std::fputs(
            "usage: protogen classes FOLDER FILE.schema...\n"
            "           writes the C++ classes of all messages\n"
            "       protogen registry FILE.cpp FILE.schema...\n"
            "           writes the list by which the client finds these classes\n"
            "       protogen protobuf FILE.proto [MESSAGE...] FILE.schema...\n"
            "           writes all messages for protoc, or only the named ones and what they contain\n",
            stderr);
        return 2;
    }
    const Schema schema(schemaFiles);
    if (words[0] == "classes")
        writeClasses(schema, words[1]);
    else if (words[0] == "registry")
        writeRegistry(schema, words[1]);
    else if (words[0] == "protobuf")
        writeProtobuf(schema, words[1], messageNames);
    else
        throw std::runtime_error("protogen has no command " + words[0]);
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
