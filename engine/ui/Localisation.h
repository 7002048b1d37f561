#pragma once

#include "engine/core/Callback.h"

#include <string>

namespace engine {

/// The texts of the game in the player's language. Each text has a key. Main thread only.
class Localisation {
public:
    static const std::string& language();
    /// Replaces all texts by those that load() returns for this language, and then calls onLocalise(). Does
    /// nothing if this is the language already.
    static void language(const std::string& name);

    /// Returns the key itself if there is no text for it.
    static std::string get(const std::string& key);
    static bool exists(const std::string& key);
    static void set(const std::string& key, const std::string& text);

    /// Set this to a function that returns all texts of a language. Each line contains a key and its text, in
    /// which "\n" stands for a line feed: `greeting = Good evening`
    static inline Callback<std::string(const std::string&)> load;
    static inline VoidCallback onLocalise;
};

}  // namespace engine
