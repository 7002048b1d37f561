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

    void add(AnimationPlayer& component) {
        if (!std::exchange(component.isInUpdateList, true)) all.push_back(component);
    }

private:
    AnimationUpdater() { Frame::getInstance().at(FrameMoment::animation, {this, &AnimationUpdater::run}); }

    void run() {
        std::erase_if(all, [](const Handle<AnimationPlayer>& component) {
            if (!component) return true;
            if (!component->isLive()) component->isInUpdateList = false;
            return !component->isLive();
        });
        const float seconds = Clock::getInstance().frameTime();
        // Components that are added in these loops start in the next frame.
        const std::size_t count = all.size();
        for (std::size_t i = 0; i < count; ++i)
            each(i, [seconds](AnimationPlayer& component) { component.pose(seconds); });
        for (std::size_t i = 0; i < count; ++i) each(i, [](AnimationPlayer& component) { component.tell(); });
    }

    template <class Function>
    void each(std::size_t i, const Function& function) {
        const Handle<AnimationPlayer> component = all[i];
        if (!component || !component->isLive()) return;
        guarded("animation", [&] { function(*component); });
    }

    std::vector<Handle<AnimationPlayer>> all;
};

void AnimationPlayer::onEnabled() {
    AnimationUpdater::getInstance().add(*this);
}

void AnimationPlayer::callOnComponents(const std::string& function) {
    for (Component& component : object().getAll<Component>()) {
        guarded(function, [&] { Class::of(component).call(component, function); });
    }
}

}  // namespace engine
