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

/// Loads the tables that the core reads itself, and keeps them by name. Each is the file
/// "/configs/NAME.byte"; the table "first" lists those that the start needs. Main thread only.
class ConfigManager : public engine::Permanent {
public:
    static ConfigManager& getInstance();

    /// Called when the content is up to date. Loads the tables behind the loading screen and then opens the
    /// start window. If a table can't be loaded, the start waits until the player has retried with success.
    void loadFirstFileList();
    /// Called when the operator's settings have arrived. They may choose other files for some tables.
    void reloadIosReplaceFile();
    /// Called at each entry into the game. Loads those other files, if that hasn't been done yet, and goes on
    /// without the ones that fail. At the end, raises the event "CONFIG_LOADED".
    void loadOtherConfig();

    /// The name of the file that the operator has chosen for a table, or else the table's own name.
    std::string getReplaceFileName(const std::string& str) const;

    /// Loads one more table. A table of the scripts is handed to the Lua interpreter.
    using ConfigLoadedCallBack = engine::Callback<void(const std::string& name)>;
    void loadConfig(const FirstConfigStruct& row, const ConfigLoadedCallBack& callBack) {
        loadConfig(row, Need::ifPossible, callBack);
    }

    /// Null when none of that name is loaded, or when it is of another class.
    template <class Table>
    std::shared_ptr<Table> getConfig(const std::string& name) const {
        const auto found = configs.find(name);
        return found == configs.end() ? nullptr : std::dynamic_pointer_cast<Table>(found->second);
    }

    std::unordered_map<std::string, std::shared_ptr<IConfigDataBase>> configs;
    std::int32_t firstConfigLoaded = 0;  ///< 1 from the start window on
    bool hasLoaded = false;              ///< loadOtherConfig() has loaded the other files

private:
    ConfigManager() = default;

    enum class Need { forTheStart, ifPossible };
    /// One load of a table.
    struct ConfigCallBackStruct;
    using Load = std::shared_ptr<ConfigCallBackStruct>;

    void loadConfig(const FirstConfigStruct& row, Need need, const ConfigLoadedCallBack& callBack);
    /// Loads the file with the table's own name, whatever the operator has chosen.
    void loadTable(const std::string& name, Need need, const ConfigLoadedCallBack& callBack);
    void load(const Load& table);
    void onConfigLoaded(LoadRequest& request, const engine::Value& param);
    /// Stores the loaded table or hands it to the scripts. False when the file is damaged.
    bool take(const LoadRequest& request, const std::string& name);
    void onLoadError(const Load& table);
    void retry(const engine::Value& param);

    void onIosReplaceFileLoaded(const std::string& name);
    void onFirstFileLoaded(const std::string& name);
    void onFirstLoadedCallBack(const std::string& name);
    void openLogin();
    void onReIosReplaceFileLoaded(const std::string& name);
    void onSencondLoadedCallBack(const std::string& name);

    void loadAll(const std::vector<FirstConfigStruct>& rows, Need need, const ConfigLoadedCallBack& callBack);
    /// Removes a finished table from loadList. False when it isn't in there.
    bool removeFromLoadList(const std::string& name);
    void showProgress(const std::string& text, std::int32_t type) const;

    std::vector<FirstConfigStruct> firstListStructs;       // the tables of "first" that the core reads
    std::vector<FirstConfigStruct> iosReplaceListStructs;  // those of them with other files
    std::vector<std::string> loadList;                     // names of the tables that are still loading
    std::size_t fileNum = 0;                               // how many names loadList had at first
    std::vector<Load> lost;                                // failed, and loaded again when the player retries
};

}  // namespace client
