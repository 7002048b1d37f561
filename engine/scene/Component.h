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

/// A part of a scene object that makes it do something. Subclasses override the steps that they need, which
/// are the virtual functions like onUpdate(). README.md shows their order. An exception in one step is logged
/// and doesn't stop the others. Main thread only.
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
    /// The reference stays valid until the end of the frame, even if the object or component was destroyed.
    SceneObject& object() const { return *owner; }
    Transform& transform() const;

    /// Switches this component on or off. It is live while it is switched on and its object is live, too.
    bool enabled() const { return isEnabled; }
    void enabled(bool on);
    bool isLive() const { return isActive && !isDestroyed(); }

    /// Destroys only this component, in the same way as SceneObject::destroy().
    void destroy();
    /// Like destroy(), but calls onDisabled() and onDestroyed() at once.
    void destroyNow();

    /// Starts a routine: it runs up to its first wait now, and continues in later frames. It pauses while the
    /// object is hidden, and ends when the component is destroyed. Keep the returned Routine to stop it or to
    /// wait for it.
    Routine run(Routine routine);

    /// Calls a function of this component after `delay` seconds of game time: once, or with callRepeatedly()
    /// again and again. Unlike a routine, these calls don't pause while the object is hidden.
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
    static std::unique_ptr<T> makeComponent();

protected:
    /// Called once: inside SceneObject::add() if the object is in a scene, otherwise when the object first
    /// enters one. Values from content files are set by then. If the component switches itself off here,
    /// onEnabled() and onStarted() are only called after it is switched on.
    virtual void onCreated() {}
    /// Called whenever isLive() becomes true or false.
    virtual void onEnabled() {}
    virtual void onDisabled() {}
    /// Called once, at the beginning of the next frame in which the component is live, before its first
    /// onUpdate(). To wait for something here, run a routine.
    virtual void onStarted() {}

    // The repeated steps: they are called again and again while the component is live. One that a class
    // doesn't override costs no time.
    virtual void onFixedStep() {}
    virtual void onUpdate() {}
    /// Called after all onUpdate() and the animation of the frame, before the frame is drawn.
    virtual void onLateUpdate() {}
    /// For windows with tools for developers, see DeveloperWindow. Called once for each key that was pressed
    /// in this frame, and then once without a key.
    virtual void onDeveloperWindow(std::optional<Key> /*pressed*/) {}

    // Called when the window is minimised or shown again, and before the game quits. Components that are
    // switched off are called, too.
    virtual void onPaused() {}
    virtual void onResumed() {}
    virtual void onQuit() {}

    /// Called inside destroy(), to stop at once what the player would still see or hear in this frame. It
    /// must not throw or run callbacks, because the function that has called destroy() is still running.
    virtual void onMarkedDestroyed() {}
    /// Called after onDisabled(), at the end of the frame in which the component was destroyed. Plain
    /// references to its object and to the object's other components are still valid, even if all handles are
    /// empty.
    virtual void onDestroyed() {}

private:
    friend class ComponentSteps;
    friend class Routines;
    friend class SceneBuilder;
    friend class SceneObject;

    enum RepeatedStep : std::uint8_t { fixedStep, update, lateUpdate, developerWindow, repeatedStepCount };

    /// Data that all components of one class share.
    struct Kind {
        std::uint8_t overriddenSteps;  ///< the repeated steps that the class overrides, one bit for each
        std::unique_ptr<Component> (*make)();
    };
    template <class T>
    static constexpr std::uint8_t overriddenStepsOf();
    template <class T>
    static const Kind kindOf;

    void schedule(float delay, float interval, VoidCallback function);
    void cancel(const VoidCallback& function);

    std::unique_ptr<Component> removeFromObject();
    /// Calls onCreated() if that hasn't happened yet.
    void ensureCreated();
    /// Updates isLive(), and calls onEnabled() or onDisabled() when that changes.
    void updateLiveState();
    /// Marks the component as destroyed, and ends its repeated steps, routines and delayed calls.
    void beginDestruction();
    /// Calls onDisabled() and onDestroyed(). Returns true if a list of ComponentSteps still contains the
    /// component.
    bool finishDestruction();

    /// `constructed` means that onCreated() wasn't called yet.
    enum class LifeStage : std::uint8_t { constructed, beingCreated, created, finished };

    SceneObject* owner = nullptr;
    const Kind* kind = nullptr;
    std::uint8_t activeSteps = 0;  ///< the repeated steps that are called at present, one bit for each
    std::uint8_t listedSteps =
        0;  ///< the lists of ComponentSteps that contain this component, one bit for each
    LifeStage lifeStage = LifeStage::constructed;
    bool isEnabled = true;
    bool isActive = false;
    bool isStarted = false;
    bool isWaitingForStart = false;
    bool hasStartedRoutines = false;  ///< whether a routine or delayed call was ever started
};

template <class T>
constexpr std::uint8_t Component::overriddenStepsOf() {
    // If T doesn't override onUpdate(), &T::onUpdate is a pointer to a member of Component. If that
    // expression doesn't compile here, T overrides onUpdate() as a private or protected function.
    std::uint8_t overriddenSteps = 0;
    if constexpr (!requires { requires std::is_same_v<decltype(&T::onFixedStep), void (Component::*)()>; })
        overriddenSteps |= 1 << fixedStep;
    if constexpr (!requires { requires std::is_same_v<decltype(&T::onUpdate), void (Component::*)()>; })
        overriddenSteps |= 1 << update;
    if constexpr (!requires { requires std::is_same_v<decltype(&T::onLateUpdate), void (Component::*)()>; })
        overriddenSteps |= 1 << lateUpdate;
    if constexpr (!requires {
                      requires std::is_same_v<decltype(&T::onDeveloperWindow),
                                              void (Component::*)(std::optional<Key>)>;
                  })
        overriddenSteps |= 1 << developerWindow;
    return overriddenSteps;
}

template <class T>
const Component::Kind Component::kindOf{overriddenStepsOf<T>(),
                                        []() -> std::unique_ptr<Component> { return makeComponent<T>(); }};

template <class T>
std::unique_ptr<T> Component::makeComponent() {
    auto component = std::make_unique<T>();
    component->kind = &kindOf<T>;
    return component;
}

}  // namespace engine
