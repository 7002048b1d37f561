#include "client/login/servers/ServerListWindow.h"

#include "client/config/LanUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/core/SessionState.h"
#include "client/login/servers/ServerListItem.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/DragList.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/core/Number.h"

namespace client {
namespace {

using engine::Value;

constexpr const char* defaultTextColour = "4294967295";
constexpr const char* titleColour = "4293263355";

constexpr std::int32_t chooseZoneTextId = 123609;
constexpr std::int32_t separateRolesTextId = 124004;  // "Each server has roles of its own."
// The explanations of the status icons.
constexpr std::int32_t fullStatusTextId = 123612;
constexpr std::int32_t openStatusTextId = 123613;
constexpr std::int32_t maintenanceStatusTextId = 123614;

struct LabelSpec {
    std::int32_t textId;
    std::int32_t x;
    std::int32_t y;
    std::int32_t fontSize;
    engine::Pivot pivot = engine::Pivot::centre;
    const char* colour = defaultTextColour;
    std::int32_t fontType = 2;
};

void addLabel(const engine::Handle<engine::SceneObject>& content, const LabelSpec& spec) {
    const auto label =
        UICreate::createLabel(content, LanUtil::getValue(spec.textId), spec.x, spec.y, 60, 20, spec.fontSize);
    label->pivot(spec.pivot);
    label->overflowMethod(engine::Label::Overflow::resizeFreely);
    label->fontType(spec.fontType);
    label->colorStr(spec.colour);
    label->setDepth(2);
}

template <class T>
engine::ValueList toValueList(const std::vector<std::shared_ptr<T>>& list) {
    return engine::ValueList(list.begin(), list.end());
}

}  // namespace

ServerListWindow::ServerListWindow() {
    _showClose = false;
    _showBg = false;
    _showBlackMask = true;
    maskBgAlpha = 1;
    winWidth = 1142;
    winHeight = 652;
    _isClickClose = true;
}

void ServerListWindow::buildShowItem() {
    Window::buildShowItem();
    SessionState::markLoginWindowOpened();
    if (maskBg) maskBg->setAltas("commonAtlas3", "ui_common_black80");

    const auto imgBg =
        UICreate::createImage(content, "/images/common/ui_common_ecjt08.png", 0, 0, winWidth, winHeight + 2);
    imgBg->name("imgBg");
    imgBg->setDepth(0);
    imgBg->clickScale = false;
    imgBg->checkListener();  // so that a press on the window itself doesn't close it

    const auto addSprite = [this](const char* atlas, const char* sprite, std::int32_t x, std::int32_t y,
                                  std::int32_t w, std::int32_t h, std::int32_t depth) {
        const auto image = UICreate::createUIAtlasImage(content, atlas, sprite, x, y, w, h);
        image->setDepth(depth);
        return image;
    };
    addSprite("loginAtlas", "ui_notice_yeqiandi", -539, -15, 246, 584, 1)->pivot(engine::Pivot::left);
    addSprite("commonAtlas3", "ui_common_biaotiaoda", -512, 240, 0, 0, 2)->setScale(1, 0.62f);
    addSprite("commonAtlas3", "ui_common_hengxian", -420, 217, 192, 2, 2)->setScale(1, 0.5f);
    const auto closeButton = addSprite("commonAtlas5", "ui_common_guanbi02", 542, 294, 0, 0, 2);
    closeButton->name("btnClose");
    closeButton->addClickFuntion({this, &ServerListWindow::onClose});

    addLabel(content, {LanUtil::chooseServerTextId, 0, 296, 24, engine::Pivot::centre, titleColour});
    addLabel(content, {chooseZoneTextId, -502, 240, 30, engine::Pivot::left, titleColour});
    addLabel(content, {.textId = separateRolesTextId,
                       .x = 0,
                       .y = 24 - MainWinDefine::V_height / 2,
                       .fontSize = 20,
                       .fontType = 0});
    addLegend();
    addServerLists();

    MsgUtil::addEventListener(EventsDefine::SELECTE_SERVER, {this, &ServerListWindow::onSelectedServer});
    MsgUtil::addEventListener(EventNames::SELECTE_SERVER_INDEX, {this, &ServerListWindow::onSelectIndex});
    MsgUtil::addEventListener(EventNames::ON_HIDE_WINDOWN, {this, &ServerListWindow::onHide});
    closeWindow(WindowDefine::StartWindow);
    closeWindow(WindowDefine::LoginWindow);
}

/// Explains the status icons of the servers.
void ServerListWindow::addLegend() const {
    const struct {
        const char* sprite;
        std::int32_t x;
        std::int32_t textId;
        std::int32_t textX;
    } icons[]{{"ui_notice_baoman", 323, fullStatusTextId, 336},
              {"ui_notice_liuchang", 399, openStatusTextId, 412},
              {"ui_notice_weihu", 474, maintenanceStatusTextId, 487}};
    for (const auto& icon : icons) {
        const auto image =
            UICreate::createUIAtlasImage(content, "loginAtlas", icon.sprite, icon.x, -288, 28, 28);
        image->setScale(0.65f, 0.65f);
        image->setDepth(2);
        addLabel(content, {icon.textId, icon.textX, -288, 20, engine::Pivot::left});
    }
}

void ServerListWindow::addServerLists() {
    const auto addDragList = [this](float x, float y, const engine::Vector4& view) {
        auto list = engine::make<DragList>(content, view, DragContainer::Horizontal);
        list->setLocation(x, y);
        return list;
    };
    titleList = addDragList(-414, 184, {0, -214, 248, 486});
    titleList->setListCell<ServerTitleItem>(61, 248, 1, 0, 25);
    myDragList = addDragList(118, 212, {0, -203, 817, 450});
    myDragList->setListCell<MyServerListItem>(44, 817, 1, 0, 22);
    dragList = addDragList(-138, 215, {274, -199, 800, 442});
    dragList->setListCell<ServerListItem>(44, 252, 2, 95, 22);
}

void ServerListWindow::doShowData(const Value& data) {
    serverListData = data.asShared<ServerListData>();
    updateTitleList();
}

void ServerListWindow::updateTitleList() {
    titleList->setArrayData(serverListData ? toValueList(serverListData->allZoneList) : engine::ValueList());
    if (!serverListData || serverListData->allZoneList.empty()) {
        dragList->clearList();
        return myDragList->clearList();
    }
    const auto& tabs = serverListData->allZoneList;
    const auto& chosenServer = ServerListData::selectServerData;
    const bool hasServersWithRoles = !serverListData->myServerList.empty();
    const bool hasChosenServer = chosenServer && serverListData->allServerDic.contains(chosenServer->zone);
    setSelectIndex(hasServersWithRoles ? tabs.front()->zone
                   : hasChosenServer   ? chosenServer->zone
                                       : tabs.back()->zone);
}

void ServerListWindow::setSelectIndex(std::int32_t zone) {
    ServerListData::selectTitleIdx = zone;
    titleList->updateListSelected();
    const bool showsServersWithRoles = zone == ServerButtinListData::mine;
    myDragList->setEnable(showsServersWithRoles);
    dragList->setEnable(!showsServersWithRoles);
    const auto* zoneServers = serverListData->allServerDic.find(zone);
    const auto& servers = showsServersWithRoles                       ? serverListData->myServerList
                          : zone == ServerButtinListData::recommended ? serverListData->recommendServerList
                          : zoneServers                               ? *zoneServers
                                                                      : ServerListData::Servers();
    const auto& list = showsServersWithRoles ? myDragList : dragList;
    list->setOffsetPos(0, 0);  // back to the top, because the player may have scrolled the previous tab
    list->setArrayData(toValueList(servers));
}

void ServerListWindow::onSelectIndex(const Value& zone) {
    if (serverListData) setSelectIndex(engine::readNumber<std::int32_t>(zone.text()));
}

void ServerListWindow::onSelectedServer(const Value& server) {
    ServerListData::selectServerData = server.asShared<OneServerData>();
    myDragList->updateListSelected();
    dragList->updateListSelected();
}

void ServerListWindow::dispose() {
    Window::dispose();
    for (const auto& list : {titleList, myDragList, dragList})
        if (list) list->dispose();
}

}  // namespace client
