#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/core/OrderedMap.h"

#include <string>
#include <vector>

namespace client {

/// A loaded manifest, which lists the bundles that each bundle needs. It can't be loaded from an archive, see
/// PackFileManager. Every new request loads it again.
class ManifestLoadParam : public BundleLoadParam {
public:
    ManifestLoadParam() : BundleLoadParam(CopyToLocalFolder::always) {}

    /// For each bundle, the names of all bundles that it needs, directly or through others.
    const engine::OrderedMap<std::string, std::vector<std::string>>& assetsDependenciesDic() const {
        return _assetsDependenciesDic;
    }

    bool isDone() override { return !isDecoding() && _ab; }
    bool checkRes() override { return false; }
    void initByBytes(std::string /*bytes*/) override {}

protected:
    void onAssetsLoaded() override;

private:
    engine::OrderedMap<std::string, std::vector<std::string>> _assetsDependenciesDic;
};

}  // namespace client
