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
    std::size_t lastColon = 0;
    std::size_t end = 0;
    for (int depth = 0; end < name.size(); ++end) {
        const char character = name[end];
        const bool isOpeningBracket = character == '(' || character == '<' || character == '{';
        if (depth == 0) {
            if (character == '(' && !name.substr(end).starts_with("(anonymous")) break;  // arguments begin
            if (character == ' ') start = end + 1;                                       // the name begins
            if (character == ':') lastColon = end;                                       // second ':' of "::"
        }
        if (isOpeningBracket) ++depth;
        if (character == ')' || character == '>' || character == '}') --depth;
    }
    CallSite site;
    if (lastColon > start) {
        site.type = name.substr(start, lastColon - 1 - start);
        start = lastColon + 1;
    }
    site.function = name.substr(start, end - start);
    return site;
}

std::string pathInRepository(const std::filesystem::path& path) {
    constexpr std::string_view thisFile = __FILE__;
    constexpr std::string_view repositoryRoot =
        thisFile.substr(0, thisFile.size() - std::string_view("engine/core/CallStack.cpp").size());
    std::string file = path.lexically_normal();
    // With a compiler cache the path may be relative to the build folder.
    while (file.starts_with("../")) file.erase(0, 3);
    return file.starts_with(repositoryRoot) ? file.substr(repositoryRoot.size()) : file;
}

/// The return addresses of a call stack, the innermost call first.
struct ReturnAddresses {
    std::array<std::uintptr_t, 64> addresses{};  // only the innermost 64: an endless recursion has far more
    std::size_t count = 0;

    static _Unwind_Reason_Code addCall(_Unwind_Context* context, void* self) {
        ReturnAddresses& returnAddresses = *static_cast<ReturnAddresses*>(self);
        returnAddresses.addresses[returnAddresses.count++] = _Unwind_GetIP(context);
        return returnAddresses.count < returnAddresses.addresses.size() ? _URC_NO_REASON : _URC_END_OF_STACK;
    }
};

/// The program's own functions, from the symbol table of its executable file. libbacktrace would also read
/// the tables of all libraries, which takes a quarter of a second and 24 MB.
class ProgramSymbolTable {
public:
    ProgramSymbolTable() {
        dl_iterate_phdr(
            [](dl_phdr_info* program, std::size_t, void* loadAddress) {
                *static_cast<std::uintptr_t*>(loadAddress) = program->dlpi_addr;
                return 1;  // ends the loop after the first entry, which is the program itself
            },
            &loadAddress);
        const int file = open("/proc/self/exe", O_RDONLY | O_CLOEXEC);
        struct stat status {};
        if (file < 0 || fstat(file, &status) != 0) return;
        void* const mappedFile =
            mmap(nullptr, static_cast<std::size_t>(status.st_size), PROT_READ, MAP_PRIVATE, file, 0);
        close(file);
        if (mappedFile == MAP_FAILED) return;

        const auto* const bytes = static_cast<const char*>(mappedFile);
        const auto& header = *reinterpret_cast<const ElfW(Ehdr)*>(bytes);
        const std::span sections(reinterpret_cast<const ElfW(Shdr)*>(bytes + header.e_shoff), header.e_shnum);
        for (const auto& section : sections) {
            const char* const name = bytes + sections[header.e_shstrndx].sh_offset + section.sh_name;
            if (std::string_view(name) == ".debug_info") hasDebugInfo = true;
            if (section.sh_type != SHT_SYMTAB) continue;
            symbols = {reinterpret_cast<const ElfW(Sym)*>(bytes + section.sh_offset),
                       section.sh_size / sizeof(ElfW(Sym))};
            symbolNames = bytes + sections[section.sh_link].sh_offset;
        }
    }

    /// Null if the address belongs to a library, or if the program's file was stripped of its symbols.
    const char* functionNameAt(std::uintptr_t address) const {
        for (const auto& symbol : symbols)
            if (address - loadAddress - symbol.st_value < symbol.st_size) return symbolNames + symbol.st_name;
        return nullptr;
    }

    bool hasDebugInfo = false;

private:
    std::uintptr_t loadAddress = 0;
    std::span<const ElfW(Sym)> symbols;
    const char* symbolNames = nullptr;
};

/// Finds the functions, files and lines of return addresses. The results are kept, since a component that
/// fails does so at the same place in every frame.
class CallSiteCache {
public:
    static CallSiteCache& getInstance() {
        // This object is never destroyed, since errors may be logged until the very end of the process.
        static CallSiteCache& instance = *new CallSiteCache;
        return instance;
    }

    std::vector<CallSite> callSitesOf(const ReturnAddresses& returnAddresses, std::size_t skip) {
        const std::lock_guard lock(mutex);
        std::vector<CallSite> result;
        for (std::size_t i = skip; i < returnAddresses.count; ++i) {
            // Minus 1, because a return address may already belong to the next line.
            const auto& sitesAtAddress = callSitesAt(returnAddresses.addresses[i] - 1);
            result.insert(result.end(), sitesAtAddress.begin(), sitesAtAddress.end());
        }
        return result;
    }

private:
    /// Lists the calls that the compiler has inlined at this address, then the function that contains them.
    const std::vector<CallSite>& callSitesAt(std::uintptr_t address) {
        const auto [entry, isNew] = callSitesByAddress.try_emplace(address);
        std::vector<CallSite>& sites = entry->second;
        if (!isNew) return sites;
        if (backtraceState)
            backtrace_pcinfo(backtraceState, address, &CallSiteCache::addCallSite, &ignoreError, &sites);
        // The class and the name of the function are taken from its symbol, since the debug information may
        // lack the class.
        if (sites.empty()) sites.emplace_back();
        if (const char* const name = functionNameAt(address)) {
            CallSite namedSite = splitFunctionName(demangle(name));
            sites.back().type = std::move(namedSite.type);
            sites.back().function = std::move(namedSite.function);
        }
        std::erase_if(sites, [](const CallSite& site) {
            return site.function.empty() || site.file.find("/include/") != std::string::npos ||
                   site.type == "std" || site.type.starts_with("std::");
        });
        return sites;
    }

    const char* functionNameAt(std::uintptr_t address) const {
        if (const char* const programFunction = programSymbols.functionNameAt(address))
            return programFunction;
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
    const ProgramSymbolTable programSymbols;
    backtrace_state* const backtraceState =
        programSymbols.hasDebugInfo ? backtrace_create_state(nullptr, 0, &ignoreError, nullptr) : nullptr;
    std::unordered_map<std::uintptr_t, std::vector<CallSite>> callSitesByAddress;
};

/// Remembers where the latest exceptions were thrown. All threads share one list, since an exception may be
/// logged by another thread than the one that threw it.
class RecentExceptions {
public:
    void add(const void* exception, const ReturnAddresses& returnAddresses) {
        const std::lock_guard lock(mutex);
        newestIndex = (newestIndex + 1) % latestExceptions.size();
        latestExceptions[newestIndex] = {exception, returnAddresses};
    }

    std::optional<ReturnAddresses> returnAddressesOf(const void* exception) {
        const std::lock_guard lock(mutex);
        // The search begins with the newest exception, since an older one may have had the same address.
        for (std::size_t age = 0; age < latestExceptions.size(); ++age) {
            const ThrownException& candidate =
                latestExceptions[(newestIndex + latestExceptions.size() - age) % latestExceptions.size()];
            if (candidate.exception == exception) return candidate.returnAddresses;
        }
        return std::nullopt;
    }

private:
    struct ThrownException {
        const void* exception = nullptr;
        ReturnAddresses returnAddresses{};
    };
    std::mutex mutex;
    std::array<ThrownException, 32> latestExceptions;
    std::size_t newestIndex = 0;
};
constinit RecentExceptions recentExceptions;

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
    ReturnAddresses returnAddresses;
    _Unwind_Backtrace(&ReturnAddresses::addCall, &returnAddresses);
    return CallSiteCache::getInstance().callSitesOf(returnAddresses, static_cast<std::size_t>(skip) + 1);
}

[[gnu::noinline]] std::string callStackText(int skip) {
    return asText(currentCallStack(skip + 1));
}

[[gnu::noinline]] std::string exceptionCallStackText() {
    try {
        throw;
    } catch (const std::exception& error) {
        if (const std::optional<ReturnAddresses> returnAddresses =
                recentExceptions.returnAddressesOf(dynamic_cast<const void*>(&error)))
            return asText(CallSiteCache::getInstance().callSitesOf(*returnAddresses, 1));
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
    static const auto originalThrow =
        reinterpret_cast<decltype(&storeStackAndThrow)>(dlsym(RTLD_NEXT, "__cxa_throw"));
    engine::ReturnAddresses returnAddresses;
    _Unwind_Backtrace(&engine::ReturnAddresses::addCall, &returnAddresses);
    engine::recentExceptions.add(exception, returnAddresses);
    originalThrow(exception, type, destroy);
    __builtin_unreachable();
}
