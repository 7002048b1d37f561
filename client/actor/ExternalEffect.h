#pragma once

#include "client/actor/OtherBase.h"

namespace client {

class ZhanQiHanger;

/// Hangs on a bone of an OtherBase's model, see setAddEffects(). Without that bone it is disposed.
class ExternalEffect final : public OtherBase {
public:
    ExternalEffect(std::shared_ptr<ZhanQiHanger> wingData, Transform owner);

private:
    std::string getModelName() const override;
    std::string getFilePath() const override;
    void loadModelComplete() override;

    const std::shared_ptr<ZhanQiHanger> _wingData;
};

}  // namespace client
