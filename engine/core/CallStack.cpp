#include "engine/core/CallStack.h"

#include <backtrace.h>
#include <cxxabi.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <link.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>
#include <unwind.h>

#include <array>
#include <cstdint>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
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

/// Splits a name like "void client::Floater::lift<float>(float) const" into the type "client::Floater" and
/// the function "lift<float>".
CallSite splitFunctionName(std::string_view name) {
    std::size_t start = 0;
    std::size_t colons = 0;
    std::size_t end = 0;
    for (int depth = 0; end < name.size(); ++end) {
        const char character = name[end];
        const bool isOpeningBracket = character == '(' || character == '<' || character == '{';
        if (depth == 0) {
            if (character == '(' && !name.substr(end).starts_with("(anonymous")) break;  // arguments begin
            if (character == ' ') start = end + 1;                                       // the name begins
            if (character == ':') colons = end;                                          // second ':' of "::"
        }
        if (isOpeningBracket) ++depth;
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

std::string pathInRepository(const std::filesystem::path& path) {
    constexpr std::string_view here = __FILE__;
    constexpr std::string_view root =
        here.substr(0, here.size() - std::string_view("engine/core/CallStack.cpp").size());
    std::string file = path.lexically_normal();
    // With a compiler cache the path may be relative to the build folder.
    while (file.starts_with("../")) file.erase(0, 3);
    return file.starts_with(root) ? file.substr(root.size()) : file;
}

/// The return addresses of a call stack, the innermost call first.
struct Calls {
    std::array<std::uintptr_t, 64> addresses{};  // only the innermost 64: an endless recursion has far more
    std::size_t count = 0;

    static _Unwind_Reason_Code add(_Unwind_Context* call, void* to) {
        Calls& calls = *static_cast<Calls*>(to);
        calls.addresses[calls.count++] = _Unwind_GetIP(call);
        return calls.count < calls.addresses.size() ? _URC_NO_REASON : _URC_END_OF_STACK;
    }
};

/// The program's own functions, from the symbol table of its executable file. libbacktrace would also read
/// the tables of all libraries, which takes a quarter of a second and 24 MB.
class ProgramSymbolTable {
public:
    ProgramSymbolTable() {
        dl_iterate_phdr(
            [](dl_phdr_info* program, std::size_t, void* base) {
                *static_cast<std::uintptr_t*>(base) = program->dlpi_addr;
                return 1;  // ends the loop after the first entry, which is the program itself
            },
            &base);
        const int file = open("/proc/self/exe", O_RDONLY | O_CLOEXEC);
        struct stat status {};
        if (file < 0 || fstat(file, &status) != 0) return;
        void* const map =
            mmap(nullptr, static_cast<std::size_t>(status.st_size), PROT_READ, MAP_PRIVATE, file, 0);
        close(file);
        if (map == MAP_FAILED) return;

        const auto* const bytes = static_cast<const char*>(map);
        const auto& header = *reinterpret_cast<const ElfW(Ehdr)*>(bytes);
        const std::span sections(reinterpret_cast<const ElfW(Shdr)*>(bytes + header.e_shoff), header.e_shnum);
        for (const auto& section : sections) {
            const char* const name = bytes + sections[header.e_shstrndx].sh_offset + section.sh_name;
            if (std::string_view(name) == ".debug_info") hasDebugInfo = true;
            if (section.sh_type != SHT_SYMTAB) continue;
            symbols = {reinterpret_cast<const ElfW(Sym)*>(bytes + section.sh_offset),
                       section.sh_size / sizeof(ElfW(Sym))};
            names = bytes + sections[section.sh_link].sh_offset;
        }
    }

    /// Null if the address belongs to a library, or if the program's file was stripped of its symbols.
    const char* functionNameAt(std::uintptr_t address) const {
        for (const auto& symbol : symbols)
            if (address - base - symbol.st_value < symbol.st_size) return names + symbol.st_name;
        return nullptr;
    }

    bool hasDebugInfo = false;

private:
    std::uintptr_t base = 0;
    std::span<const ElfW(Sym)> symbols;
    const char* names = nullptr;
};

/// Finds the functions, files and lines of return addresses. The results are kept, since a component that
/// fails does so at the same place in every frame.
class CallSiteCache {
public:
    static CallSiteCache& getInstance() {
        // This object is never destroyed, since errors may be logged until the very end of the process.
        static CallSiteCache& sites = *new CallSiteCache;
        return sites;
    }

    std::vector<CallSite> of(const Calls& calls, std::size_t skip) {
        const std::lock_guard lock(mutex);
        std::vector<CallSite> result;
        for (std::size_t i = skip; i < calls.count; ++i) {
            // Minus 1, because a return address may already belong to the next line.
            const auto& found = at(calls.addresses[i] - 1);
            result.insert(result.end(), found.begin(), found.end());
        }
        return result;
    }

private:
    /// Lists the calls that the compiler has inlined at this address, then the function that contains them.
    const std::vector<CallSite>& at(std::uintptr_t address) {
        const auto [place, isNew] = known.try_emplace(address);
        std::vector<CallSite>& sites = place->second;
        if (!isNew) return sites;
        if (lines) backtrace_pcinfo(lines, address, &CallSiteCache::addCallSite, &ignoreError, &sites);
        // The class and the name of the function are taken from its symbol, since the debug information may
        // lack the class.
        if (sites.empty()) sites.emplace_back();
        if (const char* const name = functionNameAt(address)) {
            CallSite named = splitFunctionName(demangle(name));
            sites.back().type = std::move(named.type);
            sites.back().function = std::move(named.function);
        }
        std::erase_if(sites, [](const CallSite& site) {
            return site.function.empty() || site.file.find("/include/") != std::string::npos ||
                   site.type == "std" || site.type.starts_with("std::");
        });
        return sites;
    }

    const char* functionNameAt(std::uintptr_t address) const {
        if (const char* const own = functions.functionNameAt(address)) return own;
        Dl_info librarySymbol{};
        dladdr(reinterpret_cast<const void*>(address), &librarySymbol);
        return librarySymbol.dli_sname;
    }

    static int addCallSite(void* sites, std::uintptr_t, const char* file, int line, const char* function) {
        if (!file) return 0;
        CallSite site;
        if (function) site = splitFunctionName(demangle(function));
        site.file = pathInRepository(file);
        site.line = line;
        static_cast<std::vector<CallSite>*>(sites)->push_back(std::move(site));
        return 0;
    }
    static void ignoreError(void*, const char*, int) {}

    std::mutex mutex;
    const ProgramSymbolTable functions;
    backtrace_state* const lines =
        functions.hasDebugInfo ? backtrace_create_state(nullptr, 0, &ignoreError, nullptr) : nullptr;
    std::unordered_map<std::uintptr_t, std::vector<CallSite>> known;
};

/// Remembers where the latest exceptions were thrown. All threads share one list, since an exception may be
/// logged by another thread than the one that threw it.
class RecentExceptions {
public:
    void add(const void* exception, const Calls& calls) {
        const std::lock_guard lock(mutex);
        newest = (newest + 1) % latest.size();
        latest[newest] = {exception, calls};
    }

    std::optional<Calls> of(const void* exception) {
        const std::lock_guard lock(mutex);
        // The search begins with the newest exception, since an older one may have had the same address.
        for (std::size_t age = 0; age < latest.size(); ++age) {
            const ThrownException& found = latest[(newest + latest.size() - age) % latest.size()];
            if (found.exception == exception) return found.calls;
        }
        return std::nullopt;
    }

private:
    struct ThrownException {
        const void* exception = nullptr;
        Calls calls{};
    };
    std::mutex mutex;
    std::array<ThrownException, 32> latest;
    std::size_t newest = 0;
};
constinit RecentExceptions throws;

std::string asText(const std::vector<CallSite>& sites) {
    std::string text;
    for (const CallSite& site : sites) {
        if (!site.type.empty()) text += site.type + "::";
        text += site.function;
        if (!site.file.empty()) text += " (" + site.file + ':' + std::to_string(site.line) + ')';
        text += '\n';
    }
    return text;
}

}  // namespace

[[gnu::noinline]] std::vector<CallSite> currentCallStack(int skip) {
    Calls calls;
    _Unwind_Backtrace(&Calls::add, &calls);
    return CallSiteCache::getInstance().of(calls, static_cast<std::size_t>(skip) + 1);
}

[[gnu::noinline]] std::string callStackText(int skip) {
    return asText(currentCallStack(skip + 1));
}

[[gnu::noinline]] std::string exceptionCallStackText() {
    try {
        throw;
    } catch (const std::exception& error) {
        if (const std::optional<Calls> calls = throws.of(dynamic_cast<const void*>(&error)))
            return asText(CallSiteCache::getInstance().of(*calls, 1));
    } catch (...) {
    }
    return callStackText(1);
}

std::string shortTypeName(const std::type_info& type) {
    std::string name = demangle(type.name());
    const size_t end = name.find('<');  // the namespaces of template arguments don't count
    const size_t colon = name.rfind("::", end);
    return colon == std::string::npos ? name : name.substr(colon + 2);
}

}  // namespace engine

/// Replaces __cxa_throw(), the function of the standard library that every `throw` calls. It stores the call
/// stack, which is gone when the exception is caught, and then calls the original function. Each compiler
/// declares __cxa_throw() by itself and in its own way, so this function has another name in C++.
extern "C" [[noreturn]] void storeStackAndThrow(void* exception, void* type,
                                                void (*destroy)(void*)) __asm__("__cxa_throw");

void storeStackAndThrow(void* exception, void* type, void (*destroy)(void*)) {
    static const auto standard =
        reinterpret_cast<decltype(&storeStackAndThrow)>(dlsym(RTLD_NEXT, "__cxa_throw"));
    engine::Calls calls;
    _Unwind_Backtrace(&engine::Calls::add, &calls);
    engine::throws.add(exception, calls);
    standard(exception, type, destroy);
    __builtin_unreachable();
}
