#include "engine/core/Error.h"
#include "tests/engine/scene/SceneTest.h"

namespace engine {
namespace {

using testing::ElementsAre;

using SceneObjectTest = SceneTest;

std::vector<std::string> namesOf(const SearchResults<SceneObject>& objects) {
    std::vector<std::string> names;
    for (const SceneObject& object : objects) names.push_back(object.name());
    return names;
}

TEST_F(SceneObjectTest, visibleObjectsAreFoundByTheirNameOrPath) {
    SceneObject& house = SceneObject::make("house (old)");
    SceneObject& hiddenDoor = SceneObject::make("door", house);
    hiddenDoor.shown(false);
    SceneObject& room = SceneObject::make("room", house);
    SceneObject& door = SceneObject::make("door", room);
    SceneObject& otherDoor = SceneObject::make("door");

    EXPECT_EQ(scenes.find("door"), &door)
        << "find() should return the first live object in the order of the tree";
    EXPECT_EQ(scenes.find("room/door"), &door);
    EXPECT_EQ(scenes.find("house (old)/room/door"), &door);
    EXPECT_EQ(scenes.find("house (old)/door"), nullptr);
    EXPECT_EQ(scenes.find(""), nullptr);
    hiddenDoor.shown(true);
    EXPECT_EQ(scenes.find("door"), &hiddenDoor);

    EXPECT_EQ(house.find("door"), &hiddenDoor);
    hiddenDoor.shown(false);
    EXPECT_EQ(house.find("door"), &hiddenDoor) << "SceneObject::find() should find hidden children, too";
    EXPECT_EQ(house.find("room/door"), &door);
    EXPECT_EQ(house.find("room/window"), nullptr);

    room.name("hall");
    EXPECT_EQ(scenes.find("room/door"), nullptr);
    EXPECT_EQ(scenes.find("hall/door"), &door);
    house.destroy();
    EXPECT_EQ(scenes.find("door"), &otherDoor);
    EXPECT_EQ(scenes.find("hall"), nullptr);
}

TEST_F(SceneObjectTest, childrenKeepTheOrderInWhichTheyWereAdded) {
    SceneObject& parent = SceneObject::make("parent");
    SceneObject& otherParent = SceneObject::make("other");
    for (const char* name : {"a", "b", "c", "d"}) SceneObject::make(name, parent);
    parent.find("b")->parent(otherParent);
    parent.find("a")->parent(nullptr);
    otherParent.find("b")->parent(parent);
    EXPECT_THAT(namesOf(parent.children()), ElementsAre("c", "d", "b"));
    EXPECT_EQ(parent.child(1)->name(), "d");
    EXPECT_EQ(parent.child(3), nullptr);
    EXPECT_THROW(parent.parent(parent.child(0)), ArgumentError);
    EXPECT_THROW(parent.parent(parent), ArgumentError);

    // Children may be destroyed and added during a loop over them.
    std::vector<std::string> visitedNames;
    for (SceneObject& child : parent.children()) {
        visitedNames.push_back(child.name());
        destroy(parent.find("d"));
        SceneObject::make("new", parent);
    }
    EXPECT_THAT(visitedNames, ElementsAre("c", "b"));
}

TEST_F(SceneObjectTest, objectIsLiveOnlyWhileAllItsParentsAreShown) {
    SceneObject& top = SceneObject::make("top");
    SceneObject& middle = SceneObject::make("middle", top);
    SceneObject& bottom = SceneObject::make("bottom", middle);
    bottom.add<CallbackRecorder>();
    CallbackRecorder::takeRecordedCallbacks();
    top.shown(false);
    middle.shown(false);
    top.shown(true);
    EXPECT_TRUE(bottom.shown());
    EXPECT_FALSE(bottom.isLive());
    EXPECT_TRUE(top.collect<CallbackRecorder>().empty());
    EXPECT_EQ(top.collect<CallbackRecorder>(SearchScope::liveAndHidden).size(), 1u);
    bottom.parent(top);
    EXPECT_THAT(CallbackRecorder::takeRecordedCallbacks(), ElementsAre("disabled", "enabled"));
}

TEST_F(SceneObjectTest, componentsAreFoundByTheirClassOrBaseClass) {
    struct Light : Component {};
    struct SpotLight : Light {};
    SceneObject& top = SceneObject::make("top");
    SceneObject& first = SceneObject::make("first", top);
    SceneObject& second = SceneObject::make("second", top);
    SpotLight& nestedLight = SceneObject::make("below", first).add<SpotLight>();
    Light& secondLight = second.add<Light>();
    SpotLight& topLight = top.add<SpotLight>();

    EXPECT_EQ(top.get<Light>(), &topLight);
    EXPECT_EQ(first.get<Light>(), nullptr);
    EXPECT_THROW(first.get<Light>()->enabled(), MissingObjectError);
    EXPECT_EQ(first.getFromSelfOrParents<Light>(), &topLight);
    EXPECT_EQ(&top.getOrAdd<Light>(), &topLight);
    EXPECT_EQ(second.get<Transform>(), &second.transform());
    const SearchResults<Light> lights = top.collect<Light>();
    ASSERT_EQ(lights.size(), 3u);
    EXPECT_EQ(lights[0], &topLight);
    EXPECT_EQ(lights[1], &nestedLight);
    EXPECT_EQ(lights[2], &secondLight);
    EXPECT_EQ(scenes.collect<SpotLight>().size(), 2u);
    topLight.destroy();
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

    SceneObject& otherObject = SceneObject::make("next");
    otherObject.transform().destroy();
    EXPECT_FALSE(otherObject.transform().isDestroyed());
}

/// Code that has waited for a server's answer may add objects to a window that was closed meanwhile.
TEST_F(SceneObjectTest, objectAddedToADestroyedParentIsDestroyedAtOnce) {
    SceneObject& row = SceneObject::make("row");
    row.add<CallbackRecorder>();
    const Handle<SceneObject> movedObject = SceneObject::make("moved");
    SceneObject& window = SceneObject::make("window");
    const Handle<SceneObject> list = SceneObject::make("list", window);
    window.destroy();
    for (const char* caseName : {"objects are added in the frame in which the window was destroyed",
                                 "objects are added one frame later"}) {
        SCOPED_TRACE(caseName);
        CallbackRecorder::takeRecordedCallbacks();
        SceneObject& addedObject = SceneObject::make("made", list);
        addedObject.add<CallbackRecorder>().transform().localPosition({1, 2, 3});
        SceneObject& addedChild = SceneObject::make("below", addedObject);
        SceneObject& copy = row.copy(list);
        if (movedObject) movedObject->parent(list);
        for (const Handle<SceneObject>& object :
             {Handle(addedObject), Handle(addedChild), Handle(copy), movedObject})
            EXPECT_FALSE(object);
        runFrame();
        EXPECT_THAT(CallbackRecorder::takeRecordedCallbacks(), testing::Not(testing::Contains("created")));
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
