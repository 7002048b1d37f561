#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/ui/Atlas.h"

namespace client {

/// A loaded atlas of the user interface.
class AtlasLoadParam : public BundleLoadParam {
public:
    AtlasLoadParam() : BundleLoadParam(CopyToLocalFolder::always) {}

    const engine::Handle<engine::Atlas>& uiatlas() const { return _uiatlas; }

protected:
    void onAssetsLoaded() override;
    void fail(const std::string& reason) const override;

private:
    engine::Handle<engine::Atlas> _uiatlas;
};

}  // namespace client
