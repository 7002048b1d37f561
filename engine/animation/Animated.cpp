#include "engine/animation/Animated.h"

#include "engine/app/Clock.h"
#include "engine/core/Class.h"
#include "engine/core/Log.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <utility>
#include <vector>

namespace engine {

class AnimationStep : public Permanent {
public:
    static AnimationStep& getInstance() {
        static AnimationStep& instance = *new AnimationStep;
        return instance;
    }

    void add(Animated& component) {
        if (!std::exchange(component.isListed, true)) all.push_back(component);
    }

private:
    AnimationStep() { Frame::getInstance().at(Moment::animation, {this, &AnimationStep::run}); }

    void run() {
        std::erase_if(all, [](const Handle<Animated>& component) {
            if (!component) return true;
            if (!component->isLive()) component->isListed = false;
            return !component->isLive();
        });
        const float seconds = Clock::getInstance().frameTime();
        // Components that are added in these loops start in the next frame.
        const std::size_t count = all.size();
        for (std::size_t i = 0; i < count; ++i)
            each(i, [seconds](Animated& component) { component.pose(seconds); });
        for (std::size_t i = 0; i < count; ++i) each(i, [](Animated& component) { component.tell(); });
    }

    template <class Function>
    void each(std::size_t i, const Function& function) {
        const Handle<Animated> component = all[i];
        if (!component || !component->isLive()) return;
        guarded("animation", [&] { function(*component); });
    }

    std::vector<Handle<Animated>> all;
};

void Animated::onEnabled() {
    AnimationStep::getInstance().add(*this);
}

void Animated::callOnComponents(const std::string& function) {
    for (Component& component : object().getAll<Component>()) {
        guarded(function, [&] { Class::of(component).call(component, function); });
    }
}

}  // namespace engine
