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
    SceneObject& panelObject = panel.object();

    /// The lower left corners of all rectangles in a draw call.
    static std::vector<Vector2> lowerLeftCornersIn(const DrawCall& call) {
        std::vector<Vector2> corners;
        for (std::size_t i = 0; i < call.mesh.shape().vertices.size(); i += 4)
            corners.emplace_back(call.mesh.shape().vertices[i].position);
        return corners;
    }
    static int renderQueueOf(const Widget& widget) {
        return widget.drawCall() ? widget.drawCall()->queue : 0;
    }
};

TEST_F(PanelTest, neighbouringWidgetsWithTheSameTextureShareADrawCall) {
    Widget& background = makePicture(panelObject, redTexture, -1);
    Widget& first = makePicture(panelObject, redTexture, 0, {10, 0});
    Widget& second = makePicture(panelObject, blueTexture, 0, {20, 0});
    Widget& third = makePicture(panelObject, redTexture, 0, {30, 0});
    Widget& front = makePicture(panelObject, blueTexture, 1, {40, 0});
    EXPECT_FALSE(first.drawCall()) << "a new widget should have no draw call before the first frame";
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
    EXPECT_EQ(first.drawCall()->panelObject(), &panelObject);

    front.depth(-2);
    runFrame();
    EXPECT_EQ(renderQueueOf(front), 3000);
    EXPECT_EQ(renderQueueOf(background), 3001);
    EXPECT_EQ(renderQueueOf(second), 3002);

    second.enabled(false);
    EXPECT_FALSE(second.drawCall()) << "a disabled widget should have no draw call";
}

TEST_F(PanelTest, aMovingWidgetRebuildsOnlyItsOwnDrawCall) {
    Picture& stillPicture = makePicture(panelObject, redTexture);
    Picture& movingPicture = makePicture(panelObject, blueTexture);
    for (int i = 0; i < 10; ++i) makePicture(panelObject, redTexture, 0, {static_cast<float>(i), 0});
    runFrame();
    // To see whether vertices are written again, the test damages one. If they aren't, it stays damaged.
    const auto corruptVertex = [](Widget& widget) {
        widget.drawCall()->mesh.editShape().vertices[0].uv.x = 7;
    };
    const auto isStillCorrupted = [](Widget& widget) {
        return widget.drawCall()->mesh.shape().vertices[0].uv.x == 7;
    };
    corruptVertex(stillPicture);
    corruptVertex(movingPicture);
    for (int i = 0; i < 3; ++i) runFrame();
    root.transform().localPosition({1000, 5, 0});
    panel.transform().localPosition({40, 0, 0});
    runFrame();
    EXPECT_TRUE(isStillCorrupted(stillPicture) && isStillCorrupted(movingPicture))
        << "moving the whole panel shouldn't rebuild its draw calls";

    movingPicture.transform().localPosition({3, 0, 0});
    runFrame();
    EXPECT_TRUE(isStillCorrupted(stillPicture));
    EXPECT_FALSE(isStillCorrupted(movingPicture));
    EXPECT_THAT(lowerLeftCornersIn(*movingPicture.drawCall()), ElementsAre(Vector2(-47, -50)));

    corruptVertex(movingPicture);
    movingPicture.transform().localPosition({3.25f, 7, 0});
    runFrame();
    EXPECT_TRUE(isStillCorrupted(movingPicture))
        << "while a widget moves, only the positions of its vertices should change";
    EXPECT_THAT(lowerLeftCornersIn(*movingPicture.drawCall()), ElementsAre(Vector2(-46.75f, -43)));
    runFrame();
    EXPECT_FALSE(isStillCorrupted(movingPicture)) << "a widget at rest should be aligned with the pixels";
    EXPECT_THAT(lowerLeftCornersIn(*movingPicture.drawCall()), ElementsAre(Vector2(-47, -43)));
}

TEST_F(PanelTest, emptyWidgetsShareTheDrawCallOfTheirNeighbours) {
    Widget& widgetWithoutTexture = makePicture(panelObject, nullptr, 2);
    Widget& widgetWithoutSize = makePicture(panelObject, redTexture, 5);
    widgetWithoutSize.size(0, 0);
    runFrame();
    EXPECT_EQ(renderQueueOf(widgetWithoutTexture), 3000);
    EXPECT_EQ(widgetWithoutTexture.drawCall(), widgetWithoutSize.drawCall())
        << "empty widgets need a draw call, because effects are ordered by it";
    EXPECT_TRUE(widgetWithoutSize.drawCall()->mesh.shape().vertices.empty());
}

TEST_F(PanelTest, panelsAreDrawnAtTheirStartingQueueOrAfterLowerPanels) {
    makePicture(panelObject, redTexture);
    makePicture(panelObject, blueTexture);
    Panel& window = makePanel(root, 500);
    window.queueMode = Panel::QueueMode::startAt;
    window.startingQueue = 500;
    Widget& windowPicture = makePicture(window.object(), redTexture);
    Panel& topPanel = makePanel(root, 600);
    Widget& topPicture = makePicture(topPanel.object(), redTexture);
    runFrame();
    EXPECT_EQ(renderQueueOf(windowPicture), 500);
    EXPECT_EQ(renderQueueOf(topPicture), 3002)
        << "the top panel should be drawn after all panels of lower depth";

    window.startingQueue = 8500;
    window.sortingOrder = 3;
    runFrame();
    EXPECT_EQ(renderQueueOf(windowPicture), 8500);
    EXPECT_EQ(windowPicture.drawCall()->sortingOrder, 3);
    EXPECT_EQ(windowPicture.drawCall()->panelDepth, 500);
    EXPECT_EQ(renderQueueOf(topPicture), 8501);
}

TEST_F(PanelTest, panelsOfEqualDepthAreDrawnInTreeOrder) {
    Panel* const panels[]{&makePanel(root, 0), &makePanel(root, 0), &makePanel(panel.object(), 0)};
    std::vector<int> queues;
    for (Panel* each : panels) {
        Widget& picture = makePicture(each->object(), redTexture);
        makeLabel(each->object(), "x", 1);
        runFrame();
        queues.push_back(renderQueueOf(picture));
    }
    EXPECT_THAT(queues, ElementsAre(3000, 3002, 3004));

    // A panel that is added later, but above the others in the tree, is still drawn before them.
    Widget& ground = makePicture(root, redTexture);
    root.add<Panel>();
    runFrame();
    EXPECT_EQ(renderQueueOf(ground), 3000);
    EXPECT_EQ(panels[0]->renderQueue(), 3001);

    // A panel that is moved into a later panel is drawn after that panel, together with its own inner panels.
    Panel& list = makePanel(root, 0);
    Panel& row = makePanel(list.object(), 0);
    Panel& window = makePanel(root, 0);
    for (Panel* each : {&list, &row, &window}) makePicture(each->object(), redTexture);
    list.object().parent(window.object());
    UiRect::tellParentChanged(list.object());
    runFrame();
    EXPECT_LT(window.renderQueue(), list.renderQueue());
    EXPECT_LT(list.renderQueue(), row.renderQueue());
}

TEST_F(PanelTest, panelsWithManyDrawCallsMoveHigherPanelsToLaterQueues) {
    const auto makeWindow = [&](SceneObject& parent, int depth, int drawCallCount) -> Panel& {
        Panel& window = makePanel(parent, depth);
        window.queueMode = Panel::QueueMode::startAt;
        window.startingQueue = depth;
        for (int i = 0; i < drawCallCount; ++i)
            makePicture(window.object(), i % 2 ? redTexture : blueTexture, i);
        return window;
    };
    Panel& window = makeWindow(root, 500, 12);
    Panel& list = makeWindow(window.object(), 510, 2);
    Panel& otherList = makeWindow(window.object(), 510, 90);
    Panel& nextWindow = makeWindow(root, 600, 1);
    Panel& childOfNextWindow = makeWindow(nextWindow.object(), 610, 1);
    Panel& lastWindow = makeWindow(root, 700, 1);
    runFrame();
    EXPECT_EQ(window.renderQueue(), 500);
    EXPECT_EQ(list.renderQueue(), 512);
    EXPECT_EQ(otherList.renderQueue(), 514);
    EXPECT_EQ(nextWindow.renderQueue(), 604);
    EXPECT_EQ(childOfNextWindow.renderQueue(), 610)
        << "this panel should keep its starting queue, because it is free";
    EXPECT_EQ(lastWindow.renderQueue(), 700);

    // This panel has a low depth, but a high starting queue.
    Panel& lowDepthWindow = makeWindow(root, 0, 1);
    lowDepthWindow.startingQueue = 511;
    runFrame();
    EXPECT_EQ(lowDepthWindow.renderQueue(), 604);
    EXPECT_EQ(nextWindow.renderQueue(), 605);
    lowDepthWindow.destroy();

    nextWindow.queueMode = Panel::QueueMode::automatic;  // like the panels of message boxes
    for (int i = 0; i < 9; ++i) makePicture(nextWindow.object(), i % 2 ? redTexture : blueTexture, i + 1);
    runFrame();
    EXPECT_EQ(nextWindow.renderQueue(), 604);
    EXPECT_EQ(childOfNextWindow.renderQueue(), 613);
}

TEST_F(PanelTest, nestedPanelsCombineTheOpacityAndClippingOfTheirParents) {
    Widget& outerWidget = makePicture(panelObject, redTexture);
    Widget& innerWidget = makePicture(outerWidget.object(), redTexture);
    Panel& nestedPanel = makePanel(outerWidget.object(), 1);
    Widget& innermostWidget = makePicture(nestedPanel.object(), redTexture);
    runFrame();
    panel.alpha(0.5f);
    outerWidget.alpha(0.5f);
    nestedPanel.alpha(0.5f);
    for (Panel* each : {&panel, &nestedPanel}) each->clipping = Panel::Clipping::soft;
    panel.clipRegion = {10, 0, 100, 60};
    panel.clipOffset = {0, 5};
    runFrame();

    EXPECT_EQ(innerWidget.drawCall()->alpha, 0.5f);
    EXPECT_EQ(innerWidget.drawCall()->mesh.shape().vertices.back().colour.a, 128)
        << "the colour should contain the opacity of the outer widget";
    EXPECT_EQ(innermostWidget.drawCall()->alpha, 0.125f);
    EXPECT_EQ(innermostWidget.drawCall()->mesh.shape().vertices[0].colour.a, 255);
    EXPECT_FLOAT_EQ(innermostWidget.finalAlpha(), 0.125f);
    ASSERT_EQ(innermostWidget.drawCall()->clips.size(), 2);
    EXPECT_EQ(innermostWidget.drawCall()->clips[1].coordinateSpace, &panel.transform());
    EXPECT_EQ(innermostWidget.drawCall()->clips[1].region, (Rect{-40, -25, 100, 60}));
    EXPECT_EQ(panel.finalClipRegion(), Vector4(10, 5, 100, 60));
}

TEST_F(PanelTest, opacityIncludesParentWidgetsThatAreAddedLater) {
    SceneObject& group = makeObject("group", makeObject("outer", panelObject));
    Widget& widget = makePicture(group, redTexture);
    Panel& innerPanel = makePanel(group, 1);
    Widget& innermostWidget = makePicture(innerPanel.object(), redTexture);
    const auto drawnOpacityOf = [&](Widget& widget) {
        runFrame();
        const DrawCall& call = *widget.drawCall();
        return static_cast<float>(call.mesh.shape().vertices[0].colour.a) / 255 * call.alpha;
    };
    EXPECT_EQ(drawnOpacityOf(widget) * drawnOpacityOf(innermostWidget), 1);

    Picture& groupPicture = group.add<Picture>();
    groupPicture.alpha(0.5f);
    EXPECT_NEAR(drawnOpacityOf(widget), 0.5f, 0.01f);
    EXPECT_NEAR(drawnOpacityOf(innermostWidget), 0.5f, 0.01f);
    Panel& groupPanel = group.add<Panel>();
    groupPanel.alpha(0.5f);
    EXPECT_NEAR(drawnOpacityOf(widget), 0.25f, 0.01f);
    EXPECT_NEAR(drawnOpacityOf(innermostWidget), 0.25f, 0.01f);
    EXPECT_FLOAT_EQ(groupPicture.finalAlpha(), 0.25f)
        << "the opacity of the panel on the same object should count, too";
    group.parent()->add<Picture>().alpha(0.5f);
    EXPECT_NEAR(drawnOpacityOf(widget), 0.125f, 0.01f);
    EXPECT_NEAR(drawnOpacityOf(innermostWidget), 0.125f, 0.01f);
    groupPicture.destroy();
    EXPECT_NEAR(drawnOpacityOf(widget), 0.25f, 0.01f);
}

TEST_F(PanelTest, movedWidgetsJoinThePanelOfTheirNewParent) {
    Panel& otherPanel = makePanel(root, 1);
    SceneObject& group = makeObject("group", panelObject);
    Widget& shownWidget = makePicture(group, redTexture);
    Widget& hiddenWidget = makePicture(group, redTexture);
    hiddenWidget.object().shown(false);
    runFrame();
    group.parent(otherPanel.object(), Keep::localTransform);
    UiRect::tellParentChanged(group);
    EXPECT_EQ(shownWidget.panel(), &otherPanel);
    EXPECT_EQ(shownWidget.above(), &otherPanel);
    EXPECT_TRUE(shownWidget.above()->isPanel());
    hiddenWidget.object().shown(true);
    EXPECT_EQ(hiddenWidget.panel(), &otherPanel);

    group.parent(panelObject);
    runFrame();
    EXPECT_EQ(shownWidget.panel(), &panel)
        << "the panel should be updated even without a call of tellParentChanged()";
}

TEST_F(PanelTest, widgetsDestroyedDuringAnUpdateAreNoLongerDrawn) {
    class List : public Component {
    public:
        std::function<void()> refresh;
        void onUpdate() override { refresh(); }
    };
    SceneObject* row = nullptr;
    float nextX = 0;
    makeObject("list", panelObject).add<List>().refresh = [&] {
        if (row) row->destroy();
        row = &makePicture(panelObject, redTexture, 0, {nextX++, 0}).object();
    };
    for (int i = 0; i < 3; ++i) runFrame();
    EXPECT_THAT(lowerLeftCornersIn(*row->get<Picture>()->drawCall()),
                ElementsAre(Vector2(nextX - 1 - 50, -50)));
}

TEST_F(PanelTest, widgetsOfADestroyedPanelJoinTheOuterPanel) {
    for (const bool isPanelDisabled : {false, true}) {
        Panel& window = makePanel(panelObject, 1);
        Widget& picture = makePicture(window.object(), redTexture);
        runFrame();
        window.enabled(!isPanelDisabled);
        runFrame();
        EXPECT_EQ(picture.panel() == nullptr, isPanelDisabled);
        window.destroy();
        EXPECT_EQ(picture.panel(), &panel);
    }
}

TEST_F(PanelTest, visiblePanelsAndTexturesCanBeDestroyed) {
    Panel& window = makePanel(panelObject, 1);
    Picture& picture = makePicture(window.object(), blueTexture);
    Atlas& atlas = makeObject("atlas", panelObject).add<Atlas>();
    atlas.texture = redTexture;
    atlas.sprites = {{.name = "a", .x = 0, .y = 0, .width = 8, .height = 8, .border = {}}};
    Sprite& sprite = makeObject("sprite", window.object()).add<Sprite>();
    sprite.atlas(atlas);
    sprite.spriteName("a");
    runFrame();
    EXPECT_NE(sprite.drawCall(), picture.drawCall());

    blueTexture.destroy();
    atlas.object().destroy();
    runFrame();
    runFrame();
    window.destroy();
    runFrame();
    EXPECT_EQ(picture.panel(), &panel) << "the outer panel should draw the widgets of the destroyed one";
    runFrame();
    panel.enabled(false);
    EXPECT_FALSE(picture.drawCall());
    runFrame();
    panel.enabled(true);
    runFrame();
    EXPECT_TRUE(picture.drawCall());
    panel.object().destroy();
    runFrame();
    EXPECT_THAT(loggedLines, ElementsAre());
}

TEST_F(PanelTest, spritesCanBeDrawnSlicedTiledOrFilled) {
    Atlas& atlas = makeObject("atlas", panelObject).add<Atlas>();
    atlas.texture = Texture::make(100, 100);
    atlas.sprites = {
        {.name = "frame", .x = 10, .y = 20, .width = 30, .height = 30, .border = {10, 10, 10, 10}}};
    Sprite& sprite = makeObject("sprite", panelObject).add<Sprite>();
    sprite.atlas(atlas);
    sprite.spriteName("frame");
    sprite.pivot(Pivot::lowerLeft);
    sprite.size(100, 60);
    const auto vertices = [&] {
        runFrame();
        return sprite.drawCall()->mesh.shape().vertices;
    };
    auto spriteVertices = vertices();
    ASSERT_EQ(spriteVertices.size(), 4);
    EXPECT_EQ(spriteVertices[0].uv, Vector2(0.1f, 0.2f));
    EXPECT_EQ(Vector2(spriteVertices[2].position), Vector2(100, 60));

    sprite.drawType(PictureWidget::DrawType::sliced);
    spriteVertices = vertices();
    ASSERT_EQ(spriteVertices.size(), 9 * 4);
    EXPECT_EQ(Vector2(spriteVertices[4 * 4].position), Vector2(10, 10))
        << "the middle begins behind the border";
    EXPECT_EQ(Vector2(spriteVertices[4 * 4 + 2].position), Vector2(90, 50));
    EXPECT_EQ(spriteVertices[4 * 4].uv, Vector2(0.2f, 0.3f));
    sprite.size(10, 60);
    EXPECT_EQ(vertices().size(), 6 * 4)
        << "without room between its borders, the sprite should have no middle column";

    sprite.size(100, 60);
    sprite.drawType(PictureWidget::DrawType::tiled);
    spriteVertices = vertices();
    ASSERT_EQ(spriteVertices.size(), 4 * 2 * 4);
    EXPECT_EQ(Vector2(spriteVertices[3 * 4 + 2].position), Vector2(100, 30))
        << "the last tile should be cut off";
    EXPECT_NEAR(spriteVertices[3 * 4 + 2].uv.x, 0.2f, 1e-6f);

    sprite.drawType(PictureWidget::DrawType::filled);
    sprite.fillAmount(0.25f);
    EXPECT_EQ(Vector2(vertices()[2].position), Vector2(25, 60));
    sprite.isFillInverted(true);
    EXPECT_EQ(Vector2(vertices()[0].position), Vector2(75, 0));
    sprite.isFillInverted(false);
    sprite.fillDirection(PictureWidget::FillDirection::round360);
    spriteVertices = vertices();
    // The transparent vertices only soften the edge, so the test ignores them.
    std::erase_if(spriteVertices, [](const Mesh::Vertex& vertex) { return vertex.colour.a == 0; });
    const auto [lowestVertex, highestVertex] = std::ranges::minmax(
        spriteVertices, {}, [](const Mesh::Vertex& vertex) { return vertex.position.x + vertex.position.y; });
    EXPECT_EQ(Vector2(lowestVertex.position), Vector2(50, 30)) << "the upper right quarter";
    EXPECT_EQ(Vector2(highestVertex.position), Vector2(100, 60));
    sprite.fillAmount(0);
    EXPECT_TRUE(vertices().empty());

    sprite.takeOwnSize();
    EXPECT_EQ(sprite.width(), 30);
    EXPECT_EQ(sprite.height(), 30);
}

TEST_F(PanelTest, gridTablesArrangeTheirEntriesInCells) {
    GridTable& table = makeObject("table", panelObject).add<GridTable>();
    table.columns = 2;
    table.padding = {5, 1};
    table.sorting = GridTable::Sorting::byName;
    const auto addEntry = [&](const char* name, int width, int height) -> SceneObject& {
        SceneObject& entry = makeObject(name, table.object());
        makePicture(entry, redTexture).size(width, height);
        return entry;
    };
    SceneObject& third = addEntry("c", 10, 10);
    const SceneObject& first = addEntry("a", 20, 30);
    SceneObject& second = addEntry("b", 40, 10);
    runFrame();
    const auto positionOf = [](const SceneObject& entry) {
        return Vector2(entry.transform().localPosition());
    };
    EXPECT_EQ(positionOf(first), Vector2(5 + 10, -1 - 15))
        << "entries should lie in the upper left corners of their cells";
    EXPECT_EQ(positionOf(second), Vector2(30 + 5 + 20, -1 - 5));
    EXPECT_EQ(positionOf(third), Vector2(5 + 5, -32 - 1 - 5));
    second.shown(false);
    runFrame();
    EXPECT_EQ(positionOf(third), Vector2(30 + 5 + 5, -1 - 5));
    third.destroy();
    const SceneObject& fourth = addEntry("d", 10, 10);
    runFrame();
    EXPECT_EQ(positionOf(fourth), Vector2(30 + 5 + 5, -1 - 5))
        << "the new entry should take the cell of the destroyed one";
}

TEST_F(PanelTest, aCopiedWindowLooksLikeTheOriginal) {
    registerEngineClasses();
    SceneObject& original = makeObject("window", panelObject);
    original.add<Panel>().clipRegion = {1, 2, 3, 4};
    Atlas& icons = makeObject("icons", original).add<Atlas>();
    Sprite& sprite = makeObject("sprite", original).add<Sprite>();
    sprite.atlas(icons);
    sprite.spriteName("gem");
    sprite.pivot(Pivot::top);
    sprite.size(30, 20);
    sprite.alpha(0.5f);
    Label& label = makeLabel(original, "text", 7);
    label.overflow(Label::Overflow::resizeFreely);
    label.effectColour({1, 0, 0, 1});

    SceneObject& copy = original.copy(panelObject);
    const Sprite& copiedSprite = *copy.find("sprite")->get<Sprite>();
    EXPECT_EQ(copiedSprite.atlas(), copy.find("icons")->get<Atlas>());
    EXPECT_EQ(copiedSprite.spriteName(), "gem");
    EXPECT_EQ(copiedSprite.area(), sprite.area());
    EXPECT_EQ(copiedSprite.alpha(), 0.5f);
    EXPECT_EQ(copiedSprite.panel(), copy.get<Panel>());
    EXPECT_EQ(copy.get<Panel>()->clipRegion, Vector4(1, 2, 3, 4));
    const Label& copiedLabel = *copy.find("label")->get<Label>();
    EXPECT_EQ(copiedLabel.text(), "text");
    EXPECT_EQ(copiedLabel.depth(), 7);
    EXPECT_EQ(copiedLabel.width(), label.width());
    EXPECT_EQ(copiedLabel.effectColour(), label.effectColour());
}

TEST_F(PanelTest, theBoundsOfAWindowEncloseAllItsWidgets) {
    SceneObject& window = makeObject("window", panelObject, {300, 200});
    EXPECT_EQ(boundsOfWidgets(window), std::nullopt);
    makePicture(window, redTexture, 0, {100, 0}).size(20, 10);
    SceneObject& inner = makeObject("inner", window, {0, 50});
    inner.transform().localScale({2, 2, 2});
    makePicture(inner, redTexture, 0, {-10, 0}).size(10, 10);
    inner.shown(false);
    EXPECT_EQ(boundsOfWidgets(window), (Bounds{{-30, -5, 0}, {110, 60, 0}}));
}

TEST_F(PanelTest, theUiRootMakesTheScreenAsHighAsItsEffectiveHeight) {
    UiRoot& uiRoot = *root.get<UiRoot>();
    EXPECT_FLOAT_EQ(root.transform().localScale().x, 2.0f / 600);
    uiRoot.minimumHeight(100);
    uiRoot.maximumHeight(900);
    uiRoot.manualHeight(810);
    EXPECT_FLOAT_EQ(root.transform().localScale().y, 2.0f / 810);
    uiRoot.manualHeight(2000);
    EXPECT_EQ(uiRoot.effectiveHeight(), 900);
}

}  // namespace
}  // namespace engine
