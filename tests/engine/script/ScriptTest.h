#pragma once

#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"
#include "engine/script/List.h"
#include "engine/script/State.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

namespace engine::script {

/// A Lua state that reads its scripts from the map `scripts`.
class ScriptTest : public testing::Test {
protected:
    std::map<std::string, std::string> scripts;
    State state{[this](const std::string& name) -> std::optional<std::string> {
        const auto found = scripts.find(name);
        return found == scripts.end() ? std::nullopt : std::optional(found->second);
    }};

    void run(std::string_view text) { state.runCode(text, "test"); }

    /// Runs a script that should fail. Returns its error message without the traceback.
    std::string errorThrownBy(std::string_view text) {
        try {
            run(text);
        } catch (const ScriptError& error) {
            const std::string message = error.what();
            return message.substr(0, message.find("\nstack traceback:"));
        }
        return "no error";
    }
};

}  // namespace engine::script
