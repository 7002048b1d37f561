#pragma once

#include "engine/core/Error.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace engine {

/// Thrown if a Java method throws an exception or doesn't return the expected object.
class JavaError : public Error {
public:
    using Error::Error;
};

/// An object on the Java side, or a Java class with its static members. The object is released when the last
/// pointer to this JavaObject is destroyed. Main thread only.
class JavaObject : public Shared {
public:
    explicit JavaObject(std::string className) : className(std::move(className)) {}

    /// The arguments may be texts, integers, booleans, Java objects or empty values. The result may also be a
    /// decimal number.
    Value call(const std::string& method, std::vector<Value> arguments = {});
    /// The result is never null, so that another call can follow directly.
    std::shared_ptr<JavaObject> callReturningObject(const std::string& method,
                                                    std::vector<Value> arguments = {});

    Value get(const std::string& field) const;
    void set(const std::string& field, Value value);

    const std::string className;

private:
    friend class JavaStandIn;
    std::map<std::string, Value> fields;
};

/// The bridge to the Java side of Android. On other platforms nothing is called, and call() returns an empty
/// value.
///
///     const auto resolver = java::activity()->callReturningObject("getContentResolver");
///     const auto settings = java::classNamed("android.provider.Settings$System");
///     const Value brightness = settings->call("getInt", {resolver, "screen_brightness"});
namespace java {

/// The activity that hosts the game.
std::shared_ptr<JavaObject> activity();
std::shared_ptr<JavaObject> classNamed(const std::string& name);
std::shared_ptr<JavaObject> create(const std::string& className, std::vector<Value> arguments = {});

/// Runs a task on the activity's own thread, as some Java methods require. The caller doesn't wait for it.
void runOnActivityThread(std::function<void()> task);

}  // namespace java
}  // namespace engine
