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

/// Brings resources that lie in packaged archives into the local folder at the first start, and knows those
/// that lie in the package under other names. The packaged table "gameInfo.os" lists both:
///
///     {"noChange": {"/uiatlas/heiti_font.ab": "a/7f.bin,16,200"},
///      "unP": {"/maps/town/town.ab": "b/03.zip", "/maps/town/night.ab": "b/03.zip"}}
///
/// Behind a name may stand how many bytes were put into the enciphered file, and where. Main thread only,
/// except getInlayFileDecryptStruct() once the table is read.
class UnpackFileManager : public engine::Permanent {
public:
    static UnpackFileManager& getInstance();

    /// Throws engine::FormatError where the table makes no sense. What stands before that counts.
    void initUnPInfo(const engine::Json& dic);

    /// There are archives to unpack.
    bool bNeedUnP() const { return !zipList.empty(); }
    /// Does it behind the loading screen. At the end, or at once, comes the event "FILE_PACK_INIT".
    void unpackToLocal();

    /// What was written, for the content update to enter into the list of the local folder. When that is done
    /// it calls unpackEnd(), and later starts unpack nothing, unless something was missing.
    std::vector<std::string> replaceFileList;
    void unpackEnd();

    /// The package has this resource only inside an archive. Whoever looks for it there finds nothing, also
    /// when the archive was broken or the unpacked file is gone.
    bool isInArchive(const std::string& path) const { return archived.contains(path); }
    /// The address of a resource that lies in the package under another name.
    std::optional<std::string> getInlayFilePath(const std::string& str) const;
    /// By the resource, or by the address of an archive.
    std::optional<FileDecryptStruct> getInlayFileDecryptStruct(const std::string& filePath) const;

    /// Copies a packaged file, as it is after deciphering, into the local folder, where it is read as soon as
    /// it lies there. In the background, since bundles are large.
    void saveEncryptResToSd(const std::string& address, const std::string& url) const;

private:
    UnpackFileManager() = default;

    /// One that is still to be unpacked.
    struct Archive {
        engine::OrderedMap<std::string, std::string> targets;  ///< by the names of the files in it
        int tries = 3;
    };

    /// Reads "b/03.zip,16,200": gives the address, and notes what was put into the file under that and, if
    /// there is one, under `key`.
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
    std::size_t fileLen = 0;                           // so many were there
    bool isComplete = true;                            // so far everything could be written

    std::unordered_set<std::string> archived;
    std::unordered_map<std::string, std::string> inLayFilePathDic;
    std::unordered_map<std::string, FileDecryptStruct> inLayFileDecryptDic;
};

}  // namespace client
