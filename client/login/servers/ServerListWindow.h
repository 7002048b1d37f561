#pragma once

#include "client/login/servers/ServerListData.h"
#include "client/ui/windows/Window.h"

#include <cstdint>
#include <memory>

namespace client {

class DragList;

/// Shows a ServerListData: the tabs, and beside them the servers of the open tab. A press on a server raises
/// "SELECTE_SERVER" and closes the window.
class ServerListWindow final : public Window {
public:
    ServerListWindow();
    void dispose() override;

protected:
    void buildShowItem() override;
    void doShowData(const engine::Value& data) override;

private:
    void addLegend() const;
    void addServerLists();
    /// Shows the tabs and opens the one that the player most likely needs.
    void updateTitleList();
    void setSelectIndex(std::int32_t zone);

    void onSelectIndex(const engine::Value& zone);
    void onSelectedServer(const engine::Value& server);
    void onHide(const engine::Value& /*argument*/) { hide(); }

    /// Servers on which the player has a role. This list is shown in place of dragList.
    std::shared_ptr<DragList> myDragList;
    std::shared_ptr<DragList> dragList;
    std::shared_ptr<DragList> titleList;
    std::shared_ptr<ServerListData> serverListData;
};

}  // namespace client
