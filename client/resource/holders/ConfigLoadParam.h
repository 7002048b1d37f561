#pragma once

#include "client/resource/holders/DecodingLoadParam.h"

#include <memory>
#include <string>

namespace client {

class IConfigDataBase;

/// A loaded table that is read by C++ code, not by scripts.
class ConfigLoadParam : public DecodingLoadParam {
public:
    ConfigLoadParam() : DecodingLoadParam(CopyToLocalFolder::ifEncrypted) {}

    /// The first call parses the file as the table `name`, even if the file has another name. Later calls
    /// return the same table, whatever `name` is. Null if there is no such table or the file is damaged.
    std::shared_ptr<IConfigDataBase> getConfig(const std::string& name);

    bool checkRes() override { return _config != nullptr; }
    void Destroy(bool removeAll = false) override;

protected:
    void decode(std::string bytes) override { _bytes = std::move(bytes); }
    void fail(const std::string& reason) const override;

private:
    std::string _bytes;  // the file's content, until the table is parsed
    std::shared_ptr<IConfigDataBase> _config;
};

}  // namespace client
