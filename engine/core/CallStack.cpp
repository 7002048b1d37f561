#include "engine/core/CallStack.h"

#include <backtrace.h>
#include <cxxabi.h>

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <string_view>
#include <unordered_map>

namespace engine {
namespace {

std::string demangle(const char* name) {
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> text(
        abi::__cxa_demangle(name, nullptr, nullptr, &status), &std::free);
    return status == 0 ? text.get() : name;
}

/// Takes type and function out of "void client::Floater::lift<float>(float) const".
CallSite splitName(std::string_view name) {
    std::size_t start = 0;
    std::size_t colons = 0;
    std::size_t end = 0;
    for (int depth = 0; end < name.size(); ++end) {
        const char character = name[end];
        const bool isOpening = character == '(' || character == '<' || character == '{';
        if (depth == 0) {
            if (character == '(' && !name.substr(end).starts_with("(anonymous")) break;  // the arguments
            if (character == ' ') start = end + 1;                                       // the result's type
            if (character == ':') colons = end;                                          // the second of two
        }
        if (isOpening) ++depth;
        if (character == ')' || character == '>' || character == '}') --depth;
    }
    CallSite site;
    if (colons > start) {
        site.type = name.substr(start, colons - 1 - start);
        start = colons + 1;
    }
    site.function = name.substr(start, end - start);
    return site;
}

std::string_view withinRepository(std::string_view file) {
    constexpr std::string_view here = __FILE__;
    constexpr std::string_view root =
        here.substr(0, here.size() - std::string_view("engine/core/CallStack.cpp").size());
    return file.starts_with(root) ? file.substr(root.size()) : file;
}

void ignoreError(void*, const char*, int) {}

/// Looking up names and lines is slow, and a failing component fails at the same place in every frame, so
/// each address is looked up once.
class Sites {
public:
    backtrace_state* const state = backtrace_create_state(nullptr, 0, &ignoreError, nullptr);

    /// Calls that the compiler inlined there, then the function itself.
    const std::vector<CallSite>& at(std::uintptr_t address) {
        const auto [place, isNew] = known.try_emplace(address);
        std::vector<CallSite>& sites = place->second;
        if (!isNew) return sites;
        backtrace_pcinfo(state, address, &Sites::addLine, &ignoreError, &sites);
        // Only the symbol tells the function's class.
        if (sites.empty()) sites.emplace_back();
        backtrace_syminfo(state, address, &Sites::addSymbol, &ignoreError, &sites.back());
        std::erase_if(sites, [](const CallSite& site) {
            return site.function.empty() || site.file.starts_with("/usr/include/");
        });
        return sites;
    }

private:
    static int addLine(void* sites, std::uintptr_t, const char* file, int line, const char* function) {
        if (!function) return 0;
        CallSite site = splitName(demangle(function));
        if (file) site.file = withinRepository(file);
        site.line = line;
        static_cast<std::vector<CallSite>*>(sites)->push_back(std::move(site));
        return 0;
    }
    static void addSymbol(void* site, std::uintptr_t, const char* symbol, std::uintptr_t, std::uintptr_t) {
        if (!symbol) return;
        CallSite named = splitName(demangle(symbol));
        static_cast<CallSite*>(site)->type = std::move(named.type);
        static_cast<CallSite*>(site)->function = std::move(named.function);
    }

    std::unordered_map<std::uintptr_t, std::vector<CallSite>> known;
};

}  // namespace

[[gnu::noinline]] std::vector<CallSite> callSites(int skip) {
    static std::mutex mutex;
    static Sites& sites = *new Sites;  // never destroyed: errors come until the very end of the process
    const std::lock_guard lock(mutex);
    std::vector<CallSite> result;
    const auto add = [](void* result, std::uintptr_t address) {
        auto& list = *static_cast<std::vector<CallSite>*>(result);
        const auto& found = sites.at(address);
        list.insert(list.end(), found.begin(), found.end());
        return static_cast<int>(list.size() >= 64);  // enough to tell, and an endless recursion stays short
    };
    backtrace_simple(sites.state, skip + 1, add, &ignoreError, &result);
    return result;
}

std::string callStack(int skip) {
    std::string text;
    for (const CallSite& site : callSites(skip + 1)) {
        if (!site.type.empty()) text += site.type + "::";
        text += site.function;
        if (!site.file.empty()) text += " (" + site.file + ':' + std::to_string(site.line) + ')';
        text += '\n';
    }
    return text;
}

std::string shortTypeName(const std::type_info& type) {
    std::string name = demangle(type.name());
    const size_t end = name.find('<');  // the namespaces of template arguments don't count
    const size_t colon = name.rfind("::", end);
    return colon == std::string::npos ? name : name.substr(colon + 2);
}

}  // namespace engine
