#include "client/start/FixManager.h"

#include "client/lua/LuaUtil.h"
#include "client/resource/UrlManager.h"
#include "client/start/SignedFile.h"
#include "engine/app/Files.h"
#include "engine/core/Digest.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/net/WebRequest.h"
#include "engine/patch/CodePatch.h"

namespace client {
namespace {

constexpr double secondsForThePatch = 120;

std::string local(const char* name) {
    return UrlManager::ResourcesRootPath() + name;
}
std::string patchFile() {
    return local(FixManager::PATCH_FILE_NAME);
}
std::string versionFile() {
    return local("/codeVersion.txt");
}
std::string signatureFile() {
    return local("/codeSign.txt");
}

bool isGenuine(std::int64_t version, std::string_view signature, std::string_view patch) {
    return SignedFile{.kind = "dll", .version = version, .signature = signature}.isGenuine(
        engine::sha256(patch));
}

}  // namespace

FixManager& FixManager::getInstance() {
    static FixManager instance;
    return instance;
}

std::optional<std::int64_t> FixManager::localVersion() const {
    if (!engine::files::exists(patchFile()) || !engine::files::exists(versionFile())) return {};
    std::optional<std::int64_t> version;
    engine::guarded("codeVersion.txt", [&version] {
        version = engine::readNumber<std::int64_t>(engine::files::readText(versionFile()));
    });
    return version;
}

engine::Routine FixManager::downloadNewestPatch(std::int64_t version, std::string signature) {
    if (signature.empty()) {
        engine::log::warn("code patch {} is refused: nobody has signed it", version);
        co_return;
    }
    const std::string rsUrl = UrlManager::GetServerFilePath(PATCH_FILE_NAME) + UrlManager::getNewTime();
    engine::log::plain("downloadNewestPatch  rsUrl = {}", rsUrl);
    const auto request = engine::WebRequest::get(rsUrl, {.timeLimit = secondsForThePatch});
    co_await request;
    if (!request->error().empty()) {
        engine::log::warn("code patch {}: {}", version, request->error());
    } else if (!isGenuine(version, signature, request->bytes())) {
        engine::log::error("code patch {} is refused: its signature is wrong", version);
    } else if (LuaUtil::saveFileToLocale(patchFile(), request->bytes()) &&
               LuaUtil::saveFileToLocale(signatureFile(), signature) &&
               LuaUtil::saveFileToLocale(versionFile(), std::to_string(version))) {
        engine::log::plain("downloadNewestPatch 下载成功保存 {}", patchFile());
    }
}

void FixManager::checkFixPatch() {
    const std::string path = patchFile();
    const bool exists = engine::files::exists(path);
    engine::log::plain("checkFixPatch {}  exist:{}", path, engine::toText(exists));
    if (!exists) return;
    const std::string patch = engine::files::read(path);
    engine::log::plain("checkfix ba len :{}", patch.size());

    const std::string signature =
        engine::files::exists(signatureFile()) ? engine::files::read(signatureFile()) : "";
    if (!isGenuine(localVersion().value_or(-1), signature, patch)) {
        engine::log::error("the code patch here isn't the publisher's, so it is deleted");
        for (const std::string& file : {versionFile(), signatureFile(), path}) engine::files::remove(file);
    } else if (engine::loadCodePatch(patch)) {
        engine::log::plain("patch Assembly-Vorn.patch.bytes success!");
    }
}

}  // namespace client
