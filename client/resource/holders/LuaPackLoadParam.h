#pragma once

#include "client/resource/holders/BundleLoadParam.h"

#include <optional>
#include <string>
#include <vector>

namespace client {

/// Loaded tables that are written in Lua: a single table, or a bundle of several.
class LuaPackLoadParam : public BundleLoadParam {
public:
    LuaPackLoadParam() : BundleLoadParam(CopyToLocalFolder::never) {}

    /// The Lua code of the tables, in the order of the bundle.
    std::vector<std::string> scripts() const;

protected:
    void decode(std::string bytes) override;

private:
    std::optional<std::string> _bytes;  // Lua code, if the file is a single table
};

}  // namespace client
