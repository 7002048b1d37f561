#include "client/Gallery.h"

#include "engine/app/Clock.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Error.h"
#include "engine/device/Screen.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Quality.h"
#include "engine/render/RenderTexture.h"
#include "engine/scene/Layers.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/EventListener.h"
#include "engine/ui/GridTable.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/UiRoot.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace client {
namespace {

using namespace engine;

using DrawType = PictureWidget::DrawType;
using Direction = PictureWidget::FillDirection;
using Style = Label::FontStyle;
using Overflow = Label::Overflow;
using Effect = Label::Effect;

constexpr Colour textColour{0.91f, 0.93f, 0.97f, 1}, noteColour{0.55f, 0.62f, 0.76f, 1},
    titleColour{1, 0.71f, 0.28f, 1};

struct Size {
    int width, height;
};

/// Adds widgets to one scene object. `topLeft` is the upper left corner of a widget, `centre` its centre.
class Board {
public:
    Board(SceneObject& parentObject, Bundle& bundle) : parentObject(parentObject), bundle(bundle) {}

    SceneObject& addObject(const char* name, const Vector2& topLeft) {
        SceneObject& child = SceneObject::make(name, parentObject);
        child.layer(layer::ui);
        child.transform().localPosition(Vector3(topLeft, 0));
        return child;
    }
    Board boardFor(SceneObject& parent) { return {parent, bundle}; }

    Sprite& addSprite(const char* name, const Vector2& topLeft, Size size, int depth = 1,
                      DrawType type = DrawType::simple) {
        Sprite& newSprite = addObject(name, topLeft).add<Sprite>();
        newSprite.atlas(bundle.find<Template>("icons")->object().get<Atlas>());
        newSprite.spriteName(name);
        newSprite.drawType(type);
        return applyLayout(newSprite, size, depth);
    }
    Sprite& addBox(const char* name, const Vector2& topLeft, Size size, int depth = 1) {
        return addSprite(name, topLeft, size, depth, DrawType::sliced);
    }
    Picture& addPicture(const char* name, const Vector2& topLeft, Size size) {
        Picture& newPicture = addObject(name, topLeft).add<Picture>();
        newPicture.texture(bundle.find<Texture>(name));
        return applyLayout(newPicture, size, 2);
    }
    Label& addLabel(const std::string& text, const Vector2& topLeft, int fontSize = 16,
                    Colour colour = textColour) {
        Label& label = addObject("text", topLeft).add<Label>();
        label.text(text);
        label.fontSize(fontSize);
        label.colour(colour);
        label.overflow(Overflow::resizeFreely);
        label.pivot(Pivot::upperLeft);
        label.depth(5);
        return label;
    }
    Label& addNote(const std::string& text, const Vector2& topLeft) {
        return this->addLabel(text, topLeft, 12, noteColour);
    }

    /// Adds a frame with a title, and returns a board for its widgets. Their positions are relative to the
    /// frame's upper left corner.
    Board addCard(const char* title, const Vector2& topLeft, Size size) {
        Board cardBoard = boardFor(addBox("panel", topLeft, size, 0).object());
        cardBoard.addLabel(title, {18, -14}, 18, titleColour);
        return cardBoard;
    }

    /// A button that looks different while it is pressed.
    SceneObject& addButton(const std::string& title, const Vector2& centre,
                           const std::function<void()>& onClick) {
        Sprite& background = addBox("button", centre, {112, 40}, 4);
        background.pivot(Pivot::centre);
        Label& label = boardFor(background.object()).addLabel(title, {}, 16);
        label.pivot(Pivot::centre);
        background.object().add<BoxCollider>();
        background.resizesCollider(true);
        EventListener::of(background.object()).press = [onClick](SceneObject& object, bool isDown) {
            object.get<Sprite>()->spriteName(isDown ? "button_down" : "button");
            object.transform().localScale(Vector3(isDown ? 0.96f : 1));
            if (!isDown) onClick();
        };
        return background.object();
    }

    InputField& addInputField(const char* hint, const Vector2& topLeft) {
        Sprite& frame = addBox("field", topLeft, {186, 34}, 2);
        frame.object().add<BoxCollider>();
        frame.resizesCollider(true);
        Label& label = boardFor(frame.object()).addLabel("", {10, -17});
        label.overflow(Overflow::clamp);
        label.lineLimit(1);
        label.pivot(Pivot::left);
        label.size(166, 24);
        InputField& field = frame.object().add<InputField>();
        field.label = label;
        field.valueColour = textColour;
        field.defaultText(hint);
        field.defaultColour = {0.45f, 0.5f, 0.62f, 1};
        return field;
    }

private:
    template <class T>
    static T& applyLayout(T& widget, Size size, int depth) {
        widget.pivot(Pivot::upperLeft);
        widget.size(size.width, size.height);
        widget.depth(depth);
        return widget;
    }

    SceneObject& parentObject;
    Bundle& bundle;
};

/// Calls a function in each frame.
class GalleryAnimation final : public Component {
public:
    std::function<void(float)> animate;

protected:
    void onUpdate() override { animate(Clock::getInstance().gameTime()); }
};

void showLabels(Board board) {
    board.addLabel("Normal 普通", {18, -48});
    board.addLabel("Bold 粗体", {128, -48}).fontStyle(Style::bold);
    board.addLabel("Italic 斜体", {222, -48}).fontStyle(Style::italic);
    board.addLabel("Both 粗斜", {316, -48}).fontStyle(Style::boldItalic);

    const auto addEffectExample = [&](const char* text, float x, Effect effect, const Colour& colour,
                                      const Vector2& distance) {
        Label& label = board.addLabel(text, {x, -78}, 20);
        label.effect(effect);
        label.effectColour(colour);
        label.effectDistance(distance);
    };
    addEffectExample("Shadow 阴影", 18, Effect::shadow, {0, 0, 0, 0.8f}, {1, 2});
    addEffectExample("Outline 描边", 150, Effect::outline, {0.1f, 0.16f, 0.36f, 1}, {1, 1});
    addEffectExample("Outline 描边", 282, Effect::outline8, {0.6f, 0.1f, 0.05f, 1}, {2, 2});

    Label& gradient = board.addLabel("Gradient 渐变", {18, -108}, 28, {});
    gradient.hasGradient(true);
    gradient.gradientTop({1, 1, 0.75f, 1});
    gradient.gradientBottom({1, 0.5f, 0.1f, 1});
    gradient.effect(Effect::outline8);
    gradient.effectColour({0.25f, 0.08f, 0, 1});
    board.addLabel("Wide 字距", {214, -113}, 20).spacing({4, 0});
    board.addLabel("small 小号", {348, -119}, 12);

    board.addLabel(
        "[b]Marks[/b] [ff6b6b]red [7bed9f]green[-] red[-] [70a1ff][url=shop]a link[/url][-] [plain] 标记",
        {18, -148});

    const auto addLabelInBox = [&](float x, float y, Size size, const char* text, int fontSize) -> Label& {
        board.addBox("field", {x, y}, size, 2);
        Label& label = board.addLabel(text, {x + 8, y - 6}, fontSize);
        label.overflow(Overflow::clamp);
        label.size(size.width - 16, size.height - 12);
        return label;
    };
    addLabelInBox(18, -178, {120, 56}, "A text that shrinks until all of it fits 缩小", 16)
        .overflow(Overflow::shrink);
    addLabelInBox(152, -178, {120, 56}, "Lines for which there is no room are left out 截断", 16);
    addLabelInBox(286, -178, {120, 56}, "Grows with its lines 高度", 16).overflow(Overflow::resizeHeight);
    board.addNote("shrunk 缩小", {20, -238});
    board.addNote("clamped 截断", {154, -238});
    board.addNote("as high as its text", {288, -238});

    struct AlignmentExample {
        const char* name;
        TextAlignment alignment;
    };
    float x = 18;
    for (const auto& [name, alignment] : {AlignmentExample{"left 左", TextAlignment::left},
                                          {"centre 中", TextAlignment::centre},
                                          {"right 右", TextAlignment::right},
                                          {"justified", TextAlignment::justified}}) {
        Label& label =
            addLabelInBox(x, -270, {91, 88}, "Some lines of text, aligned in a narrow column 对齐", 12);
        label.alignment(alignment);
        label.spacing({0, 3});
        board.addNote(name, {x + 2, -362});
        x += 99;
    }
}

void showSprites(Board board) {
    board.addSprite("button", {18, -44}, {88, 56});
    board.addSprite("button", {114, -44}, {88, 56}, 1, DrawType::sliced);
    board.addSprite("tile", {210, -44}, {88, 56}, 1, DrawType::tiled);
    board.addSprite("bar", {306, -44}, {88, 56}, 1, DrawType::sliced).colour({0.5f, 1, 0.6f, 1});
    board.addNote("simple", {20, -104});
    board.addNote("sliced 九宫", {116, -104});
    board.addNote("tiled 平铺", {212, -104});
    board.addNote("coloured", {308, -104});

    struct FillExample {
        const char* name;
        Direction direction;
        bool isInverted;
    };
    float x = 18;
    for (const auto& [name, direction, isInverted] : {FillExample{"across", Direction::horizontal, false},
                                                      {"upward", Direction::vertical, false},
                                                      {"90°", Direction::round90, false},
                                                      {"180°", Direction::round180, false},
                                                      {"360°", Direction::round360, false},
                                                      {"inverted", Direction::round360, true}}) {
        board.addSprite("gem", {x, -130}, {56, 56}).colour({0.25f, 0.28f, 0.36f, 1});
        Sprite& gem = board.addSprite("gem", {x, -130}, {56, 56}, 2, DrawType::filled);
        gem.fillDirection(direction);
        gem.isFillInverted(isInverted);
        gem.fillAmount(0.65f);
        board.addNote(name, {x + 2, -190});
        x += 63;
    }

    board.addSprite("gem", {18, -220}, {64, 64});
    board.addSprite("gem", {124, -252}, {64, 64}).pivot(Pivot::centre);
    board.addSprite("gem", {236, -220}, {64, 64}).transform().localScale({-1, 1, 1});
    board.addSprite("gem", {252, -220}, {64, 64}).alpha(0.4f);
    board.addSprite("glow", {332, -220}, {64, 64}).colour({1, 0.8f, 0.3f, 1});
    board.addNote("plain", {30, -290});
    board.addNote("centred", {102, -290});
    board.addNote("mirrored", {180, -290});
    board.addNote("opacity", {262, -290});
    board.addNote("soft 柔和", {342, -290});

    board.addSprite("close", {24, -322}, {32, 32});
    board.addSprite("close", {72, -322}, {31, 31});
    board.addNote("32 and 31 units", {20, -362});
    x = 152;
    for (const Colour& colour : {Colour{1, 0.4f, 0.4f, 1},
                                 {1, 0.8f, 0.35f, 1},
                                 {0.5f, 1, 0.6f, 1},
                                 {0.45f, 0.7f, 1, 1},
                                 {0.8f, 0.55f, 1, 1}}) {
        board.addSprite("dot", {x, -322}, {32, 32}).colour(colour);
        board.addSprite("check", {x, -322}, {32, 32}, 2);
        x += 49;
    }
    board.addNote("one white dot, five colours 颜色", {154, -362});
}

/// Makes a turning 3D crystal far away from the gallery, and a camera that draws it into a texture.
Camera& makeModelCamera(Bundle& bundle) {
    SceneObject& modelRoot = SceneObject::make("model");
    modelRoot.transform().position({-1000, 0, 0});
    SceneObject& crystal = SceneObject::make("crystal", modelRoot);
    crystal.layer(layer::uiModel);
    crystal.transform().localPosition({0, 0, 6});
    crystal.add<MeshHolder>().sharedMesh(bundle.find<Mesh>("crystal"));
    crystal.add<MeshRenderer>().material(bundle.find<Material>("crystal"));
    crystal.add<GalleryAnimation>().animate = [&crystal](float time) {
        crystal.transform().localEuler({15, time * 40, 0});
    };

    Camera& camera = SceneObject::make("camera", modelRoot).add<Camera>();
    camera.fieldOfView = 30;
    camera.layers = layer::mask(layer::uiModel);
    camera.clear = Camera::Clear::colour;
    camera.background = {0, 0, 0, 0};
    camera.target = RenderTexture::make(192, 192);
    return camera;
}

void showPictures(Board board, Bundle& bundle) {
    board.addPicture("landscape", {18, -44}, {176, 99});
    board.addPicture("landscape", {204, -44}, {99, 99}).uv({0.5f, 0.3f, 0.39f, 0.7f});
    board.addPicture("landscape", {313, -44}, {81, 99}).drawType(DrawType::tiled);
    board.addNote("whole 全图", {20, -148});
    board.addNote("a part", {206, -148});
    board.addNote("tiled", {315, -148});

    float x = 18;
    for (const char* materialName : {"hue", "grey", "bright", "round", "rounded"}) {
        Picture& picture = board.addPicture("sun", {x, -176}, {70, 70});
        picture.ownMaterial(bundle.find<Material>(materialName));
        board.addNote(materialName, {x + 2, -250});
        x += 77;
    }

    board.addBox("field", {18, -272}, {108, 100}, 1);
    board.addPicture("seen by a camera", {24, -274}, {96, 96}).texture(makeModelCamera(bundle).target);
    board.addNote("seen by a camera 模型", {20, -374});

    // The star is drawn directly after the sprite "dot", so it lies above the dot and below the gem.
    Widget& dotBelowStar = board.addSprite("dot", {176, -278}, {92, 92}, 6);
    dotBelowStar.colour({0.25f, 0.35f, 0.6f, 1});
    SceneObject& star = board.addObject("star", {222, -324});
    star.transform().localScale({50, 50, 1});
    MeshHolder& holder = star.add<MeshHolder>();
    holder.sharedMesh(bundle.find<Mesh>("star"));
    antialiasEdges(holder.mesh().editShape(), 1.0f / 50);
    MeshRenderer& meshRenderer = star.add<MeshRenderer>();
    meshRenderer.material(bundle.find<Material>("star"));
    star.add<GalleryAnimation>().animate = [&](float) {
        if (const Handle<DrawCall> call = dotBelowStar.drawCall())
            meshRenderer.material()->queue(call->queue + 1);
    };
    Panel& frontPanel = board.addObject("front", {0, 0}).add<Panel>();
    frontPanel.depth(1);
    board.boardFor(frontPanel.object()).addSprite("gem", {236, -330}, {48, 48});
    board.addNote("a mesh between", {296, -306});
    board.addNote("two sprites 网格", {296, -324});
}

void showControls(Board board, SceneObject& window) {
    Label& pressCountLabel = board.addLabel("Pressed 0 times 次", {142, -106});
    board.addButton("Press 按下", {74, -66}, [&pressCountLabel, presses = std::make_shared<int>()] {
        pressCountLabel.text(fmt::format("Pressed {} times 次", ++*presses));
    });
    board.addButton("Window 窗口", {194, -66}, [&window] { window.shown(true); });
    Sprite& disabledButton = board.addBox("button_off", {258, -46}, {112, 40}, 4);
    board.boardFor(disabledButton.object())
        .addLabel("Off 禁用", {56, -20}, 16, {0.6f, 0.64f, 0.72f, 1})
        .pivot(Pivot::centre);

    board.addInputField("Your name 名字", {18, -140});
    InputField& password = board.addInputField("Password 密码", {216, -140});
    password.inputType = InputField::InputType::password;
    InputField& numberInput = board.addInputField("A number 数字", {18, -190});
    numberInput.check = InputField::Check::integer;
    InputField& shortInput = board.addInputField("Six letters 六个字", {216, -190});
    shortInput.characterLimit = 6;
    InputField& filledInput = board.addInputField("", {18, -240});
    filledInput.value("A value that is longer than its field 内容");
    InputField& secret = board.addInputField("", {216, -240});
    secret.inputType = InputField::InputType::password;
    secret.value("secret");
}

void showPanels(Board board) {
    const auto addClippedPanel = [&](const Vector2& centre, const Vector2& size, float softness,
                                     int depth) -> SceneObject& {
        Panel& panel = board.addObject("clip", centre).add<Panel>();
        panel.depth(depth);
        panel.clipping = Panel::Clipping::soft;
        panel.clipRegion = {0, 0, size.x, size.y};
        panel.clipSoftness = {softness, softness};
        return panel.object();
    };
    board.addBox("field", {16, -44}, {180, 200});
    Board list = board.boardFor(addClippedPanel({106, -144}, {164, 184}, 14, 10));
    SceneObject& rows = list.addObject("rows", {});
    for (int i = 0; i < 12; ++i) {
        Sprite& row =
            list.boardFor(rows).addBox(i % 2 ? "button" : "button_off", {-75, 90 - i * 40.0f}, {150, 34});
        board.boardFor(row.object())
            .addLabel(fmt::format("Row {} 行", i + 1), {75, -17})
            .pivot(Pivot::centre);
    }
    rows.add<GalleryAnimation>().animate = [&rows](float time) {
        rows.transform().localPosition({0, 150 - 150 * std::cos(time * 0.5f), 0});
    };
    board.addNote("soft edges 裁剪", {18, -252});

    board.addBox("field", {210, -44}, {186, 200});
    Board outerBoard = board.boardFor(addClippedPanel({303, -144}, {170, 184}, 6, 10));
    outerBoard.addSprite("tile", {-85, 92}, {170, 184}, 0, DrawType::tiled).colour({0.6f, 0.6f, 0.7f, 1});
    SceneObject& nested = addClippedPanel({40, -40}, {110, 110}, 6, 12);
    nested.parent(outerBoard.addObject("nested", {}), Keep::worldTransform);
    nested.transform().localPosition({40, -40, 0});
    Board innerBoard = board.boardFor(nested);
    innerBoard.addSprite("tile", {-55, 55}, {110, 110}, 0, DrawType::tiled).colour({2, 1.8f, 1.6f, 1});
    innerBoard.addSprite("gem", {-20, 74}, {96, 96});
    board.addNote("a panel in a panel 嵌套", {212, -252});
}

void showTables(Board board) {
    SceneObject& grid = board.addObject("grid", {18, -46});
    GridTable& table = grid.add<GridTable>();
    table.columns = 7;
    table.padding = {4, 4};
    constexpr const char* spriteNames[]{"gem", "tile", "button"};
    for (int i = 0; i < 14; ++i)
        board.boardFor(grid).addSprite(spriteNames[i % 3], {}, {32 + i % 4 * 5, 32 + i % 4 * 5});
    board.addNote("a grid table 表格", {20, -176});

    board.addBox("bar_back", {18, -206}, {376, 22});
    Sprite& bar = board.addBox("bar", {22, -210}, {24, 14}, 2);
    Label& percentLabel = board.addLabel("", {206, -217}, 14);
    percentLabel.pivot(Pivot::centre);
    percentLabel.effect(Effect::outline);
    percentLabel.effectColour({0.1f, 0.1f, 0.2f, 1});
    bar.object().add<GalleryAnimation>().animate = [&](float time) {
        const float filledFraction = std::abs(std::fmod(time * 0.1f + 0.6f, 2.0f) - 1);
        bar.width(static_cast<int>(24 + 344 * filledFraction));
        percentLabel.text(fmt::format("{:.0f} %", filledFraction * 100));
    };
    board.addNote("a new size and text in each frame 进度", {20, -240});
}

SceneObject& addWindow(Board board) {
    SceneObject& window = board.addObject("window", {});
    window.add<Panel>().depth(100);
    Board content = board.boardFor(window);
    Sprite& shade = content.addSprite("tile", {-2000, 2000}, {4000, 4000}, 0);
    shade.colour({0, 0, 0, 0.6f});
    shade.object().add<BoxCollider>();
    shade.resizesCollider(true);
    content.addBox("panel", {-210, 110}, {420, 220});
    content.addLabel("A window 窗口", {0, 78}, 22, titleColour).pivot(Pivot::centre);
    Label& text = content.addLabel(
        "It covers everything, also for the mouse, and goes\nwhen its own button is "
        "pressed.\n窗口由自己的按钮关闭。",
        {0, 16});
    text.pivot(Pivot::centre);
    text.spacing({0, 4});
    content.addButton("Close 关闭", {0, -68}, [&window] { window.shown(false); });
    window.shown(false);
    return window;
}

}  // namespace

void fillWidgetGallery(const std::string& bundlePath) {
    const Handle<Bundle> bundle = Bundle::openFile(bundlePath);
    if (!bundle) throw Error("--toolkit {}: this file isn't a bundle with pictures", bundlePath);
    Quality::getInstance().samplesPerPixel = 4;  // smooth edges for the 3D model

    SceneObject& root = SceneObject::make("gallery");
    root.layer(layer::ui);
    const Screen& screen = Screen::getInstance();
    root.add<UiRoot>().manualHeight(std::max(720, 1280 * screen.height() / screen.width()));
    Board rootBoard(root, *bundle);
    Camera& camera = rootBoard.addObject("camera", {}).add<Camera>();
    camera.isOrthographic = true;
    camera.orthographicSize = 1;
    camera.nearPlane = -30;
    camera.layers = layer::mask(layer::ui);
    camera.clear = Camera::Clear::colour;
    camera.background = {0.08f, 0.1f, 0.15f, 1};
    camera.object().add<EventCamera>();

    SceneObject& content = rootBoard.addObject("content", {});
    content.add<Panel>();
    SceneObject& window = addWindow(rootBoard);
    Board cards = rootBoard.boardFor(content);
    showLabels(cards.addCard("Labels 文字", {-632, 352}, {424, 398}));
    showSprites(cards.addCard("Sprites 图集", {-200, 352}, {412, 398}));
    showPictures(cards.addCard("Pictures 图片", {220, 352}, {412, 398}), *bundle);
    showControls(cards.addCard("Buttons and inputs 按钮", {-632, -54}, {424, 298}), window);
    showPanels(cards.addCard("Panels 面板", {-200, -54}, {412, 298}));
    showTables(cards.addCard("Tables and bars 表格", {220, -54}, {412, 298}));
}

}  // namespace client
