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

/// Describes the extra bytes that the packer has inserted into a packaged file. They are removed after the
/// file is decrypted.
struct FileDecryptStruct {
    std::string filePath;
    std::int32_t insertLen = 0;
    std::int32_t insertIdx = -1;  ///< position of the first inserted byte, beginning with 1
};

/// Unpacks the archives of the package into the local folder at the first start, and gives the addresses of
/// resources that have other names in the package. The packaged table "gameInfo.os" lists both:
///
///     {"noChange": {"/uiatlas/heiti_font.ab": "a/7f.bin,16,200"},
///      "unP": {"/maps/town/town.ab": "b/03.zip", "/maps/town/night.ab": "b/03.zip"}}
///
/// The numbers after a file's name say how many bytes the packer has inserted into this encrypted file, and
/// at which position. Main thread only, except getInlayFileDecryptStruct() once the table is read.
class UnpackFileManager : public engine::Permanent {
public:
    static UnpackFileManager& getInstance();

    /// Reads the table "gameInfo.os". Throws engine::FormatError at the first invalid entry, but keeps the
    /// entries before it.
    void initUnPInfo(const engine::Json& gameInfo);

    /// Whether there are archives to unpack.
    bool bNeedUnP() const { return !zipList.empty(); }
    /// Unpacks the archives, if any, while the loading screen is shown. Then raises the event
    /// "FILE_PACK_INIT".
    void unpackToLocal();

    /// Paths of the unpacked files. The content update enters them into the local list, then calls
    /// unpackEnd(). After that, later starts unpack nothing, unless a file couldn't be written.
    std::vector<std::string> replaceFileList;
    void unpackEnd();

    /// Whether the package has this resource only inside an archive. Then the resource can't be read from the
    /// package, even if unpacking has failed or the unpacked file was deleted.
    bool isInArchive(const std::string& path) const { return resourcesInArchives.contains(path); }
    /// The address of a resource that lies in the package under another name.
    std::optional<std::string> getInlayFilePath(const std::string& resourcePath) const;
    /// The bytes that the packer has inserted into a packaged file, if any. `filePath` is the path of the
    /// resource or the address of the file.
    std::optional<FileDecryptStruct> getInlayFileDecryptStruct(const std::string& filePath) const;

    /// Decrypts a packaged file and stores it in the local folder, from which it is read from then on. This
    /// is done in the background, because bundles are large.
    void saveEncryptResToSd(const std::string& address, const std::string& url) const;

private:
    UnpackFileManager() = default;

    /// An archive that must still be unpacked.
    struct Archive {
        engine::OrderedMap<std::string, std::string>
            targetPaths;  ///< resource paths, by names in the archive
        int remainingTries = 3;
    };

    /// Parses a text like "b/03.zip,16,200", which says that the packer has inserted 16 bytes into this file,
    /// at position 200. Returns the file's address. Stores the two numbers under that address, and also under
    /// `resourcePath` if that isn't empty.
    std::string parsePackagedFileEntry(const std::string& entryText, const std::string& resourcePath);
    void readArchiveList(const engine::Json& unP);

    void loadNextArchive();
    void onZipFileLoaded(LoadRequest& request, const engine::Value& customParam);
    void onZipFileError(LoadRequest& request);
    /// Stores the unpacked files. Returns false if the disk is full; the next call stores the rest.
    bool writeArchiveFiles(Archive& archive, const ZipLoadParam& zip);
    void finishArchive(const std::string& address);
    void showProgress() const;

    engine::OrderedMap<std::string, Archive> zipList;  // archives to unpack, by address
    std::size_t fileLen = 0;                           // number of archives before the first was unpacked
    bool haveAllWritesSucceeded = true;

    std::unordered_set<std::string> resourcesInArchives;
    std::unordered_map<std::string, std::string> inLayFilePathDic;
    std::unordered_map<std::string, FileDecryptStruct> inLayFileDecryptDic;
};

}  // namespace client
