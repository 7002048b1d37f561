#include "client/ui/windows/LoadingScreenWindow.h"

#include "client/config/ConfigManager.h"
#include "client/config/LanUtil.h"
#include "client/config/LangDefine.h"
#include "client/config/tables/LoadingTipsConfigData.h"
#include "client/config/views/LuaConfigUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/resource/UrlManager.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/ProgressBar.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/app/Clock.h"
#include "engine/core/Number.h"
#include "engine/core/Random.h"
#include "engine/ui/Panel.h"

namespace client {
namespace {

constexpr const char* pictureFolder = "/images/loading/";
constexpr const char* defaultBackground = "ui_notice_bj.png";

constexpr std::int32_t firstLoadingTextId = 30;  // "loading"; the next three add one to three dots
constexpr std::int32_t loadingTextCount = 4;
constexpr std::int32_t unpackingTextId = 37;

constexpr float invisibleAlpha = 0.001f;  // invisible, but the window already blocks presses
constexpr double maxHiddenSeconds = 1;

}  // namespace

LoadingScreenWindow::LoadingScreenWindow() {
    _showClose = false;
    _isAutomatic = true;
    _isFullSizeWin = true;
    _neverHide = true;
    _layer = MainWinDefine::MAX_TOP_WINDOW_LAYER;
}

bool LoadingScreenWindow::isWaitingForPicture() {
    const auto shownWindow = WindowMananger::getInstance().getShowWindow(WindowDefine::LoadingScreenWindow);
    const auto window = dynamic_cast<const LoadingScreenWindow*>(shownWindow.operator->());
    return window && !(window->contentPanel && window->contentPanel->alpha() == 1);
}

std::shared_ptr<TextField> LoadingScreenWindow::addLabel(const char* name, std::int32_t w, std::int32_t h,
                                                         std::int32_t fontSize) {
    auto label = UICreate::createLabel(content, "", 0, 0, w, h, fontSize);
    label->name(name);
    label->pivot(engine::Pivot::centre);
    label->effectStyle(3);
    label->effectColorStr("4278390834");
    label->setEffectDistance(1, 1);
    label->setDepth(5);
    return label;
}

void LoadingScreenWindow::buildShowItem() {
    FullSizeWindow::buildShowItem();
    clickMaskSp = UICreate::createUIAtlasImage(content, "commomAtlas", "ui_black10", 0, 0, 0, 0);
    clickMaskSp->setDepth(-10);
    clickMaskSp->alpha(0.01f);
    clickMaskSp->clickSound.clear();
    clickMaskSp->checkListener();  // so that a press reaches nothing behind it

    tipsTxt = addLabel("tipsTxt", 830, 30, 24);
    tipsTxt->alignment(2);
    tipsTxt->overflowMethod(engine::Label::Overflow::shrink);
    tipsInfoTxt = addLabel("tipsInfoTxt", 500, 20, 20);
    tipsInfoTxt->pivot(engine::Pivot::lowerLeft);
    tipsInfoTxt->overflowMethod(engine::Label::Overflow::resizeHeight);
    tipsInfoTxt->alignment(3);
    proTxt = addLabel("proTxt", 830, 30, 24);
    proTxt->pivot(engine::Pivot::bottom);  // a long text grows upwards
    proTxt->overflowMethod(engine::Label::Overflow::resizeHeight);
    proTxt->alignment(2);
    proTxt2 = addLabel("proTxt2", 100, 30, 24);
    proTxt2->alignment(2);
    loopTxt = addLabel("loopTxt", 830, 30, 24);
    loopTxt->overflowMethod(engine::Label::Overflow::resizeFreely);
    loopTxt->text(LangDefine::getValue(unpackingTextId));
    loadingTxt = addLabel("loadingTxt", 100, 30, 24);
    loadingTxt->pivot(engine::Pivot::left);
    loadingTxt->overflowMethod(engine::Label::Overflow::resizeFreely);
    loadingTxt->effectStyle(2);
    loadingTxt->effectColorStr("4278190080");
    loadingTxt->text(LangDefine::getValue(firstLoadingTextId));

    pb = UICreate::createProgressBar(content, "loginAtlas", "ui_plot_jindudi", "loginAtlas",
                                     "ui_plot_jindutiao", 0, 0, MainWinDefine::V_width, 6);
    pb->setDepth(3);
    pb->setText("");
    pb->setBarOffset(4, 0);

    for (const auto& label : {proTxt, proTxt2, loopTxt, loadingTxt}) label->setEnable(false);
    pb->setEnable(false);
    onScreenResize({});
    contentPanel->alpha(invisibleAlpha);
    showDeadline = engine::Clock::getInstance().realSeconds() + maxHiddenSeconds;
    MsgUtil::addEventListener(EventNames::FIEL_VERSION_LOADED,
                              {this, &LoadingScreenWindow::onFielVersionLoaded});
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    timers.add("OnLoadingTxtChange", 0.5f, {this, &LoadingScreenWindow::OnLoadingTxtChange},
               {.runsWhilePaused = true});
    timers.add("OnCheckUpdate", 0.01f, {this, &LoadingScreenWindow::OnCheckUpdate},
               {.runsWhilePaused = true});
}

void LoadingScreenWindow::onScreenResize(const engine::Value& argument) {
    FullSizeWindow::onScreenResize(argument);
    const std::int32_t width = MainWinDefine::V_width;
    const auto right = static_cast<float>(MainWinDefine::safeHalfWidth());
    const auto bottom = static_cast<float>(-MainWinDefine::V_height / 2);
    clickMaskSp->SetDimensions(width + 100, MainWinDefine::V_height + 100);
    tipsTxt->setLocation(0, bottom + 92);
    tipsInfoTxt->setLocation(right - 570, bottom + 118);  // above the tip
    proTxt->setLocation(0, bottom + 54);
    proTxt2->setLocation(right - 100, bottom + 69);
    loopTxt->setLocation(0, bottom + 69);
    loadingTxt->setLocation(right - 170, bottom + 25);
    pb->SetDimensions(width, 6);
    pb->setLocation(0, bottom + 35);
}

/// Loads the background again, because the new file list may have a newer version of it.
void LoadingScreenWindow::onFielVersionLoaded(const engine::Value& /*argument*/) {
    const std::string url = imgBg->url();
    if (url.empty()) return;
    imgBg->setUrl("");
    LanUtil::returnLoadResByUrl(url, "loaf", true);
    imgBg->setUrl(url, 99);
}

void LoadingScreenWindow::doShowData(const engine::Value& value) {
    const auto data = value.asShared<LoadingScreenData>();
    if (!data) return;
    if (data->type != LoadingScreenData::LOADING_NOR) {
        tipsTxt->text("");
    } else if (const float now = engine::Clock::getInstance().realTime(); now - lastSetTime > 5) {
        lastSetTime = now;
        const auto tips = ConfigManager::getInstance().getConfig<LoadingTipsConfigData>("loadingTips");
        tipsTxt->text(tips ? tips->getShowTipsByRandom() : "");
    }
    showProgress(*data);
    chooseBackground(data->type);
    showIfPictureLoaded();
}

/// Without its picture, the texts of the window would cover the previous screen.
void LoadingScreenWindow::showIfPictureLoaded() {
    if (contentPanel->alpha() == 1) return;
    const auto picture = imgBg->widget.as<engine::Picture>();
    const bool isPictureReady = _lastBg.empty() || (picture && picture->texture());
    if (isPictureReady || engine::Clock::getInstance().realSeconds() > showDeadline) contentPanel->alpha(1);
}

void LoadingScreenWindow::showProgress(const LoadingScreenData& data) {
    if (data.type == LoadingScreenData::LOADING_RES) return setProgressStyle(ProgressStyle::repeatingBar);
    if (data.type != LoadingScreenData::LOADING_HOTFIX) return setProgressStyle(ProgressStyle::loadingText);
    setProgressStyle(ProgressStyle::realProgress);
    const float exactPercent = static_cast<float>(data.curValue) * 100 / static_cast<float>(data.maxValue);
    const std::int32_t percent = data.maxValue == 0 ? 1 : static_cast<std::int32_t>(exactPercent);
    proTxt->text(LanUtil::formateStr({data.str, std::to_string(percent)}));
    pb->setMaxValue(data.maxValue);
    pb->setValue(data.curValue);
}

void LoadingScreenWindow::setProgressStyle(ProgressStyle style) {
    loadingTxt->setEnable(style == ProgressStyle::loadingText);
    pb->setEnable(style != ProgressStyle::loadingText);
    proTxt->setEnable(style == ProgressStyle::realProgress);
    proTxt2->setEnable(style == ProgressStyle::repeatingBar);
    loopTxt->setEnable(style == ProgressStyle::repeatingBar);
}

void LoadingScreenWindow::OnLoadingTxtChange(float /*elapsed*/) {
    loadingTxtIdx = (loadingTxtIdx + 1) % loadingTextCount;
    loadingTxt->text(LangDefine::getValue(firstLoadingTextId + loadingTxtIdx));
}

void LoadingScreenWindow::OnCheckUpdate(float /*elapsed*/) {
    showIfPictureLoaded();
    if (!proTxt2->isActive()) return;
    porValue = porValue > 99 ? 3 : porValue + 3;
    const std::int32_t percent = std::min(porValue, 100);
    proTxt2->text(LanUtil::formateStr({"{1}%", std::to_string(percent)}));
    pb->setMaxValue(100);
    pb->setValue(percent);
}

void LoadingScreenWindow::chooseBackground(std::int32_t type) {
    if (type == LoadingScreenData::LOADING_NO_BG || type == LoadingScreenData::LOADING_CONFIG) return;
    if (_lastBg.empty()) {
        const bool isSceneLoading = type == LoadingScreenData::LOADING_NOR;
        _lastBg = pictureFolder + (isSceneLoading ? randomLoadingPicture() : defaultBackground);
        imgBg->setUrl(_lastBg, 99);
        if (isSceneLoading) SetTipsInfo();
    }
    imgBg->setEnable(true);
}

/// Returns a random picture. The tables "tb_point" and "tb_global_const" define which pictures fit the
/// player's progress. Until they are loaded, a picture that needs no download is preferred.
std::string LoadingScreenWindow::randomLoadingPicture() {
    const auto& pictureNames = PlayerData::getInstance().phpData.loading_screens;
    if (pictureNames.empty()) return defaultBackground;
    const auto count = static_cast<std::int32_t>(pictureNames.size());
    if (ConfigManager::getInstance().hasLoaded) {
        ConfigPath indexRange{"tb_point", GlobalVar::maxPassPoint, "loading_img"};
        if (!LuaConfigUtil::hasConfig(indexRange))
            indexRange = {"tb_global_const", "default_loading_img", "jsonvalue"};
        imgBgIndex = engine::random::integer(LuaConfigUtil::getConfigInt(indexRange / 1),
                                             LuaConfigUtil::getConfigInt(indexRange / 2));
        if (imgBgIndex < 1 || imgBgIndex > count) imgBgIndex = 1;
        return pictureNames[imgBgIndex - 1];
    }
    for (int attempt = 0; attempt < 7; ++attempt) {
        imgBgIndex = engine::random::integer(0, count) + 1;
        const std::string& name = pictureNames[imgBgIndex - 1];
        if (UrlManager::serverRes() || UrlManager::isNewestFileInInlay(pictureFolder + name) != 2)
            return name;
    }
    imgBgIndex = 1;
    return pictureNames.front();
}

/// Shows a random caption for the picture. The text with the id `firstTextId` is the number of captions. If
/// that text is missing, getValue() returns the id itself, and the caption doesn't change.
void LoadingScreenWindow::SetTipsInfo() {
    const std::int32_t firstTextId = 900000 + 1000 * imgBgIndex;
    const auto captionCount = engine::tryReadNumber<std::int32_t>(LanUtil::getValue(firstTextId));
    if (captionCount && *captionCount > 0 && *captionCount != firstTextId)
        tipsInfoTxt->text(LanUtil::getValue(firstTextId + engine::random::integer(1, *captionCount + 1)));
}

}  // namespace client
