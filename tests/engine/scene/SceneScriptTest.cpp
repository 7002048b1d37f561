#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"
#include "engine/script/State.h"
#include "tests/engine/scene/SceneTest.h"

namespace engine {
namespace {

class SceneScriptTest : public SceneTest {
protected:
    SceneScriptTest() {
        const script::Module rootModule(state.lua());
        for (const auto bind : {bindTracked, bindSceneObject, bindTransform, bindTween}) bind(rootModule);
    }

    script::State state{[](const std::string&) { return std::nullopt; }};
};

TEST_F(SceneScriptTest, objectsThatScriptsAddToADestroyedWindowAreDestroyed) {
    state.runCode(R"(
        window, row = SceneObject.make "window", SceneObject.make "row"
        assert(SceneObject.make("list", window).parent == window)
        window:destroy()
        assert(SceneObject.make("late", window) == nil and row:copy(window) == nil)
        calls = 0
        Tween.number(0, 1, 1, function() calls = calls + 1 end, window)
        row:setParent(window)
    )",
                  "test");
    runFrame();
    EXPECT_TRUE(scenes.loaded()[0]->roots().empty());
    state.runCode(R"(
        assert(calls == 0)
        assert(SceneObject.make("top", nil).parent == nil and SceneObject.make("top"):copy().parent == nil)
    )",
                  "test");
    EXPECT_EQ(scenes.loaded()[0]->roots().size(), 3u);
}

}  // namespace
}  // namespace engine
