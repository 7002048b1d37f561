#pragma once

#include "client/ui/windows/FullSizeWindow.h"

#include <memory>
#include <string>
#include <vector>

namespace client {

class SimpleComponent;
class UIEffect;

/// Base of the login windows. It shows effects like sparks and mist behind one of the window's controls.
class StartEffectWindow : public FullSizeWindow {
public:
    StartEffectWindow();
    void dispose() override;

protected:
    /// Plays the effects behind this control, if CommonUtil::bShowStartEff() allows them.
    void setOffsetObject(const std::shared_ptr<SimpleComponent>& control);

private:
    struct LoginEffect {
        std::string effectName;
        std::int32_t posX = 0;
        std::int32_t posY = 0;
    };
    std::vector<LoginEffect> effectDatas;
    std::vector<std::shared_ptr<UIEffect>> effectList;
};

}  // namespace client
