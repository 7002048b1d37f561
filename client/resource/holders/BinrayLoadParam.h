#pragma once

#include "client/resource/holders/DecodingLoadParam.h"

#include <optional>
#include <string>

namespace client {

/// A loaded file that is used as raw bytes.
class BinrayLoadParam : public DecodingLoadParam {
public:
    BinrayLoadParam() : DecodingLoadParam(CopyToLocalFolder::ifEncrypted) {}

    /// Empty if the file couldn't be decrypted.
    const std::optional<std::string>& bytes() const { return _bys; }

    bool checkRes() override { return _bys.has_value(); }

protected:
    void decode(std::string bytes) override {
        saveToSd();
        _bys = std::move(bytes);
    }

private:
    std::optional<std::string> _bys;
};

}  // namespace client
