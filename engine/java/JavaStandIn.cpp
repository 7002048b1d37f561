#include "engine/java/JavaStandIn.h"

#include "engine/core/Log.h"

namespace engine {
namespace {

constexpr std::size_t maxRecordedCalls = 1000;

Value objectToClassName(const Value& argument) {
    const auto object = argument.asShared<JavaObject>();
    return object ? Value(object->className) : argument;
}

std::string textArgument(const std::vector<Value>& arguments, std::size_t index) {
    return index < arguments.size() ? arguments[index].text() : "";
}

}  // namespace

JavaStandIn& JavaStandIn::getInstance() {
    static JavaStandIn& instance = *new JavaStandIn;
    return instance;
}

JavaStandIn::JavaStandIn() {
    const auto answerWithObject = [](const char* className) {
        return [className](JavaObject&, const std::vector<Value>&) {
            return Value(make<JavaObject>(className));
        };
    };

    setAnswer(activityClassName, "getContentResolver", answerWithObject("android.content.ContentResolver"));
    setAnswer("android.provider.Settings$System", "getInt",
              [this](JavaObject&, const std::vector<Value>& arguments) {
                  if (textArgument(arguments, 1) != "screen_brightness")
                      throw JavaError("SettingNotFoundException");
                  return Value(systemBrightness);
              });

    setAnswer(activityClassName, "getWindow", answerWithObject("android.view.Window"));
    setAnswer("android.view.Window", "getAttributes", [this](JavaObject&, const std::vector<Value>&) {
        auto attributes = make<JavaObject>("android.view.WindowManager$LayoutParams");
        attributes->set("screenBrightness", windowBrightness);
        return Value(attributes);
    });
    setAnswer("android.view.Window", "setAttributes",
              [this](JavaObject&, const std::vector<Value>& arguments) {
                  const auto attributes = arguments.at(0).asShared<JavaObject>();
                  if (!attributes) throw JavaError("NullPointerException");
                  const auto newBrightness =
                      static_cast<float>(attributes->get("screenBrightness").asDouble().value_or(-1));
                  // A desktop can't change its brightness, so the new value is only logged.
                  if (newBrightness != windowBrightness)
                      log::info("phone: the brightness is {} now", newBrightness);
                  windowBrightness = newBrightness;
                  return Value();
              });

    // Android keeps the latest broadcast about the battery, and registerReceiver() returns it at once.
    setAnswer(activityClassName, "registerReceiver", answerWithObject("android.content.Intent"));
    setAnswer("android.content.Intent", "getIntExtra",
              [this](JavaObject&, const std::vector<Value>& arguments) {
                  const std::string name = textArgument(arguments, 0);
                  if (name == "level") return Value(static_cast<int>(batteryLevel * 100));
                  if (name == "scale") return Value(100);
                  if (name == "status") return Value(batteryStatus);
                  return arguments.at(1);
              });
}

void JavaStandIn::setAnswer(const std::string& className, const std::string& method, Answer answer) {
    answers[{className, method}] = std::move(answer);
}

Value JavaStandIn::call(JavaObject& target, const std::string& method, const std::vector<Value>& arguments) {
    Call recordedCall{target.className, method, {}};
    for (const Value& argument : arguments) recordedCall.arguments.push_back(objectToClassName(argument));
    recordedCalls.push_back(std::move(recordedCall));
    if (recordedCalls.size() > maxRecordedCalls) recordedCalls.pop_front();

    const auto found = answers.find({target.className, method});
    if (found == answers.end()) return {};
    const Answer answer = found->second;  // a copy, because the call may set another answer
    return answer(target, arguments);
}

}  // namespace engine
