#include "engine/java/Java.h"

#include "engine/app/Platform.h"
#include "engine/core/MainThread.h"
#include "engine/java/JavaStandIn.h"

namespace engine {

Value JavaObject::call(const std::string& method, std::vector<Value> arguments) {
    if (platform() != Platform::android) return {};
    return JavaStandIn::getInstance().call(*this, method, arguments);
}

std::shared_ptr<JavaObject> JavaObject::callReturningObject(const std::string& method,
                                                            std::vector<Value> arguments) {
    if (auto object = call(method, std::move(arguments)).asShared<JavaObject>()) return object;
    if (platform() == Platform::android) throw JavaError("{}.{} gave no object", className, method);
    return make<JavaObject>("none");
}

Value JavaObject::get(const std::string& field) const {
    const auto found = fields.find(field);
    return found == fields.end() ? Value() : found->second;
}

void JavaObject::set(const std::string& field, Value value) {
    fields[field] = std::move(value);
}

namespace java {

std::shared_ptr<JavaObject> activity() {
    return make<JavaObject>(JavaStandIn::activityClassName);
}

std::shared_ptr<JavaObject> classNamed(const std::string& name) {
    return make<JavaObject>(name);
}

std::shared_ptr<JavaObject> create(const std::string& className, std::vector<Value> arguments) {
    auto object = make<JavaObject>(className);
    object->call("new", std::move(arguments));
    return object;
}

void runOnActivityThread(std::function<void()> task) {
    // JavaStandIn has no thread for the activity, so the main thread runs the task later.
    if (platform() == Platform::android) mainThread::post(std::move(task));
}

}  // namespace java
}  // namespace engine
