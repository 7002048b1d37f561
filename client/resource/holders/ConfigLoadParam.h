#pragma once

#include "client/resource/holders/DecodingLoadParam.h"

#include <memory>
#include <string>

namespace client {

class IConfigDataBase;

/// A table that the core reads itself.
class ConfigLoadParam : public DecodingLoadParam {
public:
    ConfigLoadParam() : DecodingLoadParam(LocalCopy::ofEnciphered) {}

    /// The first call reads the file as the table of this name, which may differ from the file's. Later calls
    /// return the same table, whatever the name. Null when there is no such table or the file is damaged.
    std::shared_ptr<IConfigDataBase> getConfig(const std::string& name);

    bool checkRes() override { return _config != nullptr; }
    void Destroy(bool removeAll = false) override;

protected:
    void decode(std::string bytes) override { _bytes = std::move(bytes); }
    void fail(const std::string& reason) const override;

private:
    std::string _bytes;  // until the table is read
    std::shared_ptr<IConfigDataBase> _config;
};

}  // namespace client
