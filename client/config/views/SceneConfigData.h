#pragma once

#include "client/config/views/ConfigRow.h"
#include "engine/math/Colour.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace client {

/// An effect that always plays in a scene, like the smoke of a chimney.
class EffectSceneConfigData : public engine::Shared, protected ConfigRow {
public:
    explicit EffectSceneConfigData(std::int32_t id) : ConfigRow("tb_scene_effect", id) {}

    Column<std::string> effectFile{this, "effectFile"};
    Column<std::string> effectName{this, "effectName"};
    Column<float> posX{this, "pos", 1}, posY{this, "pos", 2}, posZ{this, "pos", 3};
    Column<float> rotX{this, "rot", 1}, rotY{this, "rot", 2}, rotZ{this, "rot", 3};
    Column<float> scaX{this, "sca", 1}, scaY{this, "sca", 2}, scaZ{this, "sca", 3};
};

/// A scene from the table "tb_scene": its files, its camera and how it is drawn.
class SceneConfigData : public engine::Shared, protected ConfigRow {
public:
    /// The result is never null, even for an unknown id.
    static std::shared_ptr<SceneConfigData> getConfigDataBySceneId(std::int32_t id) {
        return findOrCreateRowView(dic, id);
    }
    /// Always null, because no type of fight has a scene of its own.
    static std::shared_ptr<SceneConfigData> getConfigDataByFightType(std::int32_t) { return nullptr; }
    explicit SceneConfigData(std::int32_t id) : ConfigRow(sceneConfigStr, id), _sceneId(id) {}

    static constexpr std::string_view sceneConfigStr = "tb_scene";
    std::int32_t sceneId() const { return _sceneId; }
    Column<std::string> name{this, "name"};
    Column<std::string> music{this, "music"};
    Column<std::int32_t> minLv{this, "level", 1};
    Column<std::int32_t> maxLv{this, "level", 2};
    Column<std::int32_t> keepTime{this, "keepTime"};
    Column<std::vector<std::shared_ptr<EffectSceneConfigData>>> sceneEffects{this, "sceneEffectIds",
                                                                             readEffects};
    Column<std::vector<std::int64_t>> sceneConstructionIds{this, "structureIds", readConstructionIds};

    // The scene's files. The file name extension of a bundle depends on the platform.
    Column<std::string> scene{this, "scene"};  ///< the scene's name in the bundle; if empty, loading fails
    std::string resRoot() const { return "/maps/" + folder() + "/"; }
    std::string res_ab() const { return resRoot() + bundle(); }  ///< the bundle's path without the extension
    std::string res_mpt() const { return mptSrc().empty() ? "" : resRoot() + mptSrc() + ".mpt"; }
    std::string daytimeLightMapSrc() const { return lightMapPath(daytimeLightMap()); }
    std::string nightLightMapSrc() const { return lightMapPath(nightLightMap()); }
    std::string lightMapInfoSrc() const;
    Column<std::string> volume_profile{this, "volume_profile"};

    // For scenes in which fights take place.
    Column<std::int32_t> isFightScene{this, "isFightScene"};
    Column<engine::Vector3> fightPosCenter{this, "fight_pos_center"};
    engine::Vector3 fightViewRotY() const { return {0, 40, 0}; }

    // The camera.
    Column<float> sceneYRot{this, "sceneYRot"};
    Column<engine::Vector3> defaultLookPos{this, "defaultLookPos", vectorFromHundredths};
    Column<float> defaultPanAngle{this, "default_pan_angle"};
    Column<float> defaultTiltAngle{this, "default_tilt_angle"};
    Column<float> defaultDistance{this, "default_distance"};
    Column<float> isOrthographic{this, "isOrthographic", readIntAsFloat};
    Column<float> orthographicSize{this, "orthographicSize", positiveOrDefault<25>};
    Column<float> nearClipPlaneCfgVal{this, "near_clipplane"};  ///< 0: the standard value of CameraControl
    Column<float> farClipPlaneCfgVal{this, "far_clipplane"};
    Column<bool> canDrag{this, "canDrag"};
    Column<float> dragSectionH_min{this, "dragSectionH", 1, readHundredths};
    Column<float> dragSectionH_max{this, "dragSectionH", 2, readHundredths};
    Column<float> dragSectionV_min{this, "dragSectionV", 1, readHundredths};
    Column<float> dragSectionV_max{this, "dragSectionV", 2, readHundredths};

    // How the scene is drawn.
    Column<engine::Colour> enviromentColor{this, "enviroment_color", readAmbientColour};
    Column<std::int32_t> post_volume{this, "post_volume"};
    Column<std::int32_t> support_skybox{this, "support_skybox"};
    Column<float> skybox_rot{this, "skybox_rot"};
    Column<float> occlusionCulling{this, "occlusion_culling"};
    Column<std::int32_t> rendringPath{this, "rendring_path"};
    Column<std::int32_t> depthTexture{this, "depth_texture"};
    Column<std::int32_t> opaqueTexture{this, "opaque_texture"};
    Column<float> render_precision{this, "render_precision", nonZeroOrDefault<1>};
    Column<float> shadow_distance{this, "shadow_distance", nonZeroOrDefault<20>};
    Column<std::int32_t> shadow_cascades{this, "shadow_cascades"};
    Column<bool> high_quality_shadow_enable{this, "high_quality_shadow_enable"};

private:
    static std::vector<std::shared_ptr<EffectSceneConfigData>> readEffects(TableCell& cell);
    static std::vector<std::int64_t> readConstructionIds(TableCell& cell);
    static engine::Colour readAmbientColour(TableCell& cell);
    static engine::Vector3 vectorFromHundredths(TableCell& cell) {
        return cell.as<engine::Vector3>() * 0.01f;
    }
    static float readHundredths(TableCell& cell) { return readIntAsFloat(cell) * 0.01f; }
    template <int defaultValue>
    static float positiveOrDefault(TableCell& cell) {
        const auto value = cell.as<float>();
        return value > 0 ? value : defaultValue;
    }
    template <int defaultValue>
    static float nonZeroOrDefault(TableCell& cell) {
        const auto value = cell.as<float>();
        return value == 0 ? defaultValue : value;
    }
    std::string lightMapPath(const std::string& file) const;

    const std::int32_t _sceneId;
    Column<std::string> folder{this, "resRoot", readNameOrId};
    Column<std::string> bundle{this, "src_name", readNameOrId};
    Column<std::string> mptSrc{this, "mptSrc"};
    Column<std::string> daytimeLightMap{this, "daytimeLightMapSrc"};
    Column<std::string> nightLightMap{this, "nightLightMapSrc"};

    static inline RowViews<SceneConfigData> dic;
};

}  // namespace client
