#pragma once

#include "client/resource/holders/BundleLoadParam.h"

#include <optional>
#include <string>
#include <vector>

namespace client {

/// Tables that are written in Lua: a single one, or a bundle of several.
class LuaPackLoadParam : public BundleLoadParam {
public:
    LuaPackLoadParam() : BundleLoadParam(LocalCopy::never) {}

    /// For the interpreter, in the order of the bundle.
    std::vector<std::string> scripts() const;

protected:
    void decode(std::string bytes) override;

private:
    std::optional<std::string> _bytes;  // of a single table
};

}  // namespace client
