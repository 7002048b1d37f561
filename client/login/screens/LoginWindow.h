#pragma once

#include "client/login/screens/StartEffectWindow.h"

#include <memory>
#include <string>

namespace client {

class TextField;
class TextInput;

/// The developers' login, used if there is no platform SDK. It accepts any name of Latin letters, digits
/// and "_", and on Windows also the address of a gateway, which skips the server selection. Passwords and
/// keys are neither stored nor logged.
class LoginWindow final : public StartEffectWindow {
protected:
    void buildShowItem() override;

private:
    std::shared_ptr<AtlasImage> addSprite(const SceneObject& parent, const std::string& name,
                                          const std::string& sprite, std::int32_t x, std::int32_t y,
                                          std::int32_t w, std::int32_t h, std::int32_t depth);
    std::shared_ptr<TextField> addLabel(const SceneObject& parent, const std::string& name,
                                        std::int32_t textId, std::int32_t x, std::int32_t y);
    std::shared_ptr<TextInput> addInput(const SceneObject& parent, const std::string& name,
                                        const std::string& text, std::int32_t x, std::int32_t y);

    char32_t OnNameValidate(const std::string& text, int position, char32_t character);
    void onCustomClick(const SceneObject& button);
    /// Adds a text input with a label to `parent`. `textId` is the id of the label's text. `settingKey` is
    /// the name of the stored setting that the input shows at first; it may be empty.
    std::shared_ptr<TextInput> CreateTest(const SceneObject& parent, const std::string& name, std::int32_t y,
                                          std::int32_t textId, const std::string& settingKey);
    void onStartClick(const SceneObject& button);
    void connectToCustomServer(const std::string& userId);

    std::shared_ptr<TextInput> lblLoginId;

    SceneObject customServerForm;  // the form for a gateway's address; null until it is opened
    std::shared_ptr<TextInput> ipInput;
    std::shared_ptr<TextInput> portInput;
    std::shared_ptr<TextInput> serverInput;
    std::shared_ptr<TextInput> signInput;
    std::shared_ptr<TextInput> secretKeyInput;
};

}  // namespace client
