#pragma once

#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/scene/Layers.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Picture.h"
#include "engine/ui/UiRoot.h"
#include "tests/engine/scene/SceneTest.h"

#include <string>

namespace engine {

/// A user interface on a screen of 800 x 600, where one unit is one pixel.
class UiTest : public SceneTest {
protected:
    UiTest() {
        Screen::getInstance().resize(800, 600);
        root.layer(layer::ui);
        root.transform().localPosition({1000, 0, 0});
        auto& uiRoot = root.add<UiRoot>();
        uiRoot.minimumHeight(600);
        uiRoot.maximumHeight(600);
        camera.isOrthographic = true;
        camera.orthographicSize = 1;
        camera.nearPlane = -30;
        camera.farPlane = 10000;
        camera.layers = layer::mask(layer::ui);
        camera.object().add<EventCamera>();
    }

    SceneObject& makeObject(const std::string& name, SceneObject& parent, const Vector2& position = {}) {
        SceneObject& newObject = SceneObject::make(name, parent);
        newObject.layer(layer::ui);
        newObject.transform().localPosition(Vector3(position, 0));
        return newObject;
    }
    Panel& makePanel(SceneObject& parent, int depth) {
        Panel& newPanel = makeObject("panel", parent).add<Panel>();
        newPanel.depth(depth);
        return newPanel;
    }
    Picture& makePicture(SceneObject& parent, const Handle<Texture>& texture, int depth = 0,
                         const Vector2& position = {}) {
        Picture& newPicture = makeObject("picture", parent, position).add<Picture>();
        newPicture.texture(texture);
        newPicture.depth(depth);
        return newPicture;
    }
    Label& makeLabel(SceneObject& parent, const std::string& text, int depth = 0) {
        Label& newLabel = makeObject("label", parent).add<Label>();
        newLabel.text(text);
        newLabel.depth(depth);
        return newLabel;
    }

    /// The point is in pixels from the screen's lower left corner.
    void press(const Vector2& point) {
        Input::getInstance().reportTouch(Input::mouseFinger, TouchPhase::began, point);
        runFrame();
    }
    void release(const Vector2& point) {
        Input::getInstance().reportTouch(Input::mouseFinger, TouchPhase::ended, point);
        runFrame();
    }

    SceneObject& root = SceneObject::make("UI Root");
    Camera& camera = makeObject("Camera", root).add<Camera>();
    Panel& panel = makePanel(root, 0);
    Texture& redTexture = Texture::make(32, 32);
    Texture& blueTexture = Texture::make(64, 32);
};

}  // namespace engine
