#include "tools/protogen/Output.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

void writeIfChanged(const std::filesystem::path& file, const std::string& text) {
    std::ifstream existingFile(file, std::ios::binary);
    if (existingFile && std::string(std::istreambuf_iterator<char>(existingFile), {}) == text) return;
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    std::ofstream out(file, std::ios::binary);
    out << text;
    if (!out.flush()) throw std::runtime_error(file.string() + ": can't be written");
}
