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

/// Answers in place of a phone's Java side, on a machine that has none. It remembers what it was asked, and
/// whoever knows the application tells it what to answer. It has a battery and a brightness of its own.
class JavaStandIn : public Permanent {
public:
    static JavaStandIn& getInstance();

    /// What the host activity is called here.
    static constexpr const char* activity = "activity";

    struct Call {
        std::string className;
        std::string method;
        std::vector<Value> arguments;  ///< of objects only the class name, so that they can go
    };
    /// The newest thousand, oldest first.
    const std::deque<Call>& calls() const { return recorded; }

    using Answer = std::function<Value(JavaObject& target, const std::vector<Value>& arguments)>;
    /// From now on this method does this; throw a JavaError for one that fails. A method without an answer
    /// gives none.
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
