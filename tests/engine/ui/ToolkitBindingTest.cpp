#include "engine/EngineClasses.h"
#include "engine/render/Material.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"
#include "engine/script/State.h"
#include "engine/ui/Atlas.h"
#include "tests/engine/ui/UiTest.h"

namespace engine {
namespace {

/// Tests Lua scripts that use widgets.
class ToolkitBindingTest : public UiTest {
protected:
    ToolkitBindingTest() {
        registerEngineClasses();
        const script::Module rootModule(state.lua());
        for (const auto bind : {bindUiRect,      bindWidget,          bindLabel,       bindPictureWidget,
                                bindSprite,      bindPicture,         bindInputField,  bindPanel,
                                bindDrawCall,    bindAtlas,           bindWidgetTools, bindEventCamera,
                                bindGridTable,   bindWidgetContainer, bindToggle,      bindProgressWidget,
                                bindSlider,      bindScrollBar,       bindGrid,        bindLocalisation,
                                bindWidgetTween, bindPositionTween,   bindWidthTween,  bindScrollView})
            bind(rootModule);
        bindPivot({rootModule, "Widget"});
        bindLabelOverflow({rootModule, "Label"});
        bindDrawType({rootModule, "PictureWidget"});
        const script::Module engineModule(rootModule, "engine");
        for (const auto bind : {bindSceneObject, bindTracked, bindComponent, bindTransform, bindTexture,
                                bindMaterial, bindShader, bindCamera, bindCameraClear, bindRenderTexture})
            bind(engineModule);

        Atlas& atlas = makeObject("icons", panel.object()).add<Atlas>();
        atlas.texture = redTexture;
        atlas.sprites = {{.name = "box", .width = 20, .height = 10, .border = {}}};
        run(R"(
            function add(class, name)
                local object = engine.SceneObject.make(name or class, engine.SceneObject.find "panel")
                object.layer = 5
                return object:add(class)
            end
        )");
    }

    void run(std::string_view text) { state.runCode(text, "test"); }

    script::State state{[](const std::string&) { return std::nullopt; }};
};

TEST_F(ToolkitBindingTest, scriptsCanBuildAWindowOfWidgets) {
    run(R"(
        label = add "Label"
        label.text, label.fontSize, label.overflow = "[ff0000]你好[-]", 20, Label.Overflow.resizeFreely
        assert(label.width >= 40 and label.printedSize.x == label.width, "the label's size should be updated at once")
        WidgetTools.writeLike(label)
        assert(WidgetTools.textSize("你好").x == label.width)

        sprite = add "Sprite"
        sprite.atlas = engine.SceneObject.find "icons":get "Atlas"
        sprite.spriteName = sprite.atlas:spriteNames()[0]
        assert(sprite.atlas:spriteSize("box").x == 20 and sprite.atlas:spriteSize("no box") == nil)
        sprite:takeOwnSize()
        assert(sprite.width == 20 and sprite.height == 10)
        sprite.drawType, sprite.alpha, sprite.depth = PictureWidget.DrawType.sliced, 7, 3
        assert(sprite.alpha == 1)
        sprite.pivot = Widget.Pivot.lowerLeft
        assert(sprite:corners()[2].y == 10 and sprite.area.width == 20)

        assert(sprite.drawCall == nil, "a sprite should have no draw call before it is drawn")
        sprite:drawAtOnce()
        assert(sprite.drawCall.queue >= 3000 and sprite.drawCall.material == sprite.material)
        sprite.panel.alpha = 0.5
        assert(sprite.finalAlpha == 0.5 and sprite.above == sprite.panel)
    )");
}

TEST_F(ToolkitBindingTest, scriptsCanCheckAndReadTheTextOfAnInputField) {
    run(R"(
        field = add "InputField"
        field.label = add "Label"
        field.characterLimit = 3
        field.validator = function(text, position, character)
            return character == string.byte "x" and 0 or character
        end
        changes = 0
        field:addChangeListener(function() changes = changes + 1 end)
        field.value = "axbcd"
        assert(field.value == "abc" and changes == 1)
        EventCamera.giveFocus(field.object)
        assert(field.isFocused and EventCamera.focusedObject() == field.object)
    )");
}

TEST_F(ToolkitBindingTest, scriptsCanUseTogglesScrollBarsAndWidgetTweens) {
    run(R"(
        local toggle = add "Toggle"
        toggle.mark = add "Sprite"
        toggle.check = function(isOn) return isOn end
        toggle.onChange = function() heard = toggle.isOn end
        toggle.isOn = true
        toggle.isOn = false
        assert(toggle.isOn and heard and toggle.mark.alpha == 1)

        local bar = add "ScrollBar"
        bar.back, bar.bar, bar.barSize, bar.steps = add "Sprite", add "Sprite", 0.5, 3
        bar.value = 0.6
        assert(bar.value == 0.5 and bar.bar.width == 50)
        local list = toggle.mark.panel.object:add "ScrollView"
        list.isSideways, list.onDragFinished = true, function() end
        list:showBeginning()
        assert(not list.wasDragged)
        add "Grid".cellSize = {x = 10, y = 20}

        Localisation.load = function(language) return "hello = " .. language end
        Localisation.onLocalise = function() greeting = Localisation.get "hello" end
        Localisation.language = "fr"
        assert(greeting == "fr" and Localisation.language == "fr")

        object = bar.object
        PositionTween.begin(object, 0.1, {x = 10, y = 0, z = 0}).onFinished = function() isThere = true end
        assert(not pcall(WidthTween.begin, object, 1, 5), "WidthTween should refuse an object without a widget")
    )");
    runFrame(0.2);
    run("assert(isThere and object.transform.localPosition.x == 10)");
}

TEST_F(ToolkitBindingTest, scriptsCanShowTheViewOfACameraInAPicture) {
    camera.object().tag("MainCamera");
    run(R"(
        local camera = engine.Camera.main()
        assert(engine.Camera.all():contains(camera) and camera.stack.count == 0)
        camera.clear, camera.background = engine.CameraClear.colour, {r = 0, g = 0, b = 0, a = 0}
        camera.target = engine.RenderTexture.make(64, 32)
        assert(camera.pixels.x == 64)
        assert(camera:rayThrough({x = 32, y = 16}).direction.z > 0)

        local picture = add "Picture"
        picture.texture = camera.target
        picture:takeOwnSize()
        assert(picture.width == 64)
        picture.ownMaterial = engine.Material.make "Unlit/Transparent Colored"
        picture.ownMaterial:setColour("_Color", {r = 1, g = 0.5, b = 0, a = 1})
        assert(picture.ownMaterial.colour.g == 0.5 and picture.ownMaterial:getVector("_Color").y == 0.5)
        picture.ownMaterial.shader = engine.Shader.named "no such shader"
        assert(picture.ownMaterial.shader.name == "Unlit/Transparent Colored")

        camera.target:destroy()
        assert(camera.target == nil and picture.texture == nil)
    )");
}

}  // namespace
}  // namespace engine
