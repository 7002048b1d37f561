#include "client/login/roles/CareerWindow.h"

#include "client/config/LanUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/lua/LuaUtil.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "engine/app/Clock.h"
#include "engine/app/Platform.h"

namespace client {
namespace {

constexpr double minSecondsBetweenStartPresses = 3;

/// The language text with the number careerTextOffset + n describes career n.
constexpr std::int64_t careerTextOffset = 123614;

// The description is written from top to bottom, one character per line, on a narrow background.
constexpr std::int32_t descriptionWidth = 34;
constexpr std::int32_t minDescriptionHeight = 152;

void showCareerSprite(AtlasImage& image, const char* namePrefix, std::int32_t career) {
    image.setAltas("login", namePrefix + std::to_string(career));
    image.resetSize();
}

}  // namespace

CareerWindow::CareerWindow() {
    _showClose = false;
}

void CareerWindow::buildShowItem() {
    FullSizeWindow::buildShowItem();
    MsgUtil::addEventListener(EventNames::ON_HIDE_WINDOWN, {this, &CareerWindow::onHide});

    const auto addSprite = [this](const char* sprite, std::int32_t w, std::int32_t h, std::int32_t depth) {
        const auto image = UICreate::createUIAtlasImage(content, "login", sprite, 0, 0, w, h);
        image->setDepth(depth);
        return image;
    };
    leftBackground = addSprite("createRoleLeftBg", 214, MainWinDefine::V_height, 3);
    leftBackground->pivot(engine::Pivot::left);
    btnBack = addSprite("backBtn", 0, 0, 4);
    btnBack->name("btnBack");
    btnBack->addClickFuntion({this, &CareerWindow::onBack});
    btnStart = addSprite("createStartBtn", 0, 0, 4);
    btnStart->name("btnStart");
    btnStart->addClickFuntion({this, &CareerWindow::onStart});
    careerNameImg = addSprite("createRoleName_1", 0, 0, 4);
    careerDescImg = addSprite("createRoleDesc_1", 0, 0, 4);
    careerDescBg = addSprite("createRoleDescBg", descriptionWidth, minDescriptionHeight, 4);
    careerDescTxt = UICreate::createLabel(content, "", 0, 0, 30, 30, 24);
    careerDescTxt->overflowMethod(engine::Label::Overflow::resizeHeight);
    careerDescTxt->setDepth(5);
}

void CareerWindow::placeControls() {
    const auto right = static_cast<float>(MainWinDefine::safeHalfWidth());
    const auto top = static_cast<float>(MainWinDefine::V_height / 2);
    leftBackground->SetDimensions(214 + GlobalVar::screenOffset, MainWinDefine::V_height);
    leftBackground->setLocation(static_cast<float>(-MainWinDefine::DEFAULT_H_WIDTH), 0);
    btnBack->setLocation(95 - right, top - 37);
    btnStart->setLocation(right - 150, 110 - top);
    careerNameImg->setLocation(right - 140, top - 130);
    careerDescImg->setLocation(right - 140, top - 350);
    careerDescTxt->setLocation(right - 227, top - 245);
    const auto quarterHeight = static_cast<float>(careerDescBg->height() / 4);
    careerDescBg->setLocation(right - 215, top - 203 - quarterHeight);
}

void CareerWindow::onScreenResize(const engine::Value& argument) {
    FullSizeWindow::onScreenResize(argument);
    placeControls();
}

void CareerWindow::showCareer(std::int32_t career) {
    showCareerSprite(*careerNameImg, "createRoleName_", career);
    showCareerSprite(*careerDescImg, "createRoleDesc_", career);
    const std::string description = LanUtil::getValue(std::to_string(careerTextOffset + career));
    careerDescTxt->text(description);
    careerDescBg->setEnable(!description.empty());
    const std::int32_t height = careerDescTxt->height();
    careerDescBg->SetDimensions(descriptionWidth, height <= 100 ? minDescriptionHeight : height + 40);
    placeControls();
}

bool CareerWindow::acceptsStartPress() {
    const double now = engine::Clock::getInstance().realSeconds();
    if (now - lastTime < minSecondsBetweenStartPresses) return false;
    lastTime = now;
    return true;
}

void CareerWindow::logOut() {
    // relogin() raises "ON_HIDE_WINDOWN", which closes this window.
    if (engine::isWindows()) return LuaUtil::relogin();
    LuaUtil::reconnectLoginOut();
    hide();
}

void CareerWindow::onHide(const engine::Value& /*argument*/) {
    hide();
}

void showFrame(AtlasImage& frame, bool isSelected) {
    frame.setAltas("login", isSelected ? "createRoleBtn_selected" : "createRoleBtn_normal");
    if (isSelected)
        frame.SetDimensions(104, 103);
    else
        frame.SetDimensions(84, 84);
}

void showCareerIcon(AtlasImage& icon, std::int32_t career, bool isSelected) {
    icon.setAltas("login",
                  (isSelected ? "createRole_selected_" : "createRole_normal_") + std::to_string(career));
    const std::int32_t size = isSelected ? 90 : 84;
    icon.SetDimensions(size, size);
}

}  // namespace client
