#pragma once

#include "engine/core/Callback.h"

#include <string>

namespace engine {

/// The texts of the language that the player reads, by their keys. Main thread only.
class Localisation {
public:
    static const std::string& language();
    /// Drops the texts of the last one, asks load() for those of this one and tells onLocalise().
    static void language(const std::string& name);

    /// The key itself when there is no text for it.
    static std::string get(const std::string& key);
    static bool exists(const std::string& key);
    static void set(const std::string& key, const std::string& text);

    /// Answers the texts of a language as lines: `greeting = Good evening`. "\n" in them is a line feed.
    static inline Callback<std::string(const std::string&)> load;
    static inline VoidCallback onLocalise;
};

}  // namespace engine
