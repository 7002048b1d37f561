#pragma once

#include "client/resource/CWebUpdateVo.h"
#include "client/resource/loader/LoadParam.h"
#include "engine/core/OrderedMap.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace client {

/// A list of the files in the application package, on the content server or in the local folder. Download
/// threads change the list of the local folder, so use that list only through FileLists, which locks it.
class FileListLoadParam : public LoadParam {
public:
    using EntriesByPath = engine::OrderedMap<std::string, std::shared_ptr<CWebUpdateVo>>;

    /// The list's entries, by path. The first call parses the text.
    const EntriesByPath& list();
    /// Whether the text has a line that isn't a valid entry. Then the whole list is empty. Only the list of
    /// the local folder skips such lines, because the game may have ended while it wrote that list.
    bool isBroken() {
        list();
        return hasInvalidLine;
    }

    /// The text as it was loaded; empty after the first call of list().
    std::string_view text() const { return _allStr ? std::string_view(*_allStr) : std::string_view(); }

    /// Adds an entry, or replaces the one with the same path.
    void setAutpUpdateVo(const std::shared_ptr<CWebUpdateVo>& entry);

    /// Return the list as the text that is stored in the local folder, and in a binary form.
    std::string genSaveString();
    std::string genSaveData();

    /// Makes this text the content of the list, as if it had been loaded from a file.
    void initFromText(std::string text, bool isLocal);

    bool checkRes() override { return _list || _allStr; }
    void Destroy(bool removeAll = false) override;

protected:
    void _decodeRes(engine::WebRequest& webRequest) override;

private:
    bool addEntryFromLine(std::string_view line);

    std::optional<std::string> _allStr;
    std::optional<EntriesByPath> _list;
    std::vector<const std::shared_ptr<CWebUpdateVo>*> pathList;  // entries of _list, in the order of saving
    bool isLocalList = false;
    bool hasInvalidLine = false;
};

}  // namespace client
