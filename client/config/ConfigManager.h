#pragma once

#include "client/config/tables/ConfigTable.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {
class Value;
}

namespace client {

class LoadRequest;
struct FirstConfigStruct;

/// Loads the configuration tables that the client's C++ code reads, and stores them by name. Each table is a
/// file, "/configs/NAME.byte". The table "first" lists the tables that are needed at the start. Main thread
/// only.
///
/// Some editions of the game load replacement files for some tables, see IosReplaceConfigData. The edition is
/// PhpDefineData::config_replace, a setting from the centre server.
class ConfigManager : public engine::Permanent {
public:
    static ConfigManager& getInstance();

    /// Called when the downloaded content is up to date, and again if a logout has interrupted this. Loads
    /// the tables while the loading screen is shown, and then opens the start window. If a table can't be
    /// loaded, the start waits until the player has retried successfully.
    void loadFirstFileList();
    /// Called when the centre server has sent its settings. Finds out which tables have replacement files.
    void reloadIosReplaceFile();
    /// Called whenever a player enters the game. Loads the replacement files, if that hasn't been done yet.
    /// Skips files that can't be loaded. At the end, raises the event "CONFIG_LOADED".
    void loadOtherConfig();

    /// The name of the replacement file for the table `tableName`, or `tableName` itself if there is none.
    std::string getReplaceFileName(const std::string& tableName) const;

    /// Loads a single table. A table for the scripts is passed to the Lua interpreter. `callBack` is also
    /// called if the table can't be loaded.
    using ConfigLoadedCallBack = engine::Callback<void(const std::string& name)>;
    void loadConfig(const FirstConfigStruct& row, const ConfigLoadedCallBack& callBack) {
        loadConfig(row, LoadRequirement::optional, callBack);
    }

    /// Null if no table of that name is loaded, or if the table has another class.
    template <class Table>
    std::shared_ptr<Table> getConfig(const std::string& name) const {
        const auto found = configs.find(name);
        return found == configs.end() ? nullptr : std::dynamic_pointer_cast<Table>(found->second);
    }

    std::unordered_map<std::string, std::shared_ptr<IConfigDataBase>> configs;
    std::int32_t firstConfigLoaded = 0;  ///< 1 when the tables for the client's C++ code are loaded
    bool hasLoaded = false;              ///< true when loadOtherConfig() has loaded its tables

private:
    ConfigManager() = default;

    enum class LoadRequirement { required, optional };
    /// A table that is being loaded.
    struct ConfigCallBackStruct;
    using Load = std::shared_ptr<ConfigCallBackStruct>;

    void loadConfig(const FirstConfigStruct& row, LoadRequirement requirement,
                    const ConfigLoadedCallBack& callBack);
    /// Loads the table `name` from the file of the same name, even if there is a replacement file.
    void loadOriginalTable(const std::string& name, LoadRequirement requirement,
                           const ConfigLoadedCallBack& callBack);
    void loadTable(const Load& table);
    void onConfigLoaded(LoadRequest& request, const engine::Value& param);
    /// Stores the loaded table, or passes it to the scripts. False if the file is damaged.
    bool storeTable(const LoadRequest& request, const std::string& name);
    void onLoadError(const Load& table);
    void retryFailedTables(const engine::Value& param);

    void onIosReplaceFileLoaded(const std::string& name);
    void onFirstFileLoaded(const std::string& name);
    void onFirstLoadedCallBack(const std::string& name);
    void openStartWindow();
    void onReIosReplaceFileLoaded(const std::string& name);
    void onSencondLoadedCallBack(const std::string& name);

    void loadAllTables(const std::vector<FirstConfigStruct>& rows, LoadRequirement requirement,
                       const ConfigLoadedCallBack& callBack);
    /// Returns false if the table isn't in loadList.
    bool removeFromLoadList(const std::string& name);
    void showProgress(const std::string& text, std::int32_t type) const;

    std::vector<FirstConfigStruct> firstListStructs;       // tables for the C++ code, from the table "first"
    std::vector<FirstConfigStruct> iosReplaceListStructs;  // those of firstListStructs with replacement files
    std::vector<std::string> loadList;                     // names of the tables that are still loading
    std::size_t fileNum = 0;                               // length of loadList when loading began
    std::vector<Load> failedTables;                        // tables to load again when the player retries
};

}  // namespace client
