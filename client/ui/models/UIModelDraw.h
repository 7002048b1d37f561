#pragma once

#include "client/ui/controls/Image.h"
#include "engine/math/Colour.h"
#include "engine/render/RenderTexture.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// Puts the object at the lowest free place, and answers which, from 0 on. One that is gone leaves its own.
std::size_t takeLowestPlace(std::vector<DisplayObject::SceneObject>& places,
                            const DisplayObject::SceneObject& object);

/// Cameras that show models in windows. Each stands where no other one sees, one screen further to the side.
class UIModelDrawCamUtil : public engine::Permanent {
public:
    using Camera = engine::Handle<engine::SceneObject>;

    static UIModelDrawCamUtil& instance();

    /// One that draws into this texture.
    Camera createCamera(const engine::Handle<engine::RenderTexture>& renderTexture);
    void returnCamera(const Camera& go);
    /// That were handed out and not given back.
    std::int32_t curShowCamCount() const;
    /// The place of a camera, from 1 on; 0 for one that wasn't handed out.
    std::int32_t numberOf(const Camera& go) const;

    engine::Colour cameraColor{0, 0, 0, 0};  ///< behind the models of new ones

private:
    UIModelDrawCamUtil() = default;

    std::vector<Camera> uiModelDrawCamList;  ///< free ones, the oldest first
    std::vector<Camera> places;              ///< by number; none where one is free
};

/// An image as large as the screen, on which a camera of its own shows what scripts put before it.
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
