#pragma once

#include <filesystem>
#include <set>
#include <string>

class Schema;

/// Writes the C++ classes of the messages: a header for each class, and a source file for each .schema file.
void writeClasses(const Schema& schema, const std::filesystem::path& folder);

/// Writes the list of all classes, in which the client's ProtoFactory finds them.
void writeRegistry(const Schema& schema, const std::filesystem::path& file);

/// Writes a .proto file for protobuf's own compiler. It has the messages with these names and everything that
/// they contain, or all messages if there are no names.
void writeProtobuf(const Schema& schema, const std::filesystem::path& file,
                   std::set<std::string> messageNames);

/// If an unchanged file were written again, everything that includes it would be compiled again.
void writeIfChanged(const std::filesystem::path& file, const std::string& text);
