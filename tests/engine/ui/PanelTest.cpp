#include "engine/EngineClasses.h"
#include "engine/render/Material.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/GridTable.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/WidgetBounds.h"
#include "tests/engine/ui/UiTest.h"

#include <algorithm>

namespace engine {
namespace {

using testing::ElementsAre;

class PanelTest : public UiTest {
protected:
    SceneObject& content = panel.object();

    /// The lower left corners of all rectangles in a draw call.
    static std::vector<Vector2> lowerLeftCornersIn(const DrawCall& call) {
        std::vector<Vector2> places;
        for (std::size_t i = 0; i < call.mesh.shape().vertices.size(); i += 4)
            places.emplace_back(call.mesh.shape().vertices[i].position);
        return places;
    }
    static int renderQueueOf(const Widget& widget) {
        return widget.drawCall() ? widget.drawCall()->queue : 0;
    }
};

TEST_F(PanelTest, neighbouringWidgetsWithTheSameTextureShareADrawCall) {
    Widget& background = makePicture(content, red, -1);
    Widget& first = makePicture(content, red, 0, {10, 0});
    Widget& second = makePicture(content, blue, 0, {20, 0});
    Widget& third = makePicture(content, red, 0, {30, 0});
    Widget& front = makePicture(content, blue, 1, {40, 0});
    EXPECT_FALSE(first.drawCall()) << "before the first drawing";
    runFrame();

    // At depth 0, the red pictures are drawn before the blue one. So all red pictures share one draw call,
    // and both blue pictures share the next one.
    EXPECT_EQ(first.drawCall(), background.drawCall());
    EXPECT_EQ(first.drawCall(), third.drawCall());
    EXPECT_EQ(second.drawCall(), front.drawCall());
    EXPECT_EQ(renderQueueOf(first), 3000);
    EXPECT_EQ(renderQueueOf(front), 3001);
    EXPECT_THAT(lowerLeftCornersIn(*first.drawCall()),
                ElementsAre(Vector2(-50, -50), Vector2(-40, -50), Vector2(-20, -50)));
    EXPECT_EQ(first.drawCall()->place(), &content);

    front.depth(-2);
    runFrame();
    EXPECT_EQ(renderQueueOf(front), 3000);
    EXPECT_EQ(renderQueueOf(background), 3001);
    EXPECT_EQ(renderQueueOf(second), 3002);

    second.enabled(false);
    EXPECT_FALSE(second.drawCall()) << "while it is hidden";
}

TEST_F(PanelTest, aMovingWidgetRebuildsOnlyItsOwnDrawCall) {
    Picture& still = makePicture(content, red);
    Picture& moving = makePicture(content, blue);
    for (int i = 0; i < 10; ++i) makePicture(content, red, 0, {static_cast<float>(i), 0});
    runFrame();
    // To see whether vertices are written again, the test damages one. If they aren't, it stays damaged.
    const auto corruptVertex = [](Widget& widget) { widget.drawCall()->mesh.change().vertices[0].uv.x = 7; };
    const auto isStillCorrupted = [](Widget& widget) {
        return widget.drawCall()->mesh.shape().vertices[0].uv.x == 7;
    };
    corruptVertex(still);
    corruptVertex(moving);
    for (int i = 0; i < 3; ++i) runFrame();
    root.transform().localPosition({1000, 5, 0});
    panel.transform().localPosition({40, 0, 0});
    runFrame();
    EXPECT_TRUE(isStillCorrupted(still) && isStillCorrupted(moving)) << "also while the whole panel moves";

    moving.transform().localPosition({3, 0, 0});
    runFrame();
    EXPECT_TRUE(isStillCorrupted(still));
    EXPECT_FALSE(isStillCorrupted(moving));
    EXPECT_THAT(lowerLeftCornersIn(*moving.drawCall()), ElementsAre(Vector2(-47, -50)));

    corruptVertex(moving);
    moving.transform().localPosition({3.25f, 7, 0});
    runFrame();
    EXPECT_TRUE(isStillCorrupted(moving)) << "on its way it keeps its shape";
    EXPECT_THAT(lowerLeftCornersIn(*moving.drawCall()), ElementsAre(Vector2(-46.75f, -43)));
    runFrame();
    EXPECT_FALSE(isStillCorrupted(moving)) << "at rest it fits the pixels";
    EXPECT_THAT(lowerLeftCornersIn(*moving.drawCall()), ElementsAre(Vector2(-47, -43)));
}

TEST_F(PanelTest, emptyWidgetsShareTheDrawCallOfTheirNeighbours) {
    Widget& empty = makePicture(content, nullptr, 2);
    Widget& none = makePicture(content, red, 5);
    none.size(0, 0);
    runFrame();
    EXPECT_EQ(renderQueueOf(empty), 3000);
    EXPECT_EQ(empty.drawCall(), none.drawCall()) << "effects are ordered by them";
    EXPECT_TRUE(none.drawCall()->mesh.shape().vertices.empty());
}

TEST_F(PanelTest, panelsAreDrawnAtTheirStartingQueueOrAfterLowerPanels) {
    makePicture(content, red);
    makePicture(content, blue);
    Panel& window = makePanel(root, 500);
    window.queueMode = Panel::QueueMode::startAt;
    window.startingQueue = 500;
    Widget& windowPicture = makePicture(window.object(), red);
    Panel& topPanel = makePanel(root, 600);
    Widget& last = makePicture(topPanel.object(), red);
    runFrame();
    EXPECT_EQ(renderQueueOf(windowPicture), 500);
    EXPECT_EQ(renderQueueOf(last), 3002) << "behind all of lower depth";

    window.startingQueue = 8500;
    window.sortingOrder = 3;
    runFrame();
    EXPECT_EQ(renderQueueOf(windowPicture), 8500);
    EXPECT_EQ(windowPicture.drawCall()->sortingOrder, 3);
    EXPECT_EQ(windowPicture.drawCall()->panelDepth, 500);
    EXPECT_EQ(renderQueueOf(last), 8501);
}

TEST_F(PanelTest, panelsOfEqualDepthAreDrawnInTreeOrder) {
    Panel* const panels[]{&makePanel(root, 0), &makePanel(root, 0), &makePanel(panel.object(), 0)};
    std::vector<int> queues;
    for (Panel* each : panels) {
        Widget& picture = makePicture(each->object(), red);
        makeLabel(each->object(), "x", 1);
        runFrame();
        queues.push_back(renderQueueOf(picture));
    }
    EXPECT_THAT(queues, ElementsAre(3000, 3002, 3004));

    // A panel that is added later, but above the others in the tree, is still drawn before them.
    Widget& ground = makePicture(root, red);
    root.add<Panel>();
    runFrame();
    EXPECT_EQ(renderQueueOf(ground), 3000);
    EXPECT_EQ(panels[0]->queue(), 3001);

    // A panel that is moved into a later panel is drawn after that panel, together with its own inner panels.
    Panel& list = makePanel(root, 0);
    Panel& row = makePanel(list.object(), 0);
    Panel& window = makePanel(root, 0);
    for (Panel* each : {&list, &row, &window}) makePicture(each->object(), red);
    list.object().parent(window.object());
    UiRect::tellParentChanged(list.object());
    runFrame();
    EXPECT_LT(window.queue(), list.queue());
    EXPECT_LT(list.queue(), row.queue());
}

TEST_F(PanelTest, panelsWithManyDrawCallsMoveHigherPanelsToLaterQueues) {
    const auto makeWindow = [&](SceneObject& parent, int depth, int calls) -> Panel& {
        Panel& window = makePanel(parent, depth);
        window.queueMode = Panel::QueueMode::startAt;
        window.startingQueue = depth;
        for (int i = 0; i < calls; ++i) makePicture(window.object(), i % 2 ? red : blue, i);
        return window;
    };
    Panel& window = makeWindow(root, 500, 12);
    Panel& list = makeWindow(window.object(), 510, 2);
    Panel& otherList = makeWindow(window.object(), 510, 90);
    Panel& next = makeWindow(root, 600, 1);
    Panel& childOfNextWindow = makeWindow(next.object(), 610, 1);
    Panel& far = makeWindow(root, 700, 1);
    runFrame();
    EXPECT_EQ(window.queue(), 500);
    EXPECT_EQ(list.queue(), 512);
    EXPECT_EQ(otherList.queue(), 514);
    EXPECT_EQ(next.queue(), 604);
    EXPECT_EQ(childOfNextWindow.queue(), 610) << "there is room again";
    EXPECT_EQ(far.queue(), 700);

    // This panel has a low depth, but a high starting queue.
    Panel& above = makeWindow(root, 0, 1);
    above.startingQueue = 511;
    runFrame();
    EXPECT_EQ(above.queue(), 604);
    EXPECT_EQ(next.queue(), 605);
    above.destroy();

    next.queueMode = Panel::QueueMode::automatic;  // like the panels of message boxes
    for (int i = 0; i < 9; ++i) makePicture(next.object(), i % 2 ? red : blue, i + 1);
    runFrame();
    EXPECT_EQ(next.queue(), 604);
    EXPECT_EQ(childOfNextWindow.queue(), 613);
}

TEST_F(PanelTest, nestedPanelsCombineTheOpacityAndClippingOfTheirParents) {
    Widget& outer = makePicture(content, red);
    Widget& inner = makePicture(outer.object(), red);
    Panel& nested = makePanel(outer.object(), 1);
    Widget& innermostWidget = makePicture(nested.object(), red);
    runFrame();
    panel.alpha(0.5f);
    outer.alpha(0.5f);
    nested.alpha(0.5f);
    for (Panel* each : {&panel, &nested}) each->clipping = Panel::Clipping::soft;
    panel.clipRegion = {10, 0, 100, 60};
    panel.clipOffset = {0, 5};
    runFrame();

    EXPECT_EQ(inner.drawCall()->alpha, 0.5f);
    EXPECT_EQ(inner.drawCall()->mesh.shape().vertices.back().colour.a, 128) << "the outer widget's";
    EXPECT_EQ(innermostWidget.drawCall()->alpha, 0.125f);
    EXPECT_EQ(innermostWidget.drawCall()->mesh.shape().vertices[0].colour.a, 255);
    EXPECT_FLOAT_EQ(innermostWidget.finalAlpha(), 0.125f);
    ASSERT_EQ(innermostWidget.drawCall()->clips.size(), 2);
    EXPECT_EQ(innermostWidget.drawCall()->clips[1].space, &panel.transform());
    EXPECT_EQ(innermostWidget.drawCall()->clips[1].region, (Rect{-40, -25, 100, 60}));
    EXPECT_EQ(panel.finalClipRegion(), Vector4(10, 5, 100, 60));
}

TEST_F(PanelTest, opacityIncludesParentWidgetsThatAreAddedLater) {
    SceneObject& group = make("group", make("outer", content));
    Widget& widget = makePicture(group, red);
    Panel& inner = makePanel(group, 1);
    Widget& innermostWidget = makePicture(inner.object(), red);
    const auto shown = [&](Widget& widget) {
        runFrame();
        const DrawCall& call = *widget.drawCall();
        return static_cast<float>(call.mesh.shape().vertices[0].colour.a) / 255 * call.alpha;
    };
    EXPECT_EQ(shown(widget) * shown(innermostWidget), 1);

    Picture& between = group.add<Picture>();
    between.alpha(0.5f);
    EXPECT_NEAR(shown(widget), 0.5f, 0.01f);
    EXPECT_NEAR(shown(innermostWidget), 0.5f, 0.01f);
    Panel& window = group.add<Panel>();
    window.alpha(0.5f);
    EXPECT_NEAR(shown(widget), 0.25f, 0.01f);
    EXPECT_NEAR(shown(innermostWidget), 0.25f, 0.01f);
    EXPECT_FLOAT_EQ(between.finalAlpha(), 0.25f) << "the panel beside it counts, too";
    group.parent()->add<Picture>().alpha(0.5f);
    EXPECT_NEAR(shown(widget), 0.125f, 0.01f);
    EXPECT_NEAR(shown(innermostWidget), 0.125f, 0.01f);
    between.destroy();
    EXPECT_NEAR(shown(widget), 0.25f, 0.01f);
}

TEST_F(PanelTest, movedWidgetsJoinThePanelOfTheirNewParent) {
    Panel& other = makePanel(root, 1);
    SceneObject& group = make("group", content);
    Widget& shown = makePicture(group, red);
    Widget& hidden = makePicture(group, red);
    hidden.object().shown(false);
    runFrame();
    group.parent(other.object(), Keep::localTransform);
    UiRect::tellParentChanged(group);
    EXPECT_EQ(shown.panel(), &other);
    EXPECT_EQ(shown.above(), &other);
    EXPECT_TRUE(shown.above()->isPanel());
    hidden.object().shown(true);
    EXPECT_EQ(hidden.panel(), &other);

    group.parent(content);
    runFrame();
    EXPECT_EQ(shown.panel(), &panel) << "who left without a word is found";
}

TEST_F(PanelTest, widgetsDestroyedDuringAnUpdateAreNoLongerDrawn) {
    class List : public Component {
    public:
        std::function<void()> refresh;
        void onUpdate() override { refresh(); }
    };
    SceneObject* row = nullptr;
    float next = 0;
    make("list", content).add<List>().refresh = [&] {
        if (row) row->destroy();
        row = &makePicture(content, red, 0, {next++, 0}).object();
    };
    for (int i = 0; i < 3; ++i) runFrame();
    EXPECT_THAT(lowerLeftCornersIn(*row->get<Picture>()->drawCall()),
                ElementsAre(Vector2(next - 1 - 50, -50)));
}

TEST_F(PanelTest, widgetsOfADestroyedPanelJoinTheOuterPanel) {
    for (const bool isPanelDisabled : {false, true}) {
        Panel& window = makePanel(content, 1);
        Widget& picture = makePicture(window.object(), red);
        runFrame();
        window.enabled(!isPanelDisabled);
        runFrame();
        EXPECT_EQ(picture.panel() == nullptr, isPanelDisabled);
        window.destroy();
        EXPECT_EQ(picture.panel(), &panel);
    }
}

TEST_F(PanelTest, visiblePanelsAndTexturesCanBeDestroyed) {
    Panel& window = makePanel(content, 1);
    Picture& picture = makePicture(window.object(), blue);
    Atlas& atlas = make("atlas", content).add<Atlas>();
    atlas.texture = red;
    atlas.sprites = {{.name = "a", .x = 0, .y = 0, .width = 8, .height = 8, .border = {}}};
    Sprite& sprite = make("sprite", window.object()).add<Sprite>();
    sprite.atlas(atlas);
    sprite.spriteName("a");
    runFrame();
    EXPECT_NE(sprite.drawCall(), picture.drawCall());

    blue.destroy();
    atlas.object().destroy();
    runFrame();
    runFrame();
    window.destroy();
    runFrame();
    EXPECT_EQ(picture.panel(), &panel) << "the next one draws what is left";
    runFrame();
    panel.enabled(false);
    EXPECT_FALSE(picture.drawCall());
    runFrame();
    panel.enabled(true);
    runFrame();
    EXPECT_TRUE(picture.drawCall());
    panel.object().destroy();
    runFrame();
    EXPECT_THAT(logged, ElementsAre());
}

TEST_F(PanelTest, spritesCanBeDrawnSlicedTiledOrFilled) {
    Atlas& atlas = make("atlas", content).add<Atlas>();
    atlas.texture = Texture::make(100, 100);
    atlas.sprites = {
        {.name = "frame", .x = 10, .y = 20, .width = 30, .height = 30, .border = {10, 10, 10, 10}}};
    Sprite& sprite = make("sprite", content).add<Sprite>();
    sprite.atlas(atlas);
    sprite.spriteName("frame");
    sprite.pivot(Pivot::lowerLeft);
    sprite.size(100, 60);
    const auto vertices = [&] {
        runFrame();
        return sprite.drawCall()->mesh.shape().vertices;
    };
    auto drawn = vertices();
    ASSERT_EQ(drawn.size(), 4);
    EXPECT_EQ(drawn[0].uv, Vector2(0.1f, 0.2f));
    EXPECT_EQ(Vector2(drawn[2].position), Vector2(100, 60));

    sprite.drawType(PictureWidget::DrawType::sliced);
    drawn = vertices();
    ASSERT_EQ(drawn.size(), 9 * 4);
    EXPECT_EQ(Vector2(drawn[4 * 4].position), Vector2(10, 10)) << "the middle begins behind the border";
    EXPECT_EQ(Vector2(drawn[4 * 4 + 2].position), Vector2(90, 50));
    EXPECT_EQ(drawn[4 * 4].uv, Vector2(0.2f, 0.3f));
    sprite.size(10, 60);
    EXPECT_EQ(vertices().size(), 6 * 4) << "no room between the borders, which shrink";

    sprite.size(100, 60);
    sprite.drawType(PictureWidget::DrawType::tiled);
    drawn = vertices();
    ASSERT_EQ(drawn.size(), 4 * 2 * 4);
    EXPECT_EQ(Vector2(drawn[3 * 4 + 2].position), Vector2(100, 30)) << "the last one is cut";
    EXPECT_NEAR(drawn[3 * 4 + 2].uv.x, 0.2f, 1e-6f);

    sprite.drawType(PictureWidget::DrawType::filled);
    sprite.fillAmount(0.25f);
    EXPECT_EQ(Vector2(vertices()[2].position), Vector2(25, 60));
    sprite.isFillInverted(true);
    EXPECT_EQ(Vector2(vertices()[0].position), Vector2(75, 0));
    sprite.isFillInverted(false);
    sprite.fillDirection(PictureWidget::FillDirection::round360);
    drawn = vertices();
    // The transparent vertices only soften the edge, so the test ignores them.
    std::erase_if(drawn, [](const Mesh::Vertex& vertex) { return vertex.colour.a == 0; });
    const auto [low, high] = std::ranges::minmax(
        drawn, {}, [](const Mesh::Vertex& vertex) { return vertex.position.x + vertex.position.y; });
    EXPECT_EQ(Vector2(low.position), Vector2(50, 30)) << "the upper right quarter";
    EXPECT_EQ(Vector2(high.position), Vector2(100, 60));
    sprite.fillAmount(0);
    EXPECT_TRUE(vertices().empty());

    sprite.takeOwnSize();
    EXPECT_EQ(sprite.width(), 30);
    EXPECT_EQ(sprite.height(), 30);
}

TEST_F(PanelTest, gridTablesArrangeTheirEntriesInCells) {
    GridTable& table = make("table", content).add<GridTable>();
    table.columns = 2;
    table.padding = {5, 1};
    table.sorting = GridTable::Sorting::byName;
    const auto add = [&](const char* name, int width, int height) -> SceneObject& {
        SceneObject& entry = make(name, table.object());
        makePicture(entry, red).size(width, height);
        return entry;
    };
    SceneObject& third = add("c", 10, 10);
    const SceneObject& first = add("a", 20, 30);
    SceneObject& second = add("b", 40, 10);
    runFrame();
    const auto place = [](const SceneObject& entry) { return Vector2(entry.transform().localPosition()); };
    EXPECT_EQ(place(first), Vector2(5 + 10, -1 - 15)) << "they stand in the upper left corners";
    EXPECT_EQ(place(second), Vector2(30 + 5 + 20, -1 - 5));
    EXPECT_EQ(place(third), Vector2(5 + 5, -32 - 1 - 5));
    second.shown(false);
    runFrame();
    EXPECT_EQ(place(third), Vector2(30 + 5 + 5, -1 - 5));
    third.destroy();
    const SceneObject& fourth = add("d", 10, 10);
    runFrame();
    EXPECT_EQ(place(fourth), Vector2(30 + 5 + 5, -1 - 5)) << "one has gone and another one has come";
}

TEST_F(PanelTest, aCopiedWindowLooksLikeTheOriginal) {
    registerEngineClasses();
    SceneObject& original = make("window", content);
    original.add<Panel>().clipRegion = {1, 2, 3, 4};
    Atlas& icons = make("icons", original).add<Atlas>();
    Sprite& sprite = make("sprite", original).add<Sprite>();
    sprite.atlas(icons);
    sprite.spriteName("gem");
    sprite.pivot(Pivot::top);
    sprite.size(30, 20);
    sprite.alpha(0.5f);
    Label& label = makeLabel(original, "text", 7);
    label.overflow(Label::Overflow::resizeFreely);
    label.effectColour({1, 0, 0, 1});

    SceneObject& copy = original.copy(content);
    const Sprite& copied = *copy.find("sprite")->get<Sprite>();
    EXPECT_EQ(copied.atlas(), copy.find("icons")->get<Atlas>());
    EXPECT_EQ(copied.spriteName(), "gem");
    EXPECT_EQ(copied.area(), sprite.area());
    EXPECT_EQ(copied.alpha(), 0.5f);
    EXPECT_EQ(copied.panel(), copy.get<Panel>());
    EXPECT_EQ(copy.get<Panel>()->clipRegion, Vector4(1, 2, 3, 4));
    const Label& copiedLabel = *copy.find("label")->get<Label>();
    EXPECT_EQ(copiedLabel.text(), "text");
    EXPECT_EQ(copiedLabel.depth(), 7);
    EXPECT_EQ(copiedLabel.width(), label.width());
    EXPECT_EQ(copiedLabel.effectColour(), label.effectColour());
}

TEST_F(PanelTest, theBoundsOfAWindowEncloseAllItsWidgets) {
    SceneObject& window = make("window", content, {300, 200});
    EXPECT_EQ(boundsOfWidgets(window), std::nullopt);
    makePicture(window, red, 0, {100, 0}).size(20, 10);
    SceneObject& inner = make("inner", window, {0, 50});
    inner.transform().localScale({2, 2, 2});
    makePicture(inner, red, 0, {-10, 0}).size(10, 10);
    inner.shown(false);
    EXPECT_EQ(boundsOfWidgets(window), (Bounds{{-30, -5, 0}, {110, 60, 0}}));
}

TEST_F(PanelTest, theUiRootMakesTheScreenAsHighAsItsEffectiveHeight) {
    UiRoot& scale = *root.get<UiRoot>();
    EXPECT_FLOAT_EQ(root.transform().localScale().x, 2.0f / 600);
    scale.minimumHeight(100);
    scale.maximumHeight(900);
    scale.manualHeight(810);
    EXPECT_FLOAT_EQ(root.transform().localScale().y, 2.0f / 810);
    scale.manualHeight(2000);
    EXPECT_EQ(scale.effectiveHeight(), 900);
}

}  // namespace
}  // namespace engine
