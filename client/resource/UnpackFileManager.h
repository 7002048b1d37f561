#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace engine {
class Json;
}

namespace client {

class LoadRequest;
class ZipLoadParam;

/// Bytes that the packer put into a packaged file, to be taken out after deciphering.
struct FileDecryptStruct {
    std::string filePath;
    std::int32_t insertLen = 0;
    std::int32_t insertIdx = -1;  ///< 1-based
};

/// Unpacks the archives of the package into the local folder at the first start, and gives the addresses of
/// resources that have other names in the package. The packaged table "gameInfo.os" lists both:
///
///     {"noChange": {"/uiatlas/heiti_font.ab": "a/7f.bin,16,200"},
///      "unP": {"/maps/town/town.ab": "b/03.zip", "/maps/town/night.ab": "b/03.zip"}}
///
/// Numbers behind a name tell how many bytes the packer put into the enciphered file, and where. Main thread
/// only, except getInlayFileDecryptStruct() once the table is read.
class UnpackFileManager : public engine::Permanent {
public:
    static UnpackFileManager& getInstance();

    /// Reads the table. Throws engine::FormatError where it makes no sense, but keeps the names before that.
    void initUnPInfo(const engine::Json& dic);

    /// There are archives to unpack.
    bool bNeedUnP() const { return !zipList.empty(); }
    /// Unpacks the archives, if any, behind the loading screen. Then comes the event "FILE_PACK_INIT".
    void unpackToLocal();

    /// Paths of the unpacked files. The content update enters them into the local list, then calls
    /// unpackEnd(). After that, later starts unpack nothing, unless a file couldn't be written.
    std::vector<std::string> replaceFileList;
    void unpackEnd();

    /// Whether the package has this resource only inside an archive. Then it can't be read from the package,
    /// even if the archive was broken or the unpacked file is gone.
    bool isInArchive(const std::string& path) const { return archived.contains(path); }
    /// The address of a resource that lies in the package under another name.
    std::optional<std::string> getInlayFilePath(const std::string& str) const;
    /// What was put into a packaged file. `filePath` is the path of the resource or the address of the file.
    std::optional<FileDecryptStruct> getInlayFileDecryptStruct(const std::string& filePath) const;

    /// Copies a packaged file, deciphered, into the local folder, where it is read from then on. In the
    /// background, since bundles are large.
    void saveEncryptResToSd(const std::string& address, const std::string& url) const;

private:
    UnpackFileManager() = default;

    /// An archive that is still to be unpacked.
    struct Archive {
        engine::OrderedMap<std::string, std::string> targets;  ///< resource paths by names in the archive
        int tries = 3;
    };

    /// Parses "b/03.zip,16,200" and returns the address of the file. Stores the numbers under that address
    /// and, unless it is empty, under `key`.
    std::string addPackagedFile(const std::string& value, const std::string& key);
    void readArchives(const engine::Json& unP);

    void loadArchive();
    void onZipFileLoaded(LoadRequest& lr, const engine::Value& o);
    void onZipFileError(LoadRequest& lr);
    /// False when the disk is full. The next try writes the rest.
    bool writeMembers(Archive& archive, const ZipLoadParam& zip);
    void endArchive(const std::string& address);
    void showProgress() const;

    engine::OrderedMap<std::string, Archive> zipList;  // by address
    std::size_t fileLen = 0;                           // archives at the start
    bool isComplete = true;                            // so far everything could be written

    std::unordered_set<std::string> archived;
    std::unordered_map<std::string, std::string> inLayFilePathDic;
    std::unordered_map<std::string, FileDecryptStruct> inLayFileDecryptDic;
};

}  // namespace client
