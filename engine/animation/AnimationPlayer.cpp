#include "engine/animation/AnimationPlayer.h"

#include "engine/app/Clock.h"
#include "engine/core/Class.h"
#include "engine/core/Log.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <utility>
#include <vector>

namespace engine {

class AnimationUpdater : public Permanent {
public:
    static AnimationUpdater& getInstance() {
        static AnimationUpdater& instance = *new AnimationUpdater;
        return instance;
    }

    void add(AnimationPlayer& player) {
        if (!std::exchange(player.isInUpdateList, true)) players.push_back(player);
    }

private:
    AnimationUpdater() {
        Frame::getInstance().addCallback(FrameMoment::animation, {this, &AnimationUpdater::updatePlayers});
    }

    void updatePlayers() {
        std::erase_if(players, [](const Handle<AnimationPlayer>& player) {
            if (!player) return true;
            if (!player->isLive()) player->isInUpdateList = false;
            return !player->isLive();
        });
        const float seconds = Clock::getInstance().frameTime();
        // Players that are added in these loops start in the next frame.
        const std::size_t count = players.size();
        for (std::size_t i = 0; i < count; ++i)
            callIfLive(i, [seconds](AnimationPlayer& player) { player.updatePose(seconds); });
        for (std::size_t i = 0; i < count; ++i)
            callIfLive(i, [](AnimationPlayer& player) { player.callEventFunctions(); });
    }

    template <class Function>
    void callIfLive(std::size_t i, const Function& function) {
        const Handle<AnimationPlayer> player = players[i];
        if (!player || !player->isLive()) return;
        runGuarded("animation", [&] { function(*player); });
    }

    std::vector<Handle<AnimationPlayer>> players;
};

void AnimationPlayer::onEnabled() {
    AnimationUpdater::getInstance().add(*this);
}

void AnimationPlayer::callOnComponents(const std::string& function) {
    for (Component& component : object().getAll<Component>()) {
        runGuarded(function, [&] { Class::of(component).call(component, function); });
    }
}

}  // namespace engine
