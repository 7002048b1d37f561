#include "client/login/screens/LoginBgWindow.h"

#include "client/config/LangDefine.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/lua/LuaManager.h"
#include "client/media/Video.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/scene/GameWorld.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKPlatform.h"
#include "client/start/BuildSceneUtil.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "client/update/Version.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/assets/Asset.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/net/WebRequest.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"

namespace client {
namespace {

constexpr std::int32_t publisherInfoTextId = 36;

constexpr std::int32_t videoWidth = 1442;
constexpr std::int32_t videoHeight = 754;
constexpr float sine45Degrees = 0.70710678f;  // also the cosine of 45 degrees

}  // namespace

LoginBgWindow::LoginBgWindow() {
    _showClose = false;
    _neverHide = true;
    isLoadVideo = false;
}

void LoginBgWindow::buildShowItem() {
    FullSizeWindow::buildShowItem();
    versionBg = UICreate::createUIAtlasImage(content, "commonAtlas4", "ui_common_andi", 0, 0, 24, 112);
    versionBg->pivot(engine::Pivot::upperLeft);
    versionBg->setRot(0, 0, sine45Degrees, sine45Degrees);  // turns the upright sprite by 90 degrees
    versionBg->setDepth(2);
    versionTxt = addText("当前版本:" + Version::SHOW_VERSION);

    if (SDKPlatform::ShowAgeLogo) {
        ageTips = UICreate::createUIAtlasImage(content, "loginAtlas", "ui_notice_shiling", 0, 0, 0, 0);
        ageTips->pivot(engine::Pivot::upperLeft);
        ageTips->setDepth(3);
        ageTips->clickScale = false;
        ageTips->addClickFuntion({this, &LoginBgWindow::onAgeTipsClick});
    }
    if (SDKPlatform::CUR_PLATFORM == channel20) {
        topTxt = addText(SDKPlatform::TopTips.value_or(""));
        topTxt->pivot(engine::Pivot::bottom);
    }
    infoBg = UICreate::createUIAtlasImage(content, "commonAtlas4", "ui_common_zyheibian", 0, 0, 1, 1);
    infoBg->pivot(engine::Pivot::bottom);
    infoBg->setDepth(2);
    infoTxt = addText("");
    infoTxt->name("infoTxt");
    infoTxt->pivot(engine::Pivot::bottom);
    infoTxt->addUrlClickFuntion({this, &LoginBgWindow::onInfoUrlClick});
    loadPublisherInfo();

    tenTitle = UICreate::createImage(content, "/images/loading/ui_login_title.png", 0, 0, 762, 294);
    tenTitle->setScale(0.8f, 0.8f);
    tenTitle->setDepth(2);
    loginIconImg = UICreate::createImage(content, "", 0, 0, 0, 0);
    loginIconImg->name("loginIconImg");
    loginIconImg->setDepth(5);
    if (SDKPlatform::ShowLoginUILogo) run(LoadLogo());

    const std::string path = "/video/LoginBgVideo230113.mp4";
    video = UICreate::createVideo(content, "", 0, 0, MainWinDefine::V_width, MainWinDefine::V_height);
    video->videoCBFunc = {this, &LoginBgWindow::onVideoLoaded};
    engine::log::info("-- videoPath {}", path);
    video->url(path);
    placeControls();
    if (!WindowMananger::getInstance().isWindowShowing(WindowDefine::LoadingScreenWindow)) run(awaitVideo());

    if (const auto camera = engine::Camera::main()) BuildSceneUtil::makeOrthographic(*camera);
    MsgUtil::addEventListener(EventNames::LOGIN_BG_CHANGE, {this, &LoginBgWindow::onBgChange});
    MsgUtil::addEventListener(EventNames::FIEL_VERSION_LOADED, {this, &LoginBgWindow::onFielVersionLoaded});
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::start_game_page);
    GameWorld::initBlurVolume();
}

std::shared_ptr<TextField> LoginBgWindow::addText(const std::string& text) {
    const auto label = UICreate::createLabel(content, text, 0, 0, MainWinDefine::V_width, 16, 16);
    label->overflowMethod(engine::Label::Overflow::resizeFreely);
    label->spacingY(4);
    label->setDepth(3);
    return label;
}

engine::Routine LoginBgWindow::LoadLogo() {
    const auto request = engine::WebRequest::get(UrlManager::GetInlayFilePath("login_ui_logo.png"));
    co_await request;
    if (!request->error().empty()) {
        engine::log::info("加载 login_ui_logo 出错 {}", request->error());
        engine::log::info("uwr url --- {}", request->address());
        co_return;
    }
    logoTexture = &engine::Texture::fromBytes(request->bytes());
    loginIconImg->showTexture(logoTexture);
    loginIconImg->SetDimensions(logoTexture->width(), logoTexture->height());
}

/// Keeps the game's last frame on the screen after a logout. Otherwise the screen would be empty until the
/// video begins.
engine::Routine LoginBgWindow::awaitVideo() {
    constexpr double maxWaitSeconds = 0.5;
    for (const double start = engine::realSeconds();
         video->frame() == 0 && engine::realSeconds() < start + maxWaitSeconds;) {
        engine::Graphics::skipsNextFrame = true;
        co_await engine::nextFrame();
    }
}

/// Shows who publishes the game. If the SDK has sent no game id, the text is part of the application package.
/// Otherwise it is downloaded.
void LoginBgWindow::loadPublisherInfo() {
    if (SDKInfo::GameId == -1) {
        const std::string packagedInfo = SDKPlatform::QualificationInfo.value_or("");
        return infoTxt->text(packagedInfo.empty() ? LangDefine::getValue(publisherInfoTextId) : packagedInfo);
    }
    const std::string path = fmt::format("/loginAuthor/{}_{}.txt", ServerConfig::channel, SDKInfo::GameId);
    LoadManager::getInstance().LoadTxt(UrlManager::GetServerFilePath(path),
                                       {this, &LoginBgWindow::onAuthorLodComplete}, {.isReal = true});
}

void LoginBgWindow::onAuthorLodComplete(LoadRequest& request, const engine::Value& /*parameter*/) {
    const HeldFile<JsonLoadParam> file(request, "LoginBgWindow");
    if (!file) return;
    infoTxt->text(engine::text::replaceAll(file->text(), "@", "\n"));
    placeControls();
}

void LoginBgWindow::onInfoUrlClick(const std::string& url) {
    // The text is downloaded, so it may contain any kind of link. Only web pages are opened.
    const std::string scheme = engine::text::toLowerCase(url.substr(0, url.find(':')));
    if (scheme == "https" || scheme == "http") engine::Application::getInstance().openUrl(url);
}

void LoginBgWindow::onAgeTipsClick(const SceneObject& /*logo*/) {
    if (LuaManager::getInstance().getTable("DataCenter")) openWindow(WindowDefine::agreementWindow, 1);
}

void LoginBgWindow::onVideoLoaded() {
    video->isLooping(true);
    callLater(1, &LoginBgWindow::onVideoComplete);
}

void LoginBgWindow::onVideoComplete() {
    isLoadVideo = true;
    MsgUtil::callFunc(EventNames::LOGIN_VIDEO_LOADED);
}

void LoginBgWindow::onBgChange(const engine::Value& path) {
    engine::log::info("bpath {}", path.text());
    imgBg->setUrl(path.text());
}

void LoginBgWindow::onFielVersionLoaded(const engine::Value& /*argument*/) {
    imgBg->setUrl("");
}

void LoginBgWindow::onScreenResize(const engine::Value& argument) {
    FullSizeWindow::onScreenResize(argument);
    placeControls();
}

void LoginBgWindow::placeControls() {
    const std::int32_t w = MainWinDefine::V_width;
    const std::int32_t h = MainWinDefine::V_height;
    const auto right = static_cast<float>(w / 2);
    const auto top = static_cast<float>(h / 2);
    const auto safeRight = static_cast<float>(MainWinDefine::safeHalfWidth());
    versionBg->setLocation(-right, top - 24);
    versionBg->SetDimensions(24, 112 + GlobalVar::screenOffset);
    versionTxt->setLocation(-safeRight + 8, top - 12);
    if (ageTips) ageTips->setLocation(-safeRight + 8, top - 23);
    if (topTxt) topTxt->setLocation(0, top - 35);
    infoTxt->setLocation(0, -top + 4);
    infoBg->setLocation(0, -top - 10);
    infoBg->SetDimensions(w, static_cast<std::int32_t>(infoTxt->printedSize().y) + 24);
    tenTitle->setLocation(-safeRight + 305, top - 290);
    loginIconImg->setLocation(safeRight - 225, top - 111);

    // The video fills the whole screen. If their proportions differ, two edges of the video are cut off.
    const bool isVideoWiderThanScreen = videoWidth * h > w * videoHeight;
    if (isVideoWiderThanScreen)
        video->SetDimensions(h * videoWidth / videoHeight, h);
    else
        video->SetDimensions(w, w * videoHeight / videoWidth);
    video->setVideoAspectRatio(!isVideoWiderThanScreen);
}

void LoginBgWindow::dispose() {
    if (logoTexture) logoTexture->destroy();
    FullSizeWindow::dispose();
}

}  // namespace client
