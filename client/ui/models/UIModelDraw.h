#pragma once

#include "client/ui/controls/Image.h"
#include "engine/math/Colour.h"
#include "engine/render/RenderTexture.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// Returns the index of the slot. A slot is free if its object was destroyed.
std::size_t storeInFirstFreeSlot(std::vector<DisplayObject::SceneObject>& slots,
                                 const DisplayObject::SceneObject& object);

/// The cameras that draw models for windows. They stand one screen width apart, so that no camera sees the
/// models of another.
class UIModelDrawCamUtil : public engine::Permanent {
public:
    using CameraObject = engine::Handle<engine::SceneObject>;

    static UIModelDrawCamUtil& instance();

    /// Returns a camera that draws into `renderTexture`. Null if the scene has no UI.
    CameraObject createCamera(const engine::Handle<engine::RenderTexture>& renderTexture);
    void returnCamera(const CameraObject& cameraObject);
    /// How many cameras are in use.
    std::int32_t curShowCamCount() const;
    /// The number of a camera that is in use, counted from 1. For other cameras it is 0.
    std::int32_t cameraNumber(const CameraObject& cameraObject) const;

    engine::Colour cameraColor{0, 0, 0, 0};  ///< the background of new cameras

private:
    UIModelDrawCamUtil() = default;

    std::vector<CameraObject> uiModelDrawCamList;  ///< free cameras; the first one is reused first
    std::vector<CameraObject> usedCameras;         ///< cameras in use, by number; null for a free number
};

/// A full-screen image with a camera of its own. It shows the objects that scripts put in front of this
/// camera.
class UIModelDraw : public engine::Shared {
public:
    explicit UIModelDraw(const DisplayObject::SceneObject& parent);

    std::int32_t camIndex() const { return _camIndex; }
    void setShader(const std::string& shaderName);
    void setImgDepth(std::int32_t depth);
    void setImgPos(float x, float y);
    void dispose();

private:
    DisplayObject::SceneObject _root;
    DisplayObject::SceneObject _uiEffectCamGo;
    engine::Handle<engine::RenderTexture> _renderTexture;
    std::shared_ptr<Image> _effectImage;
    std::int32_t _camIndex = 1;
};

}  // namespace client
