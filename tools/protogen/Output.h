#pragma once

#include <filesystem>
#include <set>
#include <string>

class Schema;

/// The C++ classes: one header each, and one source for each file of the catalogue.
void writeClasses(const Schema& schema, const std::filesystem::path& folder);

/// The list of all classes, by which the factory finds them.
void writeRegistry(const Schema& schema, const std::filesystem::path& file);

/// The messages for the stock protobuf compiler: the named ones with all that they hold, or all when none is
/// named.
void writeProtobuf(const Schema& schema, const std::filesystem::path& file, std::set<std::string> names);

/// Leaves a file alone that is right already, so that nothing which includes it is compiled again.
void writeIfChanged(const std::filesystem::path& file, const std::string& text);
