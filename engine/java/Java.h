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

/// An exception of the Java side, with its text.
class JavaError : public Error {
public:
    using Error::Error;
};

/// An object of the Java side, or a class with its static members. It is given back to Java as soon as nobody
/// holds it, also when a call throws. Main thread only.
class JavaObject : public Shared {
public:
    explicit JavaObject(std::string className) : className(std::move(className)) {}

    /// Arguments: texts, whole numbers, booleans, Java objects or none. Results may also be decimal numbers.
    Value call(const std::string& method, std::vector<Value> arguments = {});
    /// For a result that is an object: never null, so that calls can follow one another.
    std::shared_ptr<JavaObject> callForObject(const std::string& method, std::vector<Value> arguments = {});

    Value get(const std::string& field) const;
    void set(const std::string& field, Value value);

    const std::string className;

private:
    friend class JavaStandIn;
    std::map<std::string, Value> fields;
};

/// The bridge to the Android side. On other platforms nothing is called, and every answer is none.
///
///     const auto resolver = java::activity()->callForObject("getContentResolver");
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
