#include "client/resource/FileListLoadParam.h"

#include "client/config/WriteByteArray.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/UrlManager.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/net/WebRequest.h"

#include <array>

namespace client {

bool CWebUpdateVo::isCompleteSize(std::int64_t bytes) const {
    if (bytes != _size) return false;
    // 0 also stands for an unknown size, unless the digest is that of an empty file.
    return _size > 0 || engine::text::equalIgnoringCase(_md5, "d41d8cd98f00b204e9800998ecf8427e");
}

bool CWebUpdateVo::matchesFile(const std::string& file) const {
    return engine::text::equalIgnoringCase(
        engine::toHex(engine::digestOfFile(file, engine::Digest::Kind::md5)), _md5);
}

const std::string& CWebUpdateVo::genSaveStr() {
    if (str.empty()) str = _path + "," + _md5 + ",\n";
    return str;
}

const FileListLoadParam::EntriesByPath& FileListLoadParam::list() {
    if (_list) return *_list;
    _list.emplace();
    const std::string text = engine::fromUtf8(_allStr.value_or(""));
    _allStr.reset();

    std::string_view remainingText = engine::withoutByteOrderMark(text);
    while (!remainingText.empty()) {
        std::string_view line = remainingText.substr(0, remainingText.find('\n'));
        remainingText.remove_prefix(std::min(remainingText.size(), line.size() + 1));
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.size() <= 2 || addEntryFromLine(line) || isLocalList) continue;
        engine::log::error("{} is no list of files: \"{}\"", url, line.substr(0, 100));
        _list->clear();
        pathList.clear();
        hasInvalidLine = true;
        break;
    }
    return *_list;
}

/// Parses a line and adds its entry to the list. Returns false if the line isn't a valid entry.
bool FileListLoadParam::addEntryFromLine(std::string_view line) {
    std::array<std::string_view, 6> fields;
    std::size_t count = 0;
    for (std::string_view remainingLine = line; count < fields.size();) {
        const std::size_t comma = remainingLine.find(',');
        fields[count++] = remainingLine.substr(0, comma);
        if (comma == remainingLine.npos) break;
        remainingLine.remove_prefix(comma + 1);
    }
    if (count < 2 || !fields[0].starts_with('/')) return false;

    const auto entry = engine::make<CWebUpdateVo>();
    entry->path(std::string(fields[0]));
    entry->md5(std::string(fields[1]));
    if (count == 5) {
        const auto size = engine::tryReadNumber<std::int64_t>(fields[2]);
        const auto isModel = engine::tryReadNumber<std::int16_t>(fields[3]);
        const auto loadLv = engine::tryReadNumber<std::int16_t>(fields[4]);
        if (!size || *size < 0 || !isModel || !loadLv) return false;
        entry->size(*size);
        entry->isModel(*isModel);
        entry->loadLv(*loadLv);
    }
    if (UrlManager::isPathTraversal(fields[0])) {
        engine::log::warn("{} names \"{}\", which lies outside the resource folder: left out", url,
                          fields[0]);
        return true;
    }
    std::shared_ptr<CWebUpdateVo>& storedEntry = (*_list)[entry->path()];
    storedEntry = entry;
    pathList.push_back(&storedEntry);
    return true;
}

void FileListLoadParam::setAutpUpdateVo(const std::shared_ptr<CWebUpdateVo>& entry) {
    list();
    std::shared_ptr<CWebUpdateVo>& storedEntry = (*_list)[entry->path()];
    if (!storedEntry) pathList.push_back(&storedEntry);
    storedEntry = entry;
}

std::string FileListLoadParam::genSaveString() {
    list();
    std::string text;
    for (const auto* entry : pathList) text += (*entry)->genSaveStr();
    return text;
}

std::string FileListLoadParam::genSaveData() {
    WriteByteArray data;
    data.writeInt32(static_cast<std::int32_t>(list().size()));
    for (const auto& [path, entry] : list()) {
        data.writeString(path);
        data.writeString(entry->md5());
        data.writeIntLong(entry->size());
        data.writeInt32(entry->isModel());
        data.writeInt32(entry->loadLv());
    }
    return data.getBytes();
}

void FileListLoadParam::initFromText(std::string text, bool isLocal) {
    _allStr = std::move(text);
    isLocalList = isLocal;
}

void FileListLoadParam::_decodeRes(engine::WebRequest& webRequest) {
    const std::string& address = webRequest.address();
    std::string bytes = webRequest.takeBytes();
    if (UrlManager::isEncryptUrl(address)) bytes = UrlManager::ResDecryptEx(std::move(bytes), url);
    initFromText(std::move(bytes), address == "file://" + CWebUpdateDefine::localeAllFile());
}

void FileListLoadParam::Destroy(bool removeAll) {
    LoadParam::Destroy(removeAll);
    _allStr.reset();
    pathList.clear();
    _list.reset();
}

}  // namespace client
