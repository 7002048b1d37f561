#include "client/login/servers/ServerSelectItem.h"

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"

namespace client {
namespace {

constexpr const char* barAtlas = "loginAtlas";
constexpr std::int32_t aboveTheBar = 4;
constexpr float nameWidth = 248;  // so that the name ends before serverChangeIcon

}  // namespace

void ServerSelectItem::buildShowItem() {
    stateIcon = UICreate::createUIAtlasImage(content, barAtlas, "ui_notice_xiaobiaozhi", -205, 0, 28, 28);
    stateIcon->setDepth(aboveTheBar);
    serverNameTxt = UICreate::createLabel(content, "", -173, -3, 40, 20, 24);
    serverNameTxt->name("serverNameTxt");
    serverNameTxt->colorStr("4294967295");
    serverNameTxt->effectStyle(2);
    serverNameTxt->effectColorStr("4278190080");
    serverNameTxt->setEffectDistance(1, 1);
    serverNameTxt->setDepth(aboveTheBar);
    const auto serverChangeIcon =
        UICreate::createUIAtlasImage(content, barAtlas, "ui_notice_djhq", 153, 0, 143, 42);
    serverChangeIcon->name("serverChangeIcon");
    serverChangeIcon->setDepth(aboveTheBar);
    setData(nullptr);
}

void ServerSelectItem::setData(const ServerListData::Server& server) {
    stateIcon->setEnable(server != nullptr);
    if (server) stateIcon->setAltas(barAtlas, server->getStateIcon());
    serverNameTxt->textWithin(server ? server->name : "", nameWidth);
}

}  // namespace client
