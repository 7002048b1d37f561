#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <map>
#include <string>
#include <variant>

namespace engine {

/// Small values that survive restarts: the last login, sound on or off. Their file lies outside
/// Application::persistentDataPath(), since the player can empty that folder. Main thread only.
class StoredSettings : public Permanent {
public:
    static StoredSettings& getInstance();

    /// Reads the file, or begins without any values if it is missing or damaged. A damaged file is renamed,
    /// with a line in the log.
    void open(const std::string& newPath);

    bool has(const std::string& name) const;
    /// Returns `defaultValue` if there is no value of this name and type.
    std::int32_t getInt(const std::string& name, std::int32_t defaultValue = 0) const;
    float getFloat(const std::string& name, float defaultValue = 0) const;
    std::string getString(const std::string& name, const std::string& defaultValue = "") const;

    void setInt(const std::string& name, std::int32_t value);
    void setFloat(const std::string& name, float value);
    void setString(const std::string& name, const std::string& value);
    void remove(const std::string& name);

    /// Writes the file if a value has changed. The program's loop calls this after each frame, so other code
    /// needn't. If writing fails, it is tried again every few seconds, and once more at the end of the
    /// program.
    void save();

private:
    using StoredValue = std::variant<std::int32_t, float, std::string>;
    template <class T>
    T get(const std::string& name, const T& defaultValue) const;
    void set(const std::string& name, StoredValue value);

    std::string path;
    std::map<std::string, StoredValue> values;
    bool hasUnsavedChanges = false;
    double nextSaveTime = 0;  ///< real time of the next try to save; 0 unless the last try failed
};

}  // namespace engine
