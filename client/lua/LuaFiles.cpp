#include "client/lua/LuaUtil.h"
#include "client/resource/UrlManager.h"
#include "engine/app/Files.h"
#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"

#include <cmath>

namespace client {

namespace files = engine::files;

namespace {

bool saveFile(const std::string& path, std::string_view bytes, files::ByteOrderMark byteOrderMark,
              std::string_view errorPrefix) {
    try {
        // Text files are written with writeAndFlush(), because they hold the lists and versions of an update,
        // which must not be lost in a power cut.
        const auto writeFile =
            byteOrderMark == files::ByteOrderMark::utf8 ? &files::writeAndFlush : &files::write;
        writeFile(path, bytes, byteOrderMark);
        return true;
    } catch (const engine::FileError& error) {
        engine::log::warn("{}{} , {}", errorPrefix, path, error.what());
        return false;
    }
}

}  // namespace

void LuaUtil::createDirectory(const std::string& filePath) {
    if (const auto slash = filePath.rfind('/'); slash != std::string::npos && slash > 0)
        files::makeFolder(filePath.substr(0, slash));
}

bool LuaUtil::checkLocalFileExists(const std::string& path, bool isFullPath) {
    return files::exists(isFullPath ? path : UrlManager::ResourcesRootPath() + path);
}

bool LuaUtil::saveFileToLocale(const std::string& path, std::string_view bytes) {
    return saveFile(path, bytes, files::ByteOrderMark::none, "saveFileToLocale error:");
}

bool LuaUtil::saveFileToLocale(const std::string& path, std::string_view text, bool checkCreate) {
    if (checkCreate && files::exists(path)) return true;
    return saveFile(path, text, files::ByteOrderMark::utf8, "saveToFile error:");
}

bool LuaUtil::saveFileToLocale(const std::string& path, const std::vector<std::string>& lines) {
    std::string text;
    for (const std::string& line : lines) text.append(line).append("\n");
    return saveFile(path, text, files::ByteOrderMark::utf8, "saveToFile error:");
}

void LuaUtil::deleteFile(const std::string& path) {
    files::remove(path);
}

std::optional<std::string> LuaUtil::ReadLocalFile(const std::string& path) {
    if (!files::exists(path)) return std::nullopt;
    const std::string bytes = files::read(path);
    if (bytes.starts_with("\xFF\xFE")) return engine::fromUtf16le(std::string_view(bytes).substr(2));
    return engine::fromUtf8(engine::withoutByteOrderMark(bytes));
}

std::string LuaUtil::toSizeM(std::int64_t size, bool isBit) {
    const float megabytes = static_cast<float>(size) / 1024 / 1024 * (isBit ? 0.125f : 1);
    return engine::toTextWithDecimals(std::round(megabytes * 100) / 100, 2);
}

}  // namespace client
