#pragma once

#include "client/scene/shadow/HighQualityShadowControl.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"
#include "engine/render/light/Light.h"

#include <cstdint>

namespace client {

/// The light on models that stand in windows and in the rooms of the main hall: a sun of their own with a
/// sharp shadow, and a spot light on either side. It also tunes the lights of the scenes. Colours have four
/// numbers from 0 to 255; a call for a light that doesn't exist does nothing. Main thread only.
class ModelLightManager : public engine::Permanent {
public:
    static ModelLightManager& instance();

    /// Builds the lights below this object, once for the whole process.
    void initModelLight(const engine::Handle<engine::SceneObject>& thingRoot);

    // The sun of the models.
    void resetModelLight();
    void setMainDirectLightSetting(const engine::Vector4& lightColor, float intensity);
    /// Switches the sun on or off. It shines only in the main hall.
    void showHideModelMainLight(bool val);
    void setHalSceneDirectionalLightRot(const engine::Vector3& rot);
    void setHallSceneDirectionalLightShadowStrength(float strength);

    // The spot lights.
    void setTranformWithModel(const engine::Handle<engine::Transform>& modelTrans,
                              const engine::Vector3& lookAtOffset, const engine::Vector3& leftLightPosOffset,
                              const engine::Vector3& rightLightPosOffset);
    void lightEnable(bool left, bool right);
    void setLeftLightSetting(float range, float innerAngle, float outerAngle, float intensity,
                             const engine::Vector4& lightColor);
    void setRightLightSetting(float range, float innerAngle, float outerAngle, float intensity,
                              const engine::Vector4& lightColor);

    // Shadows.
    /// Chooses the model that has the sharp shadow. Without a model the shadow map stays as it is.
    void SetModelPlayerHighQualityShadow(const engine::Handle<engine::Transform>& modelPlayerTrans);
    void SetHightQualityShadowEnable(bool enabled);
    /// Gives actors flat shadows on the ground at this height, and the scene's sun no shadows. Switching this
    /// off doesn't bring those of the sun back.
    void SetPlanarShadowEnable(bool enabled, float groundHeight);
    bool PlanarShadowEnable() const { return _planarShadowEnable; }

    // What belongs to the scenes.
    /// Turns the sun of the main hall into its direction.
    static void setHallSceneDirectionalLight(const engine::Handle<engine::SceneObject>& lightObj);
    /// In the rooms where heroes are dressed and summoned, some clothes have a light of their own.
    static void checkRoomLightSetting(std::int32_t clothesId);
    static void setBloomIntensity(float intensityValue);

private:
    ModelLightManager() = default;

    engine::Handle<engine::Light> _modelMainLight;
    engine::Handle<engine::Light> _leftAtmoshpereLight;
    engine::Handle<engine::Light> _rightAtmoshpereLight;
    engine::Handle<HighQualityShadowControl> hightQualityShadow;
    bool _planarShadowEnable = true;
};

}  // namespace client
