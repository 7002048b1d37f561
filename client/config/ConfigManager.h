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

    /// When the content is up to date. Shows the loading screen, and at the end the start window. A table
    /// that can't be loaded holds the start up until the player has tried again with success.
    void loadFirstFileList();
    /// Once the operator's settings are known, which may give tables other files.
    void reloadIosReplaceFile();
    /// At each entry into the game: loads those other files, once, and without them if need be. Then comes
    /// the event "CONFIG_LOADED".
    void loadOtherConfig();

    /// The name that the operator's edition gives a file; the name itself when it gives none.
    std::string getReplaceFileName(const std::string& str) const;

    /// Loads one more table, which goes to the interpreter when it is one of the scripts'.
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
    bool hasLoaded = false;              ///< the other files are in

private:
    ConfigManager() = default;

    enum class Need { forTheStart, ifPossible };
    /// One load of a table.
    struct ConfigCallBackStruct;
    using Load = std::shared_ptr<ConfigCallBackStruct>;

    void loadConfig(const FirstConfigStruct& row, Need need, const ConfigLoadedCallBack& callBack);
    /// Under its own name, which no setting changes.
    void loadTable(const std::string& name, Need need, const ConfigLoadedCallBack& callBack);
    void load(const Load& table);
    void onConfigLoaded(LoadRequest& request, const engine::Value& param);
    /// Keeps what came and tells whether it was any good.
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
    /// One that is done. False when nobody waits for it.
    bool takeOff(const std::string& name);
    void showProgress(const std::string& text, std::int32_t type) const;

    std::vector<FirstConfigStruct> firstListStructs;       // that "first" lists for the core
    std::vector<FirstConfigStruct> iosReplaceListStructs;  // those of them with other files
    std::vector<std::string> loadList;                     // still to come
    std::size_t fileNum = 0;                               // of which so many were asked for
    std::vector<Load> lost;                                // until the player tries again
};

}  // namespace client
