#include "client/login/servers/ServerListItem.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"

#include <fmt/format.h>

#include <string>

namespace client {
namespace {

constexpr const char* serverListAtlas = "loginAtlas";
constexpr const char* white = "4294967295";
constexpr const char* amber = "4294951004";
constexpr float gapBetweenTexts = 8;
// Where the texts of a cell end at the latest, measured from its middle. The icon of the next cell in the row
// is a little further right.
constexpr float nextCellX = 262;

std::shared_ptr<AtlasImage> addSprite(const DisplayObject::SceneObject& content, const char* sprite,
                                      std::int32_t x, std::int32_t w, std::int32_t h, std::int32_t depth) {
    const auto image = UICreate::createUIAtlasImage(content, serverListAtlas, sprite, x, 0, w, h);
    image->setDepth(depth);
    return image;
}

std::shared_ptr<AtlasImage> addDefaultStatusIcon(const DisplayObject::SceneObject& content, std::int32_t x) {
    const auto icon = addSprite(content, "ui_notice_weihu", x, 28, 28, 2);
    icon->setScale(0.67f, 0.67f);
    return icon;
}

std::shared_ptr<TextField> addText(const DisplayObject::SceneObject& content, std::int32_t x, std::int32_t y,
                                   std::int32_t fontSize, std::int32_t fontType, std::int32_t depth,
                                   engine::Pivot pivot = engine::Pivot::centre) {
    const auto label = UICreate::createLabel(content, "", x, y, 40, 20, fontSize);
    label->pivot(pivot);
    label->overflowMethod(engine::Label::Overflow::resizeFreely);
    label->fontType(fontType);
    label->colorStr(white);
    label->setDepth(depth);
    return label;
}

}  // namespace

void ServerTitleItem::buildShowItem() {
    sp = addSprite(content, "ui_notice_yeqian", 0, 0, 0, 1);
    txt = addText(content, -27, 1, 24, 2, 2);
}

void ServerTitleItem::doSetData(const engine::Value& data) {
    DragListCell::doSetData(data);
    tab = data.asShared<ServerButtinListData>();
    txt->fitTextInWidth(tab ? tab->name : "", 170);
}

bool ServerTitleItem::isSelected() const {
    return tab && tab->zone == ServerListData::selectTitleIdx;
}

void ServerTitleItem::updateSelected() {
    txt->alpha(isSelected() ? 1 : 0.5f);
    sp->setEnable(isSelected());
}

void ServerTitleItem::onCellClick() {
    if (tab && !isSelected()) MsgUtil::callFunc(EventNames::SELECTE_SERVER_INDEX, tab->zone);
}

void ServerItemBase::doSetData(const engine::Value& data) {
    DragListCell::doSetData(data);
    server = data.asShared<OneServerData>();
    if (server) statusIcon->setAltas(serverListAtlas, server->getStateIcon());
}

bool ServerItemBase::isSelected() const {
    const auto& chosenServer = ServerListData::selectServerData;
    return server && chosenServer && server->name == chosenServer->name;
}

void ServerItemBase::onCellClick() {
    MsgUtil::callFunc(EventsDefine::SELECTE_SERVER, server);
    closeWindow(WindowDefine::ServerListWindow);
}

void ServerListItem::buildShowItem() {
    bg = addSprite(content, "ui_notice_baizidi03", 0, 248, 44, 1);
    signTxt = addText(content, 85, 10, 24, 1, 2);
    signTxt->colorStr(amber);
    statusIcon = addDefaultStatusIcon(content, -63);
    txt = addText(content, -35, -1, 26, 0, 2, engine::Pivot::left);
}

void ServerListItem::doSetData(const engine::Value& data) {
    ServerItemBase::doSetData(data);
    signTxt->text(server ? server->getState() : "");
    const float signWidth = signTxt->printedSize().x;
    const float maxNameWidth = nextCellX - signWidth - gapBetweenTexts - txt->x();
    txt->fitTextInWidth(server ? server->name : "", maxNameWidth);
    signTxt->setLocation(txt->x() + txt->printedSize().x + gapBetweenTexts + signWidth / 2, signTxt->y());
}

void ServerListItem::updateSelected() {
    bg->alpha(isSelected() ? 1 : 0.003f);
}

void MyServerListItem::buildShowItem() {
    bg = addSprite(content, "ui_notice_baizidi02", 0, 817, 44, 1);
    nameTxt = addText(content, 18, 0, 24, 2, 3);
    lvTxt = addText(content, 280, 0, 26, 1, 3);
    statusIcon = addDefaultStatusIcon(content, -312);
    txt = addText(content, -296, 0, 26, 0, 2, engine::Pivot::left);
}

void MyServerListItem::doSetData(const engine::Value& data) {
    ServerItemBase::doSetData(data);
    const ServerRoleData role =
        server && !server->roleList.empty() ? server->roleList.front() : ServerRoleData();
    nameTxt->text(role.role_name);
    lvTxt->text(fmt::format("Lv.{}{}", role.level < 10 ? "0" : "", role.level));
    txt->fitTextInWidth(server ? server->name : "",
                        nameTxt->x() - nameTxt->printedSize().x / 2 - gapBetweenTexts - txt->x());
}

void MyServerListItem::updateSelected() {
    bg->setEnable(isSelected());
}

}  // namespace client
