#pragma once

#include "client/actor/Flexil.h"
#include "engine/scene/Component.h"

#include <vector>

namespace client {

/// Makes the hair and the capes of a model swing. The chains of bones are stored in the model's file.
class DynamicManager final : public engine::Component {
public:
    std::vector<Flexil> bones;

protected:
    void onStarted() override {
        for (Flexil& chain : bones) {
            chain.baseTran = transform();
            chain.Init();
        }
    }
    void onEnabled() override {
        for (Flexil& chain : bones) chain.ResetParticlesPosition();
    }
    void onDisabled() override {
        for (Flexil& chain : bones) chain.InitTransforms();
    }
    void onUpdate() override {
        for (Flexil& chain : bones) chain.OnUpdate();
    }
    void onLateUpdate() override {
        for (Flexil& chain : bones) chain.OnLateUpdate();
    }
};

}  // namespace client
