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

/// A part of a scene object that does something. Subclasses override the steps that they need; the engine
/// calls them in the order in which they stand here, and a step that fails ends alone. Main thread only.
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
    /// The object stays readable while a step of its own destroys it.
    SceneObject& object() const { return *owner; }
    Transform& transform() const;

    /// Its own switch. It is live only when its object is live, too.
    bool enabled() const { return isSwitchedOn; }
    void enabled(bool on);
    bool isLive() const { return isActive && !isDestroyed(); }

    /// From now on every handle to it reads as none. Its running functions finish; its last steps and the
    /// freeing follow at the end of the frame. Destroying twice is harmless.
    void destroy();
    /// The last steps come at once.
    void destroyNow();

    /// Runs a routine up to its first wait, then on in the frames to come. It waits while the object is
    /// hidden and ends with the component. Keep what comes back to stop it or to wait for it.
    Routine run(Routine routine);

    /// Calls a function of this component after some game time: once, or again and again. Other than a
    /// routine, it comes while the object is hidden, too.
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

    /// Makes a component of this class, which as yet belongs to no object. For the tree and for class
    /// descriptions.
    template <class T>
    static std::unique_ptr<T> makeAs();

protected:
    /// Inside the call that adds it, or that brings its object in; then with the values from its content. It
    /// may switch itself off here and gets nothing more until it is switched on.
    virtual void onCreated() {}
    /// Whenever isLive() changes.
    virtual void onEnabled() {}
    virtual void onDisabled() {}
    /// Once, at the beginning of the next frame in which it is live, before any duty. One that wants to wait
    /// here runs a routine.
    virtual void onStarted() {}

    // Duties, while it is live. Only those that a class overrides cost anything.
    virtual void onFixedStep() {}
    virtual void onUpdate() {}
    /// After all updates and the animation of the frame, before the drawing.
    virtual void onLateUpdate() {}
    /// Each pass of the developers' window: one for each key that went down, and one without a key.
    virtual void onDeveloperWindow(std::optional<Key> /*pressed*/) {}

    // These come to a disabled one, too.
    virtual void onPaused() {}
    virtual void onResumed() {}
    virtual void onQuit() {}

    /// At the very moment of its destruction, in the middle of somebody's function: for leaving what would
    /// still show it in this frame. Calls nobody.
    virtual void onVanished() {}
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
    /// Tells it when it has become live or has ceased to be.
    void settle();
    /// It gets no duties any more, and all that it runs ends.
    void vanish();
    /// The last steps. Tells whether a list of ComponentSteps still holds it.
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
    bool hasRoutines = false;  ///< or delayed calls, now or once
};

template <class T>
constexpr std::uint8_t Component::dutiesOf() {
    // A function that the class didn't override is still a member of Component. One that can't be named from
    // here was overridden as a private one.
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
