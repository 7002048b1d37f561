#pragma once

#include "client/login/servers/ServerListData.h"
#include "client/ui/controls/DragListCell.h"

#include <memory>

namespace client {

class AtlasImage;
class TextField;

// The cells of the server list.

/// A tab. A press on a closed one raises "SELECTE_SERVER_INDEX" with its zone.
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
    std::shared_ptr<AtlasImage> sp;  ///< the background of the open tab
    std::shared_ptr<TextField> txt;
};

/// Base of the cells that show a server.
class AnyServerItem : public DragListCell {
public:
    using DragListCell::DragListCell;
    void onCellClick() override;

protected:
    void doSetData(const engine::Value& data) override;
    bool isSelected() const;

    std::shared_ptr<OneServerData> server;
    std::shared_ptr<AtlasImage> bg;  ///< the background of the chosen server
    std::shared_ptr<AtlasImage> statusIcon;
    std::shared_ptr<TextField> txt;  ///< its name
};

/// A server with a word about it, such as "New".
class ServerListItem final : public AnyServerItem {
public:
    using AnyServerItem::AnyServerItem;
    void updateSelected() override;

protected:
    void buildShowItem() override;
    void doSetData(const engine::Value& data) override;

private:
    std::shared_ptr<TextField> signTxt;
};

/// A server with the role that the player has there.
class MyServerListItem final : public AnyServerItem {
public:
    using AnyServerItem::AnyServerItem;
    void updateSelected() override;

protected:
    void buildShowItem() override;
    void doSetData(const engine::Value& data) override;

private:
    std::shared_ptr<TextField> nameTxt;
    std::shared_ptr<TextField> lvTxt;
};

}  // namespace client
