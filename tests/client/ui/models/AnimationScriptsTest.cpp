#include "engine/EngineClasses.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/scene/Scenes.h"
#include "tests/client/lua/ScriptsTest.h"

#include <gtest/gtest.h>

namespace client {
namespace {

class AnimationScriptsTest : public ScriptsTest {
protected:
    ~AnimationScriptsTest() override { engine::Scenes::getInstance().dispose(); }
};

TEST_F(AnimationScriptsTest, scriptsCanSetTheSpeedAndRepetitionOfAClip) {
    engine::registerEngineClasses();
    engine::SceneObject& door = engine::SceneObject::make("door");
    auto& player = door.add<engine::ClipPlayer>();
    player.states = {{engine::Asset::giveToEngine(std::make_unique<engine::AnimationClip>(
        "open", 1, std::vector<engine::AnimationClip::AnimatedObject>(),
        std::vector<engine::AnimationClip::Event>()))}};
    startScripts(R"(
        function open(door)
            for _, name in ipairs {"OldAnimation", "AnimationClip", "AnimationState"} do require("engine." .. name) end
            local WrapMode = engine.WrapMode
            local animation = door:get "ClipPlayer"
            assert(not animation:play "close" and animation:play("open", engine.PlayMode.all))
            assert(animation:state "close" == nil)
            local state = animation:state "open"
            assert(state.clip.length == 1 and state.speed == 1 and state.wrapMode == WrapMode.loop)
            state.speed, state.wrapMode = 0.5, WrapMode.once
            return state
        end
    )");
    call("open", engine::Handle(door));
    EXPECT_EQ(player.states[0].speed, 0.5f);
    EXPECT_FALSE(player.states[0].loops);
    runFramesFor(1.5);
    EXPECT_TRUE(player.isPlaying());
    runFramesFor(1);
    EXPECT_FALSE(player.isPlaying());
}

}  // namespace
}  // namespace client
