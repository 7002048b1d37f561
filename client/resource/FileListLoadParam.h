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

/// A list of files: packaged, on the content server, or of what lies in the local folder. Download threads
/// change the last one, so from everywhere it is used through FileLists, which has a lock for it.
class FileListLoadParam : public LoadParam {
public:
    using List = engine::OrderedMap<std::string, std::shared_ptr<CWebUpdateVo>>;

    /// By path. The text is read at the first use.
    const List& list();
    /// Lines that are no entries were found, so the whole list is empty. Only the local list passes over
    /// them: it may have been cut off while it was written.
    bool isBroken() {
        list();
        return broken;
    }

    /// The file as it came, until list() is asked for the first time.
    std::string_view text() const { return _allStr ? std::string_view(*_allStr) : std::string_view(); }

    /// Adds it, or puts it in the place of the one with its path.
    void setAutpUpdateVo(const std::shared_ptr<CWebUpdateVo>& auv);

    /// The text that is stored, and a binary form.
    std::string genSaveString();
    std::string genSaveData();

    /// The text of a list, as if it had been loaded.
    void initByText(std::string text, bool isLocal);

    bool checkRes() override { return _list || _allStr; }
    void Destroy(bool removeAll = false) override;

protected:
    void _decodeRes(engine::WebRequest& wwwObj) override;

private:
    bool read(std::string_view line);

    std::optional<std::string> _allStr;
    std::optional<List> _list;
    std::vector<const std::shared_ptr<CWebUpdateVo>*> pathList;  // in _list, in the order of saving
    bool isLocal = false;
    bool broken = false;
};

}  // namespace client
