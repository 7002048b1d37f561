#pragma once

#include "client/resource/holders/DecodingLoadParam.h"

#include <optional>
#include <string>
#include <unordered_map>

namespace client {

/// The files of a loaded zip archive, by their names without folders. If two files have the same name, the
/// later one counts.
class ZipLoadParam : public DecodingLoadParam {
public:
    using Files = std::unordered_map<std::string, std::string>;

    ZipLoadParam() : DecodingLoadParam(CopyToLocalFolder::never) {}

    const Files& zipDic() const { return _zipDic; }
    /// `path` is the name of a file, or any path that ends with its name.
    std::optional<std::string> getZipByte(const std::string& path) const;

    bool checkRes() override { return isDecoded; }
    void initByBytes(std::string /*bytes*/) override {}

protected:
    void decode(std::string bytes) override;

private:
    Files _zipDic;
    bool isDecoded = false;
};

}  // namespace client
