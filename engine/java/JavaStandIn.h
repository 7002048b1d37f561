#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"
#include "engine/java/Java.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace engine {

/// Answers Java calls on a machine that has no Java side, and records them. The answers about the battery and
/// the brightness are built in. The application sets all others with setAnswer().
class JavaStandIn : public Permanent {
public:
    static JavaStandIn& getInstance();

    /// The class name that setAnswer() and calls() use for the activity that hosts the game.
    static constexpr const char* activityClassName = "activity";

    struct Call {
        std::string className;
        std::string method;
        /// Java objects are replaced by their class names, so that they can be released.
        std::vector<Value> arguments;
    };
    /// The latest 1000 calls, the oldest first.
    const std::deque<Call>& calls() const { return recordedCalls; }

    using Answer = std::function<Value(JavaObject& target, const std::vector<Value>& arguments)>;
    /// Sets the function that runs when this method is called. It may throw a JavaError. Methods without such
    /// a function return an empty value.
    void setAnswer(const std::string& className, const std::string& method, Answer answer);

    float batteryLevel = 1;       ///< 0 to 1
    int batteryStatus = 5;        ///< Android's number: 2 charging, 3 discharging, 4 not charging, 5 full
    int systemBrightness = 128;   ///< 0 to 255
    float windowBrightness = -1;  ///< from 0 to 1, or -1 to use the system's brightness

private:
    friend class JavaObject;
    JavaStandIn();
    Value call(JavaObject& target, const std::string& method, const std::vector<Value>& arguments);

    std::deque<Call> recordedCalls;
    std::map<std::pair<std::string, std::string>, Answer> answers;
};

}  // namespace engine
