#pragma once

#include "client/login/servers/ServerListData.h"
#include "client/ui/controls/DragListCell.h"

#include <memory>

namespace client {

class AtlasImage;
class TextField;

// The cells of the server list.

/// The cell of a tab. If the tab isn't open, a press raises "SELECTE_SERVER_INDEX" with the tab's zone.
class ServerTitleItem final : public DragListCell {
public:
    using DragListCell::DragListCell;
    void updateSelected() override;
    void onCellClick() override;

protected:
    void buildShowItem() override;
    void doSetData(const engine::Value& data) override;

private:
    bool isSelected() const;

    std::shared_ptr<ServerButtinListData> tab;
    std::shared_ptr<AtlasImage> sp;  ///< the background, visible only while the tab is open
    std::shared_ptr<TextField> txt;
};

/// Base of the cells that show a server.
class ServerItemBase : public DragListCell {
public:
    using DragListCell::DragListCell;
    void onCellClick() override;

protected:
    void doSetData(const engine::Value& data) override;
    bool isSelected() const;

    std::shared_ptr<OneServerData> server;
    std::shared_ptr<AtlasImage> bg;  ///< the background, visible only for the chosen server
    std::shared_ptr<AtlasImage> statusIcon;
    std::shared_ptr<TextField> txt;  ///< the server's name
};

/// The cell of a server, with a word about the server such as "New".
class ServerListItem final : public ServerItemBase {
public:
    using ServerItemBase::ServerItemBase;
    void updateSelected() override;

protected:
    void buildShowItem() override;
    void doSetData(const engine::Value& data) override;

private:
    std::shared_ptr<TextField> signTxt;
};

/// The cell of a server on which the player has a role. It also shows this role.
class MyServerListItem final : public ServerItemBase {
public:
    using ServerItemBase::ServerItemBase;
    void updateSelected() override;

protected:
    void buildShowItem() override;
    void doSetData(const engine::Value& data) override;

private:
    std::shared_ptr<TextField> nameTxt;
    std::shared_ptr<TextField> lvTxt;
};

}  // namespace client
