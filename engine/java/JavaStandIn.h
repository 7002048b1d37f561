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

/// Answers in place of a phone's Java side, on a machine that has none. It records all calls. The application
/// sets what it answers, except for the battery and the brightness.
class JavaStandIn : public Permanent {
public:
    static JavaStandIn& getInstance();

    /// The class name of the activity that hosts the game.
    static constexpr const char* activity = "activity";

    struct Call {
        std::string className;
        std::string method;
        std::vector<Value> arguments;  ///< of an object only its class name, so that it can be released
    };
    /// The newest thousand, oldest first.
    const std::deque<Call>& calls() const { return recorded; }

    using Answer = std::function<Value(JavaObject& target, const std::vector<Value>& arguments)>;
    /// Sets what this method does from now on. It may throw a JavaError. Methods without an answer return
    /// none.
    void answer(const std::string& className, const std::string& method, Answer answer);

    float batteryLevel = 1;       ///< 0 to 1
    int batteryStatus = 5;        ///< as Android counts: 2 charging, 3 discharging, 4 not charging, 5 full
    int systemBrightness = 128;   ///< 0 to 255
    float windowBrightness = -1;  ///< 0 to 1; -1 follows the system

private:
    friend class JavaObject;
    JavaStandIn();
    Value call(JavaObject& target, const std::string& method, const std::vector<Value>& arguments);

    std::deque<Call> recorded;
    std::map<std::pair<std::string, std::string>, Answer> answers;
};

}  // namespace engine
