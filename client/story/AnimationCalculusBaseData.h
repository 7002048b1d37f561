#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace client {

enum class AnimationCalculusRunState : std::int32_t { Ready = 0, BeforeRunWait = 1, Run = 2, End = 3 };

/// A part of an animation sequence, or all of it.
class IAnimationCalculusBaseData {
public:
    /// Paths, each with its LoadFileType.
    using PreLoadRes = std::vector<std::pair<std::string, std::int32_t>>;

    virtual ~IAnimationCalculusBaseData() = default;

    /// The files that it will need.
    virtual PreLoadRes getPreLoadRes() const = 0;
    /// Every fixed step.
    virtual void onEnterFrame() = 0;
    /// Ends it, also while it loads. It doesn't call back any more.
    virtual void dispose() = 0;
};

/// What the sequence and its sections have in common: a row of a table that plays once, and tells when it is
/// done.
class AnimationCalculusBaseData : public engine::Shared, public IAnimationCalculusBaseData {
public:
    const std::int32_t id;

    /// The callback comes at the end, and may come before this returns.
    virtual void startAnimation(const engine::VoidCallback& callback);

protected:
    using RunState = AnimationCalculusRunState;

    /// The name is that of the class, for the log.
    AnimationCalculusBaseData(const char* name, std::int32_t id) : id(id), name(name) {}

    virtual void doNextAnimation();
    void log(const std::string& text) const;

    const char* const name;
    RunState runState = RunState::BeforeRunWait;
    engine::VoidCallback _voidCallback;
};

}  // namespace client
