#include "client/story/ChangeBgBehaviour.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/story/TimeLineUtil.h"
#include "client/ui/windows/MainWinDefine.h"
#include "engine/math/Rounding.h"

#include <utility>

namespace client {
namespace {

constexpr const char* backgroundOwnerTag = "Image";
/// This background is always as wide as the screen. All others cover the whole screen.
constexpr const char* screenWideBackgroundId = "30004";

/// The size at which a picture of these proportions covers the whole screen. Width and height are one unit
/// larger, so that no gap is visible at the edges.
std::pair<int, int> sizeCoveringScreen(float width, float height) {
    const int w = MainWinDefine::V_width, h = MainWinDefine::V_height;
    const int heightAtFullWidth = engine::truncated(height / width * static_cast<float>(w));
    if (heightAtFullWidth >= h) return {w + 1, heightAtFullWidth + 1};
    return {engine::truncated(width / height * static_cast<float>(h)) + 1, h + 1};
}

}  // namespace

void ChangeBgBehaviour::onFrame(const engine::ClipTime& /*clip*/) {
    if (m_FirstFrameHappened) return;
    trackBinding = TimeLineUtil::getInstance().component<engine::Picture>("winBg");
    if (!trackBinding) return;
    m_FirstFrameHappened = true;
    requestNumber = ++lastRequestNumber;
    imageUrl = "/images/plot/ui_plot_" + bgID + "_bg.jpg";
    LoadManager::getInstance().LoadImg(imageUrl, {this, &ChangeBgBehaviour::onImageLoaded},
                                       {.priority = 98, .keepTime = 0});
}

void ChangeBgBehaviour::onImageLoaded(LoadRequest& lr, const engine::Value& /*param*/) {
    if (lr.url() != imageUrl) return;  // the cut-scene ended before the picture was loaded
    if (trackBinding && requestNumber > lastShownRequestNumber) {
        res = HeldFile<TextureLoadParam>(lr, backgroundOwnerTag);
        if (res && res->texture2d()) showBackground();
    }
    MsgUtil::callFunc(EventsDefine::PLOTWINDOW_BG_LOADED, lr.url());
}

void ChangeBgBehaviour::showBackground() {
    lastShownRequestNumber = requestNumber;
    trackBinding->texture(res->texture2d());
    coverScreen();
    trackBinding->object().shown(true);
    MsgUtil::addEventListener(EventNames::SCREEN_RESIZE, {this, &ChangeBgBehaviour::onScreenResize});
}

void ChangeBgBehaviour::coverScreen() const {
    const engine::Texture& texture = *res->texture2d();
    if (bgID == screenWideBackgroundId) {
        trackBinding->size(MainWinDefine::bgWidth, MainWinDefine::bgWidth * 1080 / 1920);
    } else {
        const auto [w, h] =
            sizeCoveringScreen(static_cast<float>(texture.width()), static_cast<float>(texture.height()));
        trackBinding->size(w, h);
    }
}

void ChangeBgBehaviour::onScreenResize(const engine::Value& /*argument*/) {
    if (isShown()) coverScreen();
}

/// True while the picture of this clip is the background. The story window may have set another picture.
bool ChangeBgBehaviour::isShown() const {
    return trackBinding && res && res->texture2d() && trackBinding->texture() == res->texture2d();
}

void ChangeBgBehaviour::onDestroyed() {
    clearRes(true);
}

void ChangeBgBehaviour::clearRes(bool removeNow) {
    if (!imageUrl.empty())
        LoadManager::getInstance().removeLoad(std::exchange(imageUrl, ""),
                                              {this, &ChangeBgBehaviour::onImageLoaded});
    MsgUtil::removeEventListener(EventNames::SCREEN_RESIZE, {this, &ChangeBgBehaviour::onScreenResize});
    if (isShown()) trackBinding->texture(nullptr);
    trackBinding = nullptr;
    res.giveBack(removeNow);
}

}  // namespace client
