#include "client/ui/windows/OperateAlerItem.h"

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/MainWinDefine.h"
#include "client/ui/windows/OperateAlert.h"
#include "engine/app/Clock.h"

namespace client {
namespace {

constexpr std::int32_t toastSpacing = 57;
constexpr std::int32_t riseDistance =
    50;  // how far a toast rises while it appears, and again while it disappears
constexpr std::int32_t maxVisibleToasts = 4;
constexpr const char* backgroundSprite = "ui_common_black80";
constexpr std::int32_t toastHeight = 48;
constexpr std::int32_t toastTextX = 22;

// Durations in seconds.
constexpr double SHOW_TIME = 0.2;     // the fade-in
constexpr double SHOWING_TIME = 1.3;  // from the start of the fade-in to the start of the fade-out
constexpr double HIDE_TIME = 0.2;     // the fade-out
constexpr double DELAY = SHOWING_TIME + HIDE_TIME;

}  // namespace

void OperateAlerItem::buildShowItem() {
    name("OperateAlerItem");
    txt = UICreate::createLabel(content, "", 0, 0, 100, 30, 24);
    txt->name("txt");
    txt->overflowMethod(engine::Label::Overflow::shrink);
    txt->setDepth(2);
    bgSp = UICreate::createUIAtlasImage(content, "commonAtlas", backgroundSprite, 0, 0,
                                        MainWinDefine::V_width, toastHeight);
    bgSp->name("txtBG");
    bgSp->pivot(engine::Pivot::centre);
    bgSp->setDepth(1);
}

void OperateAlerItem::setData(const MsgStruct& toast, std::int32_t startX, std::int32_t startY,
                              double showTime) {
    const bool isAtBottomLeft = toast.showpos == OperateAlert::LEFT_BUTTOM_POS;
    txt->text(toast.msg);
    txt->pivot(isAtBottomLeft ? engine::Pivot::left : engine::Pivot::centre);
    txt->fontSize(isAtBottomLeft ? 22 : 24);
    txt->setLocation(toastTextX, 0);
    // A text that is too long for the line is drawn smaller, in several lines.
    const std::int32_t maxHalfWidth = MainWinDefine::safeHalfWidth() - toastTextX - 16;
    txt->SetDimensions(isAtBottomLeft ? maxHalfWidth - startX : 2 * maxHalfWidth, toastHeight);
    txt->applyGradient(isAtBottomLeft ? 1 : 0);
    txt->effectStyle(isAtBottomLeft ? 3 : 0);
    if (isAtBottomLeft) {
        txt->gradientTop(toast.topColor);
        txt->gradientBottom(toast.bottomColor);
        txt->effectColorStr(toast.effectColor);
        txt->setEffectDistance(1, 1);
    }
    bgSp->setEnable(!toast.bgStyle.empty());
    if (!toast.bgStyle.empty()) {
        bgSp->setAltas("commonAtlas", toast.bgStyle);
        bgSp->SetDimensions(MainWinDefine::V_width, toastHeight);
    }
    _showTime = showTime;
    startPosX = startX;
    _startPos = startY;
    _curPos = startY - riseDistance;
    updateAlpha(0);
    setLocation(static_cast<float>(startX), static_cast<float>(_curPos));
}

void OperateAlerItem::update(std::int32_t index) {
    const double now = engine::Clock::getInstance().realSeconds();
    if (index >= maxVisibleToasts && now - _showTime < SHOWING_TIME) _showTime = now - SHOWING_TIME;
    const double elapsedSeconds = now - _showTime;
    const bool isFadingOut = elapsedSeconds >= SHOWING_TIME;
    const std::int32_t targetY = _startPos + index * toastSpacing + (isFadingOut ? riseDistance : 0);
    if (elapsedSeconds < SHOW_TIME)
        updateAlpha(static_cast<float>(elapsedSeconds / SHOW_TIME));
    else
        updateAlpha(isFadingOut ? static_cast<float>(1 - (elapsedSeconds - SHOWING_TIME) / HIDE_TIME) : 1);
    _curPos =
        static_cast<std::int32_t>(static_cast<float>(_curPos) + static_cast<float>(targetY - _curPos) * 0.2f);
    setLocation(static_cast<float>(startPosX), static_cast<float>(_curPos));
}

void OperateAlerItem::updateAlpha(float value) {
    txt->alpha(value);
    bgSp->alpha(value);
}

bool OperateAlerItem::isEnd() const {
    return engine::Clock::getInstance().realSeconds() - _showTime > DELAY;
}

}  // namespace client
