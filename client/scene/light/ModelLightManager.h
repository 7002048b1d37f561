#pragma once

#include "client/scene/shadow/HighQualityShadowControl.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"
#include "engine/render/light/Light.h"

#include <cstdint>

namespace client {

/// The lights for models in the user interface and in the rooms of the main hall: a sun with a sharp shadow,
/// and a spot light on the left and on the right. Some functions change the lights of the scenes. Colours
/// have four numbers from 0 to 255. If a light doesn't exist, functions that change it do nothing. Main
/// thread only.
class ModelLightManager : public engine::Permanent {
public:
    static ModelLightManager& instance();

    /// Creates the lights as descendants of `thingRoot`. Further calls do nothing, because the lights are
    /// never removed.
    void initModelLight(const engine::Handle<engine::SceneObject>& thingRoot);

    // The sun that shines on the models.
    void resetModelLight();
    void setMainDirectLightSetting(const engine::Vector4& lightColor, float intensity);
    /// Switches the models' sun on or off. It is only used in the main hall.
    void showHideModelMainLight(bool show);
    void setHalSceneDirectionalLightRot(const engine::Vector3& rot);
    void setHallSceneDirectionalLightShadowStrength(float strength);

    // The two spot lights beside a model.
    void setTranformWithModel(const engine::Handle<engine::Transform>& modelTrans,
                              const engine::Vector3& lookAtOffset, const engine::Vector3& leftLightPosOffset,
                              const engine::Vector3& rightLightPosOffset);
    void lightEnable(bool isLeftOn, bool isRightOn);
    void setLeftLightSetting(float range, float innerAngle, float outerAngle, float intensity,
                             const engine::Vector4& lightColor);
    void setRightLightSetting(float range, float innerAngle, float outerAngle, float intensity,
                              const engine::Vector4& lightColor);

    // Shadows.
    /// Sets the model that has the sharp shadow. If there is no model, the shadow map stays as it is.
    void SetModelPlayerHighQualityShadow(const engine::Handle<engine::Transform>& modelPlayerTrans);
    void SetHightQualityShadowEnable(bool enabled);
    /// If enabled, gives the actors planar shadows on the ground at this height, and switches the shadows of
    /// the scene's sun off. Disabling the planar shadows doesn't switch the sun's shadows on again.
    void SetPlanarShadowEnable(bool enabled, float groundHeight);
    bool PlanarShadowEnable() const { return _planarShadowEnable; }

    // The lights of the scenes.
    /// Turns the sun of the main hall to its default direction.
    static void setHallSceneDirectionalLight(const engine::Handle<engine::SceneObject>& lightObj);
    /// Sets the light of the rooms where heroes are dressed and summoned. Some clothes have their own
    /// settings for this light.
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
