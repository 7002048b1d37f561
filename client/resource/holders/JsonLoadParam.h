#pragma once

#include "client/resource/holders/DecodingLoadParam.h"
#include "engine/core/Json.h"

#include <optional>
#include <string>

namespace client {

/// A loaded text, which may be JSON. It can't be loaded from an archive, see PackFileManager.
class JsonLoadParam : public DecodingLoadParam {
public:
    JsonLoadParam() : DecodingLoadParam(CopyToLocalFolder::never) {}

    const std::string& text() const { return _text; }
    /// Null if the text isn't a JSON object.
    const engine::Json& jsonObj();

    bool checkRes() override { return isDecoded; }
    void initByBytes(std::string /*bytes*/) override {}

protected:
    void decode(std::string bytes) override;

private:
    std::string _text;
    bool isDecoded = false;
    std::optional<engine::Json> dic;
};

}  // namespace client
