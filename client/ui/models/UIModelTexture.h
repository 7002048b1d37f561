#pragma once

#include "client/ui/models/DragTurn.h"
#include "client/ui/models/UIEffect.h"
#include "client/ui/models/UIModelDraw.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// Shows a model in a window as a picture, so that it can lie between two sprites. A camera of its own draws
/// the picture. Nothing is shown before init().
///
/// The model and its camera have a parent object called "modelRoom", and their positions are relative to it.
/// The parent objects of different models lie so far apart that each camera sees only its own model.
class UIModelTexture : public engine::Shared {
public:
    using SceneObject = DisplayObject::SceneObject;

    explicit UIModelTexture(const SceneObject& parent) : _parent(parent) {}

    // These three settings take effect when init() or resetRenderTextureSize() makes a new image or camera.
    void setShader(const std::string& shaderName) { _shaderStr = shaderName; }
    /// The colour behind the model, as a text for colourFromText().
    void setCamColor(const std::string& color);
    void setCamOffset(float x, float y) { _camOffset = {x, y}; }

    /// Creates the image, its camera, and the parent objects for a model in front of the camera.
    void init(const engine::Vector2& imgPos, const engine::Vector2& imgSize, std::int32_t imgDepth,
              const engine::Vector3& modelAngle, const engine::Vector2& modelOffset, float modelScale);
    /// Creates only the image and its camera, if they don't exist yet. The camera is a child of `parent`
    /// then, and setShader() has no effect on the image.
    void init(const SceneObject& parent, const engine::Vector2& imgPos, const engine::Vector2& imgSize,
              std::int32_t imgDepth);
    void resetRenderTextureSize(const engine::Vector2& imgSize);

    void setCamView(float fieldOfView);
    void setCamPos(float x, float y, float z);
    void setImgDepth(std::int32_t depth);
    void setImgSize(std::int32_t width, std::int32_t height);
    void setImgPos(float x, float y);

    void setUrl(const std::string& url, const std::string& modelName);
    /// Sets a script function that is called once, after the next model is loaded.
    void addLuaLoadedCallBack(const engine::script::Table& table, const engine::script::Function& function);
    void setModelAngle(float x, float y, float z);
    void setModelOffset(float x, float y) { setModelOffset(x, y, modelDistance); }
    void setModelOffset(float x, float y, float z);
    void setEffectPos(float x, float y, float z);
    void setAction(std::int32_t action);
    /// If `isEnabled` is true, the player can turn the model by dragging in an area around (x, y).
    void setRotEnable(bool isEnabled, float x, float y, std::int32_t width, std::int32_t height,
                      std::int32_t depth);
    void setEffectActive(bool isActive);

    const std::shared_ptr<UIEffect>& uiEffect() const { return _uiEffect; }
    const SceneObject& root() const { return _root; }

    void dispose();

private:
    static constexpr float modelDistance = 5000;  ///< from the camera to the model, in units of the window

    void createCamera();
    void makeTexture(const engine::Vector2& imgSize);
    void makeImage(const engine::Vector2& imgSize);
    void createModelRoot();
    void onEffectLoaded();
    engine::Handle<engine::Transform> turnedTransform() const;

    std::shared_ptr<UIEffect> _uiEffect;  ///< loads and shows the model
    SceneObject _parent;
    SceneObject _modelRoom;  ///< the parent of the camera and of `_root`
    SceneObject _root;       ///< the parent of the model; dragging turns it
    SceneObject _uiEffectCamGo;
    engine::Handle<engine::RenderTexture> _renderTexture;
    engine::Vector2 _imgPos;
    engine::Vector3 _modelAngle;
    engine::Vector2 _modelOffset;
    float _modelScale = 0;  ///< not a scale: how much higher than the model the camera stands
    std::shared_ptr<DragTurn> dragTurn;
    std::shared_ptr<Image> _effectImage;
    std::int32_t _imgDepth = 0;
    engine::Vector2 _camOffset;
    std::string _shaderStr = "Unlit/Transparent Colored";
    engine::Colour _camColor{0, 0, 0, 0};
    engine::Callback<void()> modelLoadedCallback;
};

}  // namespace client
