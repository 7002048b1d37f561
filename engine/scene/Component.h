#pragma once

#include "engine/core/Callback.h"
#include "engine/scene/Routine.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <type_traits>

namespace engine {

enum class Key : std::int32_t;
class SceneObject;
class Transform;

/// A part of a scene object that does something. Subclasses override the steps that they need, like
/// onUpdate(); the engine calls these in the order in which they stand here. An exception in one step is
/// logged and doesn't stop the others. Main thread only.
///
///     class Floater : public Component {
///     public:
///         float speed = 90;
///
///     protected:
///         void onUpdate() override { transform().turnAround(...); }
///     };
///
///     Floater& floater = lamp.add<Floater>();
class Component : public Tracked {
public:
    /// Stays valid for a function that has just destroyed the object or this component.
    SceneObject& object() const { return *owner; }
    Transform& transform() const;

    /// The component's own switch. It is live only while this is on and its object is live.
    bool enabled() const { return isSwitchedOn; }
    void enabled(bool on);
    bool isLive() const { return isActive && !isDestroyed(); }

    /// From now on every handle to it reads as none, but its running functions finish. onDisabled() and
    /// onDestroyed() follow at the end of the frame. Then its memory is freed. Destroying twice is harmless.
    void destroy();
    /// The same, but onDisabled() and onDestroyed() are called at once.
    void destroyNow();

    /// Runs a routine up to its first wait, and the rest of it in later frames. It waits while the object is
    /// hidden and ends when the component is destroyed. Keep the result to stop it or to wait for it.
    Routine run(Routine routine);

    /// Calls a function of this component after some game time: once, or again and again. Unlike a routine,
    /// this goes on while the object is hidden.
    ///
    ///     callLater(0.5f, &CodeUpdate::gotoAutoUpdate);
    template <class T>
    void callLater(float delay, void (T::*function)()) {
        schedule(delay, -1, {static_cast<T*>(this), function});
    }
    template <class T>
    void callRepeatedly(float delay, float interval, void (T::*function)()) {
        schedule(delay, interval, {static_cast<T*>(this), function});
    }
    template <class T>
    void cancelCalls(void (T::*function)()) {
        cancel({static_cast<T*>(this), function});
    }

    /// Makes a component that belongs to no object yet. To add one to an object, call SceneObject::add().
    template <class T>
    static std::unique_ptr<T> makeAs();

protected:
    /// Called once: inside add() if the object is in a scene, otherwise when it first comes into one. Values
    /// from content are set by then. If the component switches itself off here, onEnabled() and onStarted()
    /// are only called after it is switched on.
    virtual void onCreated() {}
    /// Whenever isLive() changes.
    virtual void onEnabled() {}
    virtual void onDisabled() {}
    /// Called once, at the beginning of the next frame in which the component is live, before any duty. To
    /// wait here, run a routine.
    virtual void onStarted() {}

    // Duties: called again and again while the component is live. They cost nothing unless overridden.
    virtual void onFixedStep() {}
    virtual void onUpdate() {}
    /// After all updates and the animation of the frame, before the drawing.
    virtual void onLateUpdate() {}
    /// For the developers' window: called for each key that went down in this frame, and once without one.
    virtual void onDeveloperWindow(std::optional<Key> /*pressed*/) {}

    // These are also called on components that are switched off.
    virtual void onPaused() {}
    virtual void onResumed() {}
    virtual void onQuit() {}

    /// Called inside destroy(), in the middle of somebody's function. Only for ending what would still be
    /// seen or heard in this frame; it must not run any callbacks.
    virtual void onMarkedDestroyed() {}
    /// At the end of the frame in which it was destroyed, after onDisabled(). Its object and the components
    /// beside it can still be reached through plain references, though every handle reads as none.
    virtual void onDestroyed() {}

private:
    friend class ComponentSteps;
    friend class Routines;
    friend class SceneBuilder;
    friend class SceneObject;

    enum Duty : std::uint8_t { fixedStep, update, lateUpdate, developerWindow, dutyCount };

    /// What is the same for all components of one class.
    struct Kind {
        std::uint8_t duties;  ///< one bit for each that the class overrides
        std::unique_ptr<Component> (*make)();
    };
    template <class T>
    static constexpr std::uint8_t dutiesOf();
    template <class T>
    static const Kind kindOf;

    void schedule(float delay, float interval, VoidCallback function);
    void cancel(const VoidCallback& function);

    std::unique_ptr<Component> takeOut();
    void create();
    /// Updates isLive(), and calls onEnabled() or onDisabled() when that changes.
    void settle();
    /// Marks it as destroyed, and ends its duties, routines and delayed calls.
    void vanish();
    /// Calls onDisabled() and onDestroyed(). True if a list of ComponentSteps still holds the component.
    bool finish();

    enum class Life : std::uint8_t { made, inCreation, created, finished };

    SceneObject* owner = nullptr;
    const Kind* kind = nullptr;
    std::uint8_t duties = 0;  ///< those that it gets now, one bit each
    std::uint8_t listed = 0;  ///< the duty lists that hold it, one bit each
    Life life = Life::made;
    bool isSwitchedOn = true;
    bool isActive = false;
    bool isStarted = false;
    bool isWaitingForStart = false;
    bool hasRoutines = false;  ///< or delayed calls; stays true after they have ended
};

template <class T>
constexpr std::uint8_t Component::dutiesOf() {
    // If T doesn't override onUpdate(), &T::onUpdate is a pointer to a member of Component. If it can't be
    // named here, T overrides it as a private function.
    std::uint8_t duties = 0;
    if constexpr (!requires { requires std::is_same_v<decltype(&T::onFixedStep), void (Component::*)()>; })
        duties |= 1 << fixedStep;
    if constexpr (!requires { requires std::is_same_v<decltype(&T::onUpdate), void (Component::*)()>; })
        duties |= 1 << update;
    if constexpr (!requires { requires std::is_same_v<decltype(&T::onLateUpdate), void (Component::*)()>; })
        duties |= 1 << lateUpdate;
    if constexpr (!requires {
                      requires std::is_same_v<decltype(&T::onDeveloperWindow),
                                              void (Component::*)(std::optional<Key>)>;
                  })
        duties |= 1 << developerWindow;
    return duties;
}

template <class T>
const Component::Kind Component::kindOf{dutiesOf<T>(),
                                        []() -> std::unique_ptr<Component> { return makeAs<T>(); }};

template <class T>
std::unique_ptr<T> Component::makeAs() {
    auto made = std::make_unique<T>();
    made->kind = &kindOf<T>;
    return made;
}

}  // namespace engine
