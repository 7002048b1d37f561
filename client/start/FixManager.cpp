#include "client/start/FixManager.h"

#include "client/core/SignedFile.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/UrlManager.h"
#include "engine/app/Files.h"
#include "engine/core/Digest.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/net/WebRequest.h"
#include "engine/patch/CodePatch.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

constexpr double maxDownloadSeconds = 120;

std::string localPath(const char* name) {
    return UrlManager::ResourcesRootPath() + name;
}
std::string patchFilePath() {
    return localPath(FixManager::PATCH_FILE_NAME);
}
std::string versionFilePath() {
    return localPath("/codeVersion.txt");
}
std::string signatureFilePath() {
    return localPath("/codeSign.txt");
}

struct PatchSignature {
    std::int64_t version;
    std::string text;

    bool isValidFor(std::string_view patch) const {
        return SignedFile{.kind = "dll", .version = version, .signature = text}.hasValidSignature(
            engine::sha256(patch));
    }
};

/// The signature in "codeSign.txt" that fits this patch. The file has a line "6 3q2+7wAB...==" for the newest
/// patch and one for the patch before, which is still in use if the newest couldn't be stored.
std::optional<PatchSignature> findPatchSignature(std::string_view patch) {
    if (!engine::files::exists(signatureFilePath())) return {};
    const std::string lines = engine::files::readText(signatureFilePath());
    for (const std::string_view line : engine::text::split(lines, "\n")) {
        const std::size_t blank = std::min(line.find(' '), line.size());
        const auto version = engine::tryReadNumber<std::int64_t>(line.substr(0, blank));
        if (!version) continue;
        PatchSignature signature{*version, std::string(engine::text::trim(line.substr(blank)))};
        if (signature.isValidFor(patch)) return signature;
    }
    return {};
}

/// Stores a patch with its signature. If the process ends or the disk gets full at any step, the patch that
/// is left still has a fitting signature.
bool storePatch(const PatchSignature& signature, std::string_view patch) {
    std::string lines = fmt::format("{} {}\n", signature.version, signature.text);
    if (engine::files::exists(patchFilePath()))
        if (const auto previousSignature = findPatchSignature(engine::files::read(patchFilePath())))
            lines += fmt::format("{} {}\n", previousSignature->version, previousSignature->text);
    return LuaUtil::saveFileToLocale(signatureFilePath(), lines) &&
           LuaUtil::saveFileToLocale(patchFilePath(), patch) &&
           LuaUtil::saveFileToLocale(versionFilePath(), std::to_string(signature.version));
}

}  // namespace

FixManager& FixManager::getInstance() {
    static FixManager& instance = *new FixManager;
    return instance;
}

std::optional<std::int64_t> FixManager::storedPatchVersion() const {
    if (!engine::files::exists(patchFilePath()) || !engine::files::exists(versionFilePath())) return {};
    std::optional<std::int64_t> version;
    engine::runGuarded("codeVersion.txt", [&version] {
        version = engine::readNumber<std::int64_t>(engine::files::readText(versionFilePath()));
    });
    return version;
}

engine::Routine FixManager::downloadNewestPatch(std::int64_t version, std::string signature) {
    if (signature.empty()) {
        engine::log::warn("code patch {} is refused: nobody has signed it", version);
        co_return;
    }
    const std::string patchUrl = UrlManager::GetServerFilePath(PATCH_FILE_NAME) + UrlManager::getNewTime();
    engine::log::info("downloadNewestPatch  rsUrl = {}", patchUrl);
    const auto request =
        engine::WebRequest::get(patchUrl, {.timeLimit = maxDownloadSeconds, .maxBytes = 64 << 20});
    co_await request;
    const PatchSignature publishedSignature{version, std::move(signature)};
    if (!request->error().empty()) {
        engine::log::warn("code patch {}: {}", version, request->error());
    } else if (!publishedSignature.isValidFor(request->bytes())) {
        engine::log::error("code patch {} is refused: its signature is wrong", version);
    } else if (storePatch(publishedSignature, request->bytes())) {
        engine::log::info("downloadNewestPatch 下载成功保存 {}", patchFilePath());
    }
}

void FixManager::checkFixPatch() {
    const std::string path = patchFilePath();
    const bool exists = engine::files::exists(path);
    engine::log::info("checkFixPatch {}  exist:{}", path, engine::toText(exists));
    if (!exists) return;
    const std::string patch = engine::files::read(path);
    engine::log::info("checkfix ba len :{}", patch.size());

    // The patch is also deleted if "codeVersion.txt" has a higher version than the patch itself. Otherwise,
    // the patch with that higher version would never be downloaded.
    const auto signature = findPatchSignature(patch);
    if (!signature || storedPatchVersion().value_or(0) > signature->version) {
        engine::log::error("the code patch here isn't the publisher's, so it is deleted");
        for (const std::string& file : {versionFilePath(), signatureFilePath(), path})
            engine::files::remove(file);
    } else if (engine::loadCodePatch(patch)) {
        engine::log::info("patch Assembly-Vorn.patch.bytes success!");
    }
}

}  // namespace client
