#include "engine/physics/BoxCollider.h"
#include "engine/render/DrawList.h"
#include "engine/ui/EventListener.h"
#include "engine/ui/GridTable.h"
#include "engine/ui/InputField.h"
#include "tests/engine/ui/UiTest.h"

#include <iterator>
#include <limits>
#include <random>

namespace engine {
namespace {

/// Widgets that are changed at random, even while their own updates and event handlers run. The sanitizers
/// find bad memory accesses, and checkWidgets() finds widgets that the wrong panel draws.
class RandomChangesTest : public UiTest {
protected:
    /// A component that changes a random object whenever one of its own callbacks runs.
    class RandomChanger : public Component {
    public:
        RandomChangesTest* test = nullptr;

    protected:
        void onEnabled() override { changeRandomObject(); }
        void onDisabled() override { changeRandomObject(); }
        void onStarted() override { changeRandomObject(); }
        void onUpdate() override { changeRandomObject(); }
        void onLateUpdate() override { changeRandomObject(); }
        void onDestroyed() override { changeRandomObject(); }

    private:
        void changeRandomObject() {
            if (test) test->changeRandomObject();
        }
    };

    int randomUpTo(int maximum) {
        return static_cast<int>(randomEngine() % static_cast<unsigned>(maximum + 1));
    }
    bool randomBool() { return randomEngine() % 2; }

    SceneObject* randomObject() {
        std::erase_if(objects, [](const Handle<SceneObject>& object) { return !object; });
        return objects.empty() ? nullptr : objects[randomEngine() % objects.size()].get();
    }

    template <class T>
    Handle<T> randomComponent() {
        SceneObject* object = randomObject();
        return object ? object->get<T>() : nullptr;
    }

    void addRandomComponents(SceneObject& object) {
        const auto componentBits = randomEngine();
        object.layer(layer::ui);
        if (componentBits & 1) object.add<RandomChanger>().test = this;
        if (componentBits % 7 == 0 && !object.get<Panel>()) object.add<Panel>().depth(randomUpTo(3));
        if (componentBits & 2) {
            object.add<Picture>().texture(randomBool() ? redTexture : blueTexture);
        } else if (componentBits & 4) {
            object.add<Label>().text("text " + std::to_string(randomUpTo(99)));
        }
        if (componentBits & 8) {
            object.add<BoxCollider>().size({100, 100, 0});
            EventListener::of(object).press = [this](SceneObject&, bool) { changeRandomObject(); };
            EventListener::of(object).focus = [this](SceneObject&, bool) { changeRandomObject(); };
        }
        if (componentBits % 11 == 0) object.add<GridTable>();
        if (componentBits % 13 == 0) {
            InputField& input = object.add<InputField>();
            input.label = randomComponent<Label>();
            input.addChangeListener([this] { changeRandomObject(); });
        }
    }

    void addRandomObject(const Handle<SceneObject>& parent) {
        if (objects.size() > 150) return;
        SceneObject& newObject = SceneObject::make("made", parent);
        newObject.transform().localPosition({randomUpTo(200) - 100, randomUpTo(200) - 100, 0});
        objects.emplace_back(newObject);
        addRandomComponents(newObject);
    }

    void changeRandomObject() {
        if (recursionDepth > 3 || remainingChanges <= 0) return;
        ++recursionDepth;
        --remainingChanges;
        SceneObject* const object = randomObject();
        if (object) changeRandomly(*object);
        if (!object || randomBool()) addRandomObject(randomObject() ? randomObject() : &panel.object());
        --recursionDepth;
    }

    void changeRandomly(SceneObject& object) {
        switch (randomUpTo(26)) {
            case 0: return object.destroy();
            case 1: return object.destroyNow();
            case 2: return destroy(object.get<UiRect>());
            case 3:
                if (const Handle<Panel> objectPanel = object.get<Panel>()) objectPanel->destroyNow();
                return;
            case 4: return destroy(object.get<RandomChanger>());
            case 5:
            case 6: return object.shown(randomBool());
            case 7:
            case 8:
                if (const Handle<UiRect> rect = object.get<UiRect>()) rect->enabled(randomBool());
                return;
            case 9:
                if (const Handle<Panel> objectPanel = object.get<Panel>()) objectPanel->enabled(randomBool());
                return;
            case 10:
            case 11:
            case 12: {  // moves the object to another parent, or into the hidden pool
                SceneObject* newParent = randomBool()   ? randomObject()
                                         : randomBool() ? &hiddenPool
                                                        : &panel.object();
                if (!newParent || newParent == &object || newParent->isDescendantOf(object)) return;
                object.parent(*newParent, randomBool() ? Keep::worldTransform : Keep::localTransform);
                return UiRect::tellParentChanged(object);
            }
            case 13:
                if (const Handle<Widget> widget = object.get<Widget>()) widget->depth(randomUpTo(3));
                return;
            case 14:
                if (const Handle<Panel> objectPanel = object.get<Panel>()) objectPanel->depth(randomUpTo(3));
                return;
            case 15:
                if (const Handle<UiRect> rect = object.get<UiRect>())
                    rect->alpha(static_cast<float>(randomUpTo(2)) / 2);
                return;
            case 16:
                if (const Handle<Picture> picture = object.get<Picture>())
                    picture->texture(randomBool() ? redTexture : blueTexture);
                return;
            case 17:
                if (const Handle<Label> label = object.get<Label>())
                    label->text(std::to_string(randomUpTo(999)));
                return;
            case 18:
                if (objects.size() < 100) objects.emplace_back(object.copy(object.parent()));
                return;
            case 19: return addRandomComponents(object);
            case 20: return focus::give(object);
            case 21:
                if (const Handle<Widget> widget = object.get<Widget>()) widget->drawAtOnce();
                return;
            case 22:
                if (const Handle<GridTable> table = object.get<GridTable>()) table->arrange();
                return;
            case 23: return Input::getInstance().reportTextInput("x");
            case 24: return Input::getInstance().reportKey(randomBool() ? Key::enter : Key::backspace);
            case 25: return object.transform().localScale({randomUnusualNumber(), randomUnusualNumber(), 1});
            case 26: return setRandomUnusualValues(object);
        }
    }

    /// A random number that a script may set by mistake, for example after a division by 0.
    float randomUnusualNumber() {
        constexpr float infinite = std::numeric_limits<float>::infinity();
        constexpr float values[]{
            1, 1, 1, 0, -1, 0.3f, 1e30f, infinite, std::numeric_limits<float>::quiet_NaN()};
        return values[randomEngine() % std::size(values)];
    }
    int randomUnusualSize() {
        constexpr int values[]{
            20, 30, 100, 0, 1, -5, std::numeric_limits<int>::max(), std::numeric_limits<int>::min()};
        return values[randomEngine() % std::size(values)];
    }

    void setRandomUnusualValues(SceneObject& object) {
        if (const Handle<Widget> widget = object.get<Widget>())
            widget->size(randomUnusualSize(), randomUnusualSize());
        if (const Handle<Panel> objectPanel = object.get<Panel>()) {
            objectPanel->clipping = Panel::Clipping::soft;
            objectPanel->clipRegion = {randomUnusualNumber(), 0, randomUnusualNumber(), 100};
            objectPanel->queueMode = randomBool() ? Panel::QueueMode::startAt : Panel::QueueMode::automatic;
            objectPanel->startingQueue = randomUnusualSize();
        }
        if (const Handle<Picture> picture = object.get<Picture>()) {
            picture->uv({randomUnusualNumber(), 0, randomUnusualNumber(), 1});
            picture->border({randomUnusualNumber(), randomUnusualNumber(), randomUnusualNumber(), 4});
            picture->drawType(static_cast<PictureWidget::DrawType>(randomUpTo(5)));
            picture->fillDirection(static_cast<PictureWidget::FillDirection>(randomUpTo(5)));
            picture->fillAmount(randomUnusualNumber());
        }
        if (const Handle<Label> label = object.get<Label>()) {
            label->fontSize(randomUnusualSize());
            label->spacing({randomUnusualNumber(), randomUnusualNumber()});
            label->overflow(static_cast<Label::Overflow>(randomUpTo(4)));
            label->effect(static_cast<Label::Effect>(randomUpTo(4)));
            label->effectDistance({randomUnusualNumber(), randomUnusualNumber()});
            label->lineLimit(randomUnusualSize());
        }
        if (const Handle<GridTable> table = object.get<GridTable>())
            table->padding = {randomUnusualNumber(), randomUnusualNumber()};
    }

    void runRandomFrame() {
        while (objects.size() > 100) randomObject()->destroy();
        remainingChanges = 60;
        const Vector2 touchPosition(400 + randomUpTo(200) - 100, 300 + randomUpTo(200) - 100);
        Input::getInstance().reportTouch(Input::mouseFinger,
                                         randomBool() ? TouchPhase::began : TouchPhase::ended, touchPosition);
        changeRandomObject();
        runFrame();
        DrawList(camera).items();
    }

    void checkWidgets() {
        remainingChanges = 0;
        runFrame();
        runFrame();
        for (Widget& widget : root.collect<Widget>()) {
            if (!widget.isLive()) continue;
            Handle<Panel> nearestPanel = widget.object().getFromSelfOrParents<Panel>();
            if (nearestPanel && !nearestPanel->isLive()) nearestPanel = nullptr;
            ASSERT_EQ(widget.panel(), nearestPanel);
            ASSERT_EQ(widget.drawCall() != nullptr, nearestPanel != nullptr);
            if (!nearestPanel) continue;
            float alpha = widget.colour().a;
            for (Handle<UiRect> rect = widget; rect; rect = rect->above()) alpha *= rect->alpha();
            ASSERT_FLOAT_EQ(widget.finalAlpha(), alpha);
            ASSERT_EQ(widget.drawCall()->panelObject(), &nearestPanel->object());
        }
    }

    std::mt19937 randomEngine;
    int recursionDepth = 0;
    int remainingChanges = 0;
    std::vector<Handle<SceneObject>> objects;
    SceneObject& hiddenPool = SceneObject::make("pool");
};

TEST_F(RandomChangesTest, widgetsStayConsistentWhileCallbacksChangeThemAtRandom) {
    hiddenPool.shown(false);
    // Other seeds may find more faults: --gtest_shuffle --gtest_random_seed=7 --gtest_filter=RandomChanges*
    randomEngine.seed(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()));
    for (int i = 0; i < 40 && !HasFatalFailure(); ++i) {
        for (int j = 0; j < 10; ++j) runRandomFrame();
        checkWidgets();
    }
}

}  // namespace
}  // namespace engine
