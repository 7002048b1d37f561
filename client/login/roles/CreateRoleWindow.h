#pragma once

#include "client/login/roles/CareerWindow.h"

namespace client {

class CareerSelectItem;
class CreateRoleStage;
class TextInput;

/// Makes a new role: one of two careers, whose hero stands behind the window, and a name, typed or by chance.
/// What follows is up to the game server and the scripts.
class CreateRoleWindow : public CareerWindow {
public:
    /// Weighted, see LanUtil::getStrLen().
    static constexpr std::int32_t MAX_NAME_LEN = 12;

    void dispose() override;

protected:
    void buildShowItem() override;
    void place() override;

private:
    void career(std::int32_t value);
    void onSelectCareer(const engine::Value& value);

    void onRandom(const SceneObject& button);
    void onRandomNameBack(const engine::Value& name);
    /// The character, or 0 if names can't contain it.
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
    std::int32_t _career = 1;
};

}  // namespace client
