#pragma once

#include "client/ui/controls/Image.h"
#include "engine/math/Colour.h"
#include "engine/render/RenderTexture.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// Puts the object at the first free place and returns its index. A destroyed object frees its place.
std::size_t takeLowestPlace(std::vector<DisplayObject::SceneObject>& places,
                            const DisplayObject::SceneObject& object);

/// Cameras that show models in windows, one screen width apart, so that none sees the models of another.
class UIModelDrawCamUtil : public engine::Permanent {
public:
    using Camera = engine::Handle<engine::SceneObject>;

    static UIModelDrawCamUtil& instance();

    /// One that draws into this texture.
    Camera createCamera(const engine::Handle<engine::RenderTexture>& renderTexture);
    void returnCamera(const Camera& go);
    /// How many cameras are in use.
    std::int32_t curShowCamCount() const;
    /// The place of a camera, from 1 on; 0 for one that wasn't handed out.
    std::int32_t numberOf(const Camera& go) const;

    engine::Colour cameraColor{0, 0, 0, 0};  ///< background of new cameras

private:
    UIModelDrawCamUtil() = default;

    std::vector<Camera> uiModelDrawCamList;  ///< free ones, the oldest first
    std::vector<Camera> places;              ///< those in use, by number; none where a number is free
};

/// An image as large as the screen. A camera of its own draws there what scripts put in front of it.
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
