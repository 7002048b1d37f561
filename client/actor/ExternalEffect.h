#pragma once

#include "client/actor/OtherBase.h"

namespace client {

class ZhanQiHanger;

/// A model that is attached to a bone of another OtherBase, see OtherBase::setAddEffects(). It disposes
/// itself if there is no such bone.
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
