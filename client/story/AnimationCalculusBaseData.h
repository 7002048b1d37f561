#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace client {

enum class AnimationCalculusRunState : std::int32_t { Ready = 0, BeforeRunWait = 1, Run = 2, End = 3 };

/// The functions that an animation sequence and its sections have in common.
class IAnimationCalculusBaseData {
public:
    /// Paths of files, each with its LoadFileType.
    using PreLoadFiles = std::vector<std::pair<std::string, std::int32_t>>;

    virtual ~IAnimationCalculusBaseData() = default;

    /// The files that must be loaded to play this sequence or section.
    virtual PreLoadFiles getPreLoadRes() const = 0;
    /// Called in every fixed step.
    virtual void onEnterFrame() = 0;
    /// Ends this sequence or section, even while it is loading. Its callback isn't called after that.
    virtual void dispose() = 0;
};

/// Base class of animation sequences and of their sections. Each of them is defined by a row of a table,
/// plays once, and calls back at its end.
class AnimationCalculusBaseData : public engine::Shared, public IAnimationCalculusBaseData {
public:
    const std::int32_t id;

    /// Calls `callback` at the end of the animation, possibly before this function returns.
    virtual void startAnimation(const engine::VoidCallback& callback);

protected:
    using RunState = AnimationCalculusRunState;

    /// `name` is the name of the class, for the log.
    AnimationCalculusBaseData(const char* name, std::int32_t id) : id(id), name(name) {}

    virtual void doNextAnimation();
    void log(const std::string& text) const;

    const char* const name;
    RunState runState = RunState::BeforeRunWait;
    engine::VoidCallback _voidCallback;
};

}  // namespace client
