#pragma once

#include "client/login/roles/CareerWindow.h"

namespace client {

class CareerSelectItem;
class CreateRoleStage;
class TextInput;

/// The player chooses one of two careers, whose hero stands behind the window, and types a name or takes a
/// random one. The game server and the scripts handle what follows.
class CreateRoleWindow : public CareerWindow {
public:
    /// Longest name of a role, measured by LanUtil::getStrLen(): a Chinese character counts as two.
    static constexpr std::int32_t MAX_NAME_LEN = 12;

    void dispose() override;

protected:
    void buildShowItem() override;
    void placeControls() override;

private:
    void career(std::int32_t value);
    void onSelectCareer(const engine::Value& value);

    void onRandom(const SceneObject& button);
    void onRandomNameBack(const engine::Value& name);
    /// Returns the character, or 0 if the name of a role can't contain it.
    char32_t OnRoleNameValidate(const std::string& text, int position, char32_t character);

    void onStart(const SceneObject& button) override;
    void onBack(const SceneObject& button) override;
    void onCreateRoleBack(const engine::Value& argument);

    std::shared_ptr<AtlasImage> nameBg;
    std::shared_ptr<TextInput> txtInput;
    std::shared_ptr<AtlasImage> btnRandom;
    std::shared_ptr<CareerSelectItem> careerItem1;
    std::shared_ptr<CareerSelectItem> careerItem2;
    std::shared_ptr<CreateRoleStage> stage;
    std::int32_t gender = 1;
    std::int32_t chosenCareer = 1;
};

}  // namespace client
