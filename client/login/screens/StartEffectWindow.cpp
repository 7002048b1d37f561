#include "client/login/screens/StartEffectWindow.h"

#include "client/core/CommonUtil.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/models/UIEffect.h"

namespace client {

StartEffectWindow::StartEffectWindow() {
    _showClose = false;
    _showBg = false;
    _isModel = false;
    if (!CommonUtil::bShowStartEff()) return;
    const std::int32_t halfHeight = MainWinDefine::DEFAULT_H_HEIGHT;
    effectDatas = {{"hgb_loginui_01", 0, 250 - halfHeight},
                   {"hgb_loginui_02", 0, halfHeight - 300},
                   {"hgb_loginui_03", 0, halfHeight - 300}};
}

void StartEffectWindow::setOffsetObject(const std::shared_ptr<SimpleComponent>& control) {
    for (const LoginEffect& data : effectDatas) {
        effectList.push_back(UICreate::createUIEffect(content, "/effects/scsEffects/" + data.effectName,
                                                      data.effectName, data.posX, data.posY));
        effectList.back()->SetRenderQueue(control, -2, UIEffect::NormalSort, false);
    }
}

void StartEffectWindow::dispose() {
    for (const auto& effect : effectList) effect->dispose();
    effectList.clear();
    FullSizeWindow::dispose();
}

}  // namespace client
