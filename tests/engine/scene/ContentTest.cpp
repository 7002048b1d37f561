#include "engine/core/Class.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/math/Colour.h"
#include "engine/math/Curve.h"
#include "tests/engine/scene/SceneTest.h"

#include <thread>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

enum class Side { left, right };

struct Ring {
    float radius = 1;
    Handle<Transform> centre;
};

class Sound : public Tracked {};

class Lamp : public Component {
public:
    float brightness = 1;
    int count = 3;
    Side side = Side::left;
    std::string text = "default";
    Colour colour;
    Curve curve;
    Vector3 offset;
    std::vector<int> numbers;
    std::vector<Ring> rings;
    Handle<SceneObject> target;
    Handle<Lamp> next;
    Handle<Sound> sound;

    const std::string& label() const { return ownLabel; }
    void label(std::string label) { ownLabel = std::move(label); }
    int digit() const { return ownDigit; }
    void digit(int digit) { ownDigit = std::string("0123456789").at(digit) - '0'; }

    void flicker() { calls.push_back("flicker"); }
    void load(int room) { calls.push_back("room " + std::to_string(room)); }
    void hear(const std::string& text) { calls.push_back(text); }

    std::vector<std::string> calls;

protected:
    void onCreated() override { calls.push_back("created with " + text); }

private:
    std::string ownLabel;
    int ownDigit = 0;
};

class StreetLamp : public Lamp {};

class ContentTest : public SceneTest, protected ReferenceResolver {
protected:
    ContentTest() {
        describe<Ring>("Ring").field<&Ring::radius>("radius").field<&Ring::centre>("centre");
        // It must be possible to describe StreetLamp before its base class.
        describe<StreetLamp, Lamp>("StreetLamp");
        describe<Lamp, Component>("Lamp")
            .field<&Lamp::brightness>("brightness")
            .field<&Lamp::count>("count")
            .field<&Lamp::side>("side")
            .field<&Lamp::text>("text")
            .field<&Lamp::colour>("colour")
            .field<&Lamp::curve>("curve")
            .field<&Lamp::offset>("offset")
            .field<&Lamp::numbers>("numbers")
            .field<&Lamp::rings>("rings")
            .field<&Lamp::target>("target")
            .field<&Lamp::next>("next")
            .field<&Lamp::sound>("sound")
            .property<std::string, &Lamp::label, &Lamp::label>("label")
            .property<int, &Lamp::digit, &Lamp::digit>("digit")
            .method<&Lamp::flicker>("flicker")
            .method<&Lamp::load>("load")
            .method<&Lamp::hear>("hear");
    }

    Tracked* find(std::string_view reference, Filter filter) const override {
        return reference == "click" && filter(clickSound) ? &clickSound : nullptr;
    }

    SceneObject& loadTemplate(std::string_view text) { return scenes.loadTemplate(Json::read(text), *this); }
    Scene& load(const std::string& name, const std::string& objects) {
        return scenes.load(name, Json::read(R"({"objects": [)" + objects + "]}"), *this);
    }

    mutable Sound clickSound;
};

constexpr auto streetTemplate = R"({
    "name": "street", "tag": "Road", "layer": "Actor", "position": [1, 2, 3], "rotation": [0, 90, 0], "scale": [2, 2, 2],
    "components": [
        {"class": "StreetLamp", "brightness": 0.5, "side": 1, "text": "first", "colour": [1, 0, 0],
         "curve": [[0, 1, 0, 0], [1, 5, 0, 0]], "offset": [4, 5, 6], "numbers": [1, 2], "label": "main",
         "target": "street/post", "next": "street/post/bulb", "sound": "click",
         "rings": [{"radius": 2, "centre": "street/post"}, {}]}
    ],
    "children": [
        {"name": "post", "shown": false,
         "children": [{"name": "bulb", "components": [{"class": "Lamp", "enabled": false}]}]}
    ]
})";

void expectAllPropertiesOfStreet(SceneObject& object, const Sound& clickSound) {
    EXPECT_EQ(object.name(), "street");
    EXPECT_EQ(object.tag(), "Road");
    EXPECT_EQ(object.layer(), 9);
    EXPECT_EQ(object.transform().localPosition(), Vector3(1, 2, 3));
    EXPECT_FLOAT_EQ(object.transform().localEuler().y, 90);
    EXPECT_EQ(object.transform().localScale(), Vector3(2, 2, 2));
    EXPECT_FALSE(object.find("post")->shown());

    const Lamp& lamp = *object.get<Lamp>();
    EXPECT_EQ(lamp.brightness, 0.5f);
    EXPECT_EQ(lamp.count, 3);
    EXPECT_EQ(lamp.side, Side::right);
    EXPECT_EQ(lamp.colour, (Colour{1, 0, 0, 1}));
    EXPECT_EQ(lamp.curve.at(1), 5);
    EXPECT_EQ(lamp.offset, Vector3(4, 5, 6));
    EXPECT_THAT(lamp.numbers, ElementsAre(1, 2));
    EXPECT_EQ(lamp.label(), "main");
    EXPECT_EQ(lamp.target, object.find("post"));
    EXPECT_EQ(lamp.next, object.find("post/bulb")->get<Lamp>());
    EXPECT_FALSE(lamp.next->enabled());
    EXPECT_EQ(lamp.sound, &clickSound);
    ASSERT_EQ(lamp.rings.size(), 2u);
    EXPECT_EQ(lamp.rings[0].radius, 2);
    EXPECT_EQ(lamp.rings[0].centre, &object.find("post")->transform());
    EXPECT_EQ(lamp.rings[1].radius, 1);
    EXPECT_FALSE(lamp.rings[1].centre);
}

TEST_F(ContentTest, referencesInACopiedTemplatePointIntoTheCopy) {
    SceneObject& original = loadTemplate(streetTemplate);
    expectAllPropertiesOfStreet(original, clickSound);
    EXPECT_FALSE(original.isLive());
    EXPECT_THAT(original.get<Lamp>()->calls, ElementsAre())
        << "the components of a template must get no callbacks";
    EXPECT_EQ(scenes.find("street"), nullptr);

    SceneObject& parent = SceneObject::make("parent");
    SceneObject& copy = original.copy(parent);
    expectAllPropertiesOfStreet(copy, clickSound);
    EXPECT_EQ(copy.parent(), &parent);
    EXPECT_THAT(copy.get<Lamp>()->calls, ElementsAre("created with first"));
    copy.get<Lamp>()->next = nullptr;
    copy.get<Lamp>()->target = parent;
    EXPECT_EQ(copy.copy().get<Lamp>()->target, &parent)
        << "a reference to an object outside of the copied one must stay the same";

    original.destroy();
    EXPECT_FALSE(original.isDestroyed());
    original.destroyNow();
    EXPECT_TRUE(original.isDestroyed());
    runFrame();
    EXPECT_EQ(scenes.find("parent/street"), &copy);
    EXPECT_THAT(loggedLines, ElementsAre(HasSubstr("template")));
}

TEST_F(ContentTest, invalidPartsOfATemplateAreSkippedAndLogged) {
    SceneObject& object = loadTemplate(R"({
        "name": "lamp", "layer": "Nowhere", "shwon": false, "position": [1, 2],
        "components": [{"class": "Nonsense"}, {"class": "Ring"}, 5,
                       {"class": "Lamp", "brightness": "much", "count": 5000000000, "brigthness": 2, "digit": 10, "text": "good",
                        "next": "lamp/missing", "rings": [{"radius": "wide"}, 7]}],
        "children": ["child", {"name": "child"}]
    })");
    EXPECT_EQ(object.childCount(), 1u);
    EXPECT_EQ(object.get<Lamp>()->text, "good");
    EXPECT_EQ(object.get<Lamp>()->brightness, 1);
    EXPECT_EQ(object.get<Lamp>()->count, 3);
    const char* expectedWarnings[] = {"Nowhere",    "shwon", "position",   "Nonsense",   "Ring",
                                      "components", "child", "brightness", "5000000000", "brigthness",
                                      "missing",    "wide",  "7",          "digit"};
    for (const char* expectedWarning : expectedWarnings)
        EXPECT_THAT(loggedLines, testing::Contains(HasSubstr(expectedWarning)));
    EXPECT_THROW(loadTemplate("[]"), ArgumentError);
    EXPECT_THROW(scenes.load("broken", Json::read("{}"), *this), ArgumentError);
    EXPECT_EQ(scenes.loaded().size(), 1u);
}

TEST_F(ContentTest, aSceneCanBeLoadedOrUnloadedWhileOthersStay) {
    SceneObject& objectOfFirstScene = SceneObject::make("mine");
    Scene& town = load("town", R"({"name": "scene", "components": [{"class": "Lamp"}]}, {"name": "extra"})");
    Scene& newerTown = load("town", R"({"name": "scene"})");
    EXPECT_EQ(scenes.loaded().size(), 3u);
    EXPECT_EQ(scenes.loaded("town"), &town)
        << "of two scenes with the same name, the older one must be found";
    EXPECT_EQ(scenes.loaded("fight"), nullptr);
    EXPECT_EQ(town.roots().size(), 2u);
    EXPECT_EQ(town.roots()[0]->scene(), &town);
    EXPECT_EQ(scenes.find("scene"), town.roots()[0]) << "find() must search the older scene first";

    scenes.active(town);
    SceneObject& newObject = SceneObject::make("made");
    EXPECT_EQ(newObject.scene(), objectOfFirstScene.scene());
    const Handle<SceneObject> movedObject = town.roots()[1];
    movedObject->parent(newObject);
    movedObject->parent(nullptr);
    scenes.unload(town);
    EXPECT_EQ(scenes.loaded("town"), &newerTown);
    EXPECT_EQ(&scenes.active(), objectOfFirstScene.scene().get());
    EXPECT_TRUE(movedObject) << "an object that was moved to another scene must not be unloaded";
    runFrame();
    EXPECT_TRUE(scenes.collect<Lamp>().empty());

    newObject.survivesSceneChange = true;
    const Handle<SceneObject> unloadedObject = objectOfFirstScene;
    Scene& onlyScene =
        scenes.loadAsOnlyScene("login", Json::read(R"({"objects": [{"name": "login"}]})"), *this);
    EXPECT_EQ(scenes.loaded().size(), 1u);
    EXPECT_FALSE(unloadedObject);
    EXPECT_EQ(newObject.scene(), &onlyScene);
    EXPECT_EQ(SceneObject::make("later").scene(), &onlyScene);
    runFrame();
    EXPECT_TRUE(newObject.isLive());
}

TEST_F(ContentTest, classesAndTheirMethodsAreFoundByName) {
    SceneObject& object = SceneObject::make("men");
    const Class* lampClass = Class::findByName("Lamp");
    ASSERT_TRUE(lampClass);
    EXPECT_EQ(Class::findByName("Nonsense"), nullptr) << "no such class";
    EXPECT_EQ(object.get(*lampClass), nullptr) << "the object must have no lamp yet";
    Component& lamp = object.add(*Class::findByName("StreetLamp"));
    EXPECT_EQ(object.get(*lampClass), &lamp);
    EXPECT_EQ(Class::of(lamp).name(), "StreetLamp");
    EXPECT_TRUE(Class::of(lamp).isA(*lampClass));
    EXPECT_NE(&Class::of(lamp), lampClass) << "Class::of() must return the exact class, not its base";
    EXPECT_EQ(&Class::of(lamp), &Class::of<StreetLamp>());

    EXPECT_TRUE(Class::of(lamp).call(lamp, "flicker"));
    EXPECT_TRUE(Class::of(lamp).call(lamp, "load", 3));
    EXPECT_FALSE(Class::of(lamp).call(lamp, "explode"));
    EXPECT_THROW(Class::of(lamp).call(lamp, "load", "three"), ArgumentError);
    EXPECT_THAT(object.get<Lamp>()->calls, ElementsAre("created with default", "flicker", "room 3"));
}

TEST_F(ContentTest, callComponentFunctionFindsTheObjectByItsNameFromAnyThread) {
    Lamp& lamp = SceneObject::make("SDKInterface").add<Lamp>();
    lamp.calls.clear();
    std::thread([] {
        Scenes::callComponentFunction("SDKInterface", "hear", "2;{}");
        Scenes::callComponentFunction("SDKInterface", "explode", "");
        Scenes::callComponentFunction("nobody", "hear", "");
    }).join();
    EXPECT_THAT(lamp.calls, ElementsAre());
    runFrame();
    EXPECT_THAT(lamp.calls, ElementsAre("2;{}"));
    EXPECT_THAT(loggedLines, ElementsAre(HasSubstr("explode"), HasSubstr("nobody")));
}

}  // namespace
}  // namespace engine
