#include "client/login/servers/ServerSelectItem.h"

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"

namespace client {
namespace {

constexpr const char* barAtlas = "loginAtlas";
constexpr std::int32_t depthAboveBar = 4;
constexpr float maxNameWidth = 248;  // so that the name ends before serverChangeIcon

}  // namespace

void ServerSelectItem::buildShowItem() {
    stateIcon = UICreate::createUIAtlasImage(content, barAtlas, "ui_notice_xiaobiaozhi", -205, 0, 28, 28);
    stateIcon->setDepth(depthAboveBar);
    serverNameTxt = UICreate::createLabel(content, "", -173, -3, 40, 20, 24);
    serverNameTxt->name("serverNameTxt");
    serverNameTxt->colorStr("4294967295");
    serverNameTxt->effectStyle(2);
    serverNameTxt->effectColorStr("4278190080");
    serverNameTxt->setEffectDistance(1, 1);
    serverNameTxt->setDepth(depthAboveBar);
    const auto serverChangeIcon =
        UICreate::createUIAtlasImage(content, barAtlas, "ui_notice_djhq", 153, 0, 143, 42);
    serverChangeIcon->name("serverChangeIcon");
    serverChangeIcon->setDepth(depthAboveBar);
    setData(nullptr);
}

void ServerSelectItem::setData(const ServerListData::Server& server) {
    stateIcon->setEnable(server != nullptr);
    if (server) stateIcon->setAltas(barAtlas, server->getStateIcon());
    serverNameTxt->fitTextInWidth(server ? server->name : "", maxNameWidth);
}

}  // namespace client
