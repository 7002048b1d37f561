#pragma once

#include "engine/core/Callback.h"

#include <string>

namespace engine {

/// The texts of the language that the player reads, by their keys. Main thread only.
class Localisation {
public:
    static const std::string& language();
    /// Replaces all texts by those that load() returns for this language, and calls onLocalise().
    static void language(const std::string& name);

    /// The key itself when there is no text for it.
    static std::string get(const std::string& key);
    static bool exists(const std::string& key);
    static void set(const std::string& key, const std::string& text);

    /// Returns the texts of a language as lines: `greeting = Good evening`. "\n" in them is a line feed.
    static inline Callback<std::string(const std::string&)> load;
    static inline VoidCallback onLocalise;
};

}  // namespace engine
