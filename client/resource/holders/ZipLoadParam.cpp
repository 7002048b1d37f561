#include "client/resource/holders/ZipLoadParam.h"

#include "client/resource/loader/BackgroundTask.h"
#include "engine/core/Zip.h"

namespace client {
namespace {

ZipLoadParam::Files unpack(const std::string& bytes) {
    const engine::ZipArchive archive{bytes};
    ZipLoadParam::Files files;
    for (std::size_t i = 0; i < archive.members().size(); ++i) {
        const engine::ZipArchive::Member& member = archive.members()[i];
        if (!member.isFolder()) files[member.name.substr(member.name.rfind('/') + 1)] = archive.read(i);
    }
    return files;
}

}  // namespace

void ZipLoadParam::decode(std::string bytes) {
    const std::size_t length = bytes.size();
    const auto task =
        BackgroundTask<Files>::start(length, [bytes = std::move(bytes)] { return unpack(bytes); });
    runAfter(task, [this, task] {
        if (!task->error.empty()) return fail(task->error);
        _zipDic = std::move(task->result);
        isDecoded = true;
    });
}

std::optional<std::string> ZipLoadParam::getZipByte(const std::string& path) const {
    const auto found = _zipDic.find(path.substr(path.rfind('/') + 1));
    return found == _zipDic.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace client
