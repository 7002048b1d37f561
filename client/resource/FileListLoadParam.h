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

/// A list of the files in the package, on the content server or in the local folder. Download threads change
/// the last one, so use it only through FileLists, which has a lock for it.
class FileListLoadParam : public LoadParam {
public:
    using List = engine::OrderedMap<std::string, std::shared_ptr<CWebUpdateVo>>;

    /// The entries by path. The text is parsed at the first call.
    const List& list();
    /// Whether a line of the text is no entry. The whole list is empty then. Only the local list skips such
    /// lines: it may have been cut off while it was written.
    bool isBroken() {
        list();
        return broken;
    }

    /// The text as it was loaded; empty after the first call of list().
    std::string_view text() const { return _allStr ? std::string_view(*_allStr) : std::string_view(); }

    /// Adds an entry, or replaces the one with the same path.
    void setAutpUpdateVo(const std::shared_ptr<CWebUpdateVo>& auv);

    /// The list as the text that is stored, and in a binary form.
    std::string genSaveString();
    std::string genSaveData();

    /// Uses this text as if it had been loaded.
    void initByText(std::string text, bool isLocal);

    bool checkRes() override { return _list || _allStr; }
    void Destroy(bool removeAll = false) override;

protected:
    void _decodeRes(engine::WebRequest& wwwObj) override;

private:
    bool read(std::string_view line);

    std::optional<std::string> _allStr;
    std::optional<List> _list;
    std::vector<const std::shared_ptr<CWebUpdateVo>*> pathList;  // point into _list, in the order of saving
    bool isLocal = false;
    bool broken = false;
};

}  // namespace client
