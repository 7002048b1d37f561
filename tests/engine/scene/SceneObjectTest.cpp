#include "engine/core/Error.h"
#include "tests/engine/scene/SceneTest.h"

namespace engine {
namespace {

using testing::ElementsAre;

using SceneObjectTest = SceneTest;

std::vector<std::string> namesOf(const Found<SceneObject>& objects) {
    std::vector<std::string> names;
    for (const SceneObject& object : objects) names.push_back(object.name());
    return names;
}

TEST_F(SceneObjectTest, visibleObjectsAreFoundByTheirNameOrPath) {
    SceneObject& house = SceneObject::make("house (old)");
    SceneObject& hidden = SceneObject::make("door", house);
    hidden.shown(false);
    SceneObject& room = SceneObject::make("room", house);
    SceneObject& door = SceneObject::make("door", room);
    SceneObject& other = SceneObject::make("door");

    EXPECT_EQ(scenes.find("door"), &door) << "the first live one in the order of the tree";
    EXPECT_EQ(scenes.find("room/door"), &door);
    EXPECT_EQ(scenes.find("house (old)/room/door"), &door);
    EXPECT_EQ(scenes.find("house (old)/door"), nullptr);
    EXPECT_EQ(scenes.find(""), nullptr);
    hidden.shown(true);
    EXPECT_EQ(scenes.find("door"), &hidden);

    EXPECT_EQ(house.find("door"), &hidden);
    hidden.shown(false);
    EXPECT_EQ(house.find("door"), &hidden) << "below an object, hidden ones count";
    EXPECT_EQ(house.find("room/door"), &door);
    EXPECT_EQ(house.find("room/window"), nullptr);

    room.name("hall");
    EXPECT_EQ(scenes.find("room/door"), nullptr);
    EXPECT_EQ(scenes.find("hall/door"), &door);
    house.destroy();
    EXPECT_EQ(scenes.find("door"), &other);
    EXPECT_EQ(scenes.find("hall"), nullptr);
}

TEST_F(SceneObjectTest, childrenKeepTheOrderInWhichTheyWereAdded) {
    SceneObject& parent = SceneObject::make("parent");
    SceneObject& other = SceneObject::make("other");
    for (const char* name : {"a", "b", "c", "d"}) SceneObject::make(name, parent);
    parent.find("b")->parent(other);
    parent.find("a")->parent(nullptr);
    other.find("b")->parent(parent);
    EXPECT_THAT(namesOf(parent.children()), ElementsAre("c", "d", "b"));
    EXPECT_EQ(parent.child(1)->name(), "d");
    EXPECT_EQ(parent.child(3), nullptr);
    EXPECT_THROW(parent.parent(parent.child(0)), ArgumentError);
    EXPECT_THROW(parent.parent(parent), ArgumentError);

    // Children may be destroyed and added during a loop over them.
    std::vector<std::string> seen;
    for (SceneObject& child : parent.children()) {
        seen.push_back(child.name());
        destroy(parent.find("d"));
        SceneObject::make("new", parent);
    }
    EXPECT_THAT(seen, ElementsAre("c", "b"));
}

TEST_F(SceneObjectTest, objectIsLiveOnlyWhileAllItsParentsAreShown) {
    SceneObject& top = SceneObject::make("top");
    SceneObject& middle = SceneObject::make("middle", top);
    SceneObject& bottom = SceneObject::make("bottom", middle);
    bottom.add<Recorder>();
    Recorder::takeRecordedCallbacks();
    top.shown(false);
    middle.shown(false);
    top.shown(true);
    EXPECT_TRUE(bottom.shown());
    EXPECT_FALSE(bottom.isLive());
    EXPECT_TRUE(top.collect<Recorder>().empty());
    EXPECT_EQ(top.collect<Recorder>(Take::liveAndHidden).size(), 1u);
    bottom.parent(top);
    EXPECT_THAT(Recorder::takeRecordedCallbacks(), ElementsAre("disabled", "enabled"));
}

TEST_F(SceneObjectTest, componentsAreFoundByTheirClassOrBaseClass) {
    struct Light : Component {};
    struct SpotLight : Light {};
    SceneObject& top = SceneObject::make("top");
    SceneObject& first = SceneObject::make("first", top);
    SceneObject& second = SceneObject::make("second", top);
    SpotLight& below = SceneObject::make("below", first).add<SpotLight>();
    Light& later = second.add<Light>();
    SpotLight& own = top.add<SpotLight>();

    EXPECT_EQ(top.get<Light>(), &own);
    EXPECT_EQ(first.get<Light>(), nullptr);
    EXPECT_THROW(first.get<Light>()->enabled(), MissingObjectError);
    EXPECT_EQ(first.getFromSelfOrParents<Light>(), &own);
    EXPECT_EQ(&top.getOrAdd<Light>(), &own);
    EXPECT_EQ(second.get<Transform>(), &second.transform());
    const Found<Light> lights = top.collect<Light>();
    ASSERT_EQ(lights.size(), 3u);
    EXPECT_EQ(lights[0], &own);
    EXPECT_EQ(lights[1], &below);
    EXPECT_EQ(lights[2], &later);
    EXPECT_EQ(scenes.collect<SpotLight>().size(), 2u);
    own.destroy();
    EXPECT_EQ(top.get<Light>(), nullptr);
}

TEST_F(SceneObjectTest, handlesOfADestroyedObjectAreEmptyAtOnce) {
    SceneObject& parent = SceneObject::make("parent");
    SceneObject& child = SceneObject::make("child", parent);
    const Handle<SceneObject> handle = child;
    const Handle<Transform> transform = child.transform();
    parent.destroy();
    parent.destroy();
    EXPECT_FALSE(handle);
    EXPECT_FALSE(transform);
    EXPECT_THROW(handle->name(), MissingObjectError);
    destroy(handle);
    runFrame();

    SceneObject& next = SceneObject::make("next");
    next.transform().destroy();
    EXPECT_FALSE(next.transform().isDestroyed());
}

/// Code that has waited for a server's answer may add objects to a window that was closed meanwhile.
TEST_F(SceneObjectTest, objectAddedToADestroyedParentIsDestroyedAtOnce) {
    SceneObject& row = SceneObject::make("row");
    row.add<Recorder>();
    const Handle<SceneObject> moved = SceneObject::make("moved");
    SceneObject& window = SceneObject::make("window");
    const Handle<SceneObject> list = SceneObject::make("list", window);
    window.destroy();
    for (const char* when : {"in the same frame", "later"}) {
        SCOPED_TRACE(when);
        Recorder::takeRecordedCallbacks();
        SceneObject& made = SceneObject::make("made", list);
        made.add<Recorder>().transform().localPosition({1, 2, 3});
        SceneObject& below = SceneObject::make("below", made);
        SceneObject& copy = row.copy(list);
        if (moved) moved->parent(list);
        for (const Handle<SceneObject>& object : {Handle(made), Handle(below), Handle(copy), moved})
            EXPECT_FALSE(object);
        runFrame();
        EXPECT_THAT(Recorder::takeRecordedCallbacks(), testing::Not(testing::Contains("created")));
        EXPECT_THAT(namesOf(scenes.loaded()[0]->roots()), ElementsAre("row"));
    }
    EXPECT_TRUE(SceneObject::make("top", nullptr).isLive());
}

TEST_F(SceneObjectTest, changingTheLayerOfAnObjectLeavesItsChildrenUnchanged) {
    SceneObject& object = SceneObject::make("object");
    SceneObject& child = SceneObject::make("child", object);
    object.layer(layer::named("UI"));
    EXPECT_EQ(object.layer(), 5);
    EXPECT_EQ(child.layer(), 0);
    EXPECT_THROW(object.layer(32), ArgumentError);
    EXPECT_EQ(layer::named("nonsense"), -1);
    EXPECT_EQ(layer::mask(0, 1, 2, 4, 8, 9, 10), 1815u);
}

}  // namespace
}  // namespace engine
