#pragma once

#include "client/login/screens/StartEffectWindow.h"
#include "client/ui/controls/SimpleComponent.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace client {

class AtlasImage;
struct OneServerData;
class ServerSelectAgreement;
class ServerSelectEntry;
class ServerSelectItem;
class ServerSelectRequests;

/// The server selection, which follows the login of the account. It shows the offered server, and leads to
/// the list of all servers and into the game.
class ServerSelectWindow final : public StartEffectWindow {
public:
    void dispose() override;

protected:
    void buildShowItem() override;
    void doShowData(const engine::Value& data) override;
    void onScreenResize(const engine::Value& argument) override;

private:
    using Value = engine::Value;

    // Choosing and entering a server.
    void onSelectedServer(const Value& server);
    void showServer(const std::shared_ptr<OneServerData>& server);
    void loadNewRecomServer(const Value&);
    void paltformLoginBack(const Value&);
    void onServerNameClick(const SceneObject&);
    void onServerEnterClick(const SceneObject&);
    void enterChosenServer(const Value&);

    // The buttons at the right edge, which open the notice, customer service and so on.
    std::shared_ptr<AtlasImage> addSideButton(const char* atlasName, const char* sprite,
                                              const SimpleComponent::ClickFunction& onClick);
    void placeSideButtons() const;
    void addSideButtons();
    void checkUserCenterBtnShow();
    void onBackClick(const SceneObject&);
    void onServerSelectBack(const Value&);
    void onHide(const Value&) { hide(); }
    void onCleanCacheClick(const SceneObject&);

    void addSkipTutorialButton();

    std::shared_ptr<ServerSelectRequests> requests;
    std::shared_ptr<ServerSelectEntry> entryHandler;
    std::shared_ptr<ServerSelectItem> serverItem;
    std::shared_ptr<ServerSelectAgreement> agreement;      ///< null if the player needn't accept an agreement
    std::vector<std::shared_ptr<AtlasImage>> sideButtons;  ///< the buttons at the right edge
    std::shared_ptr<AtlasImage> userCenterIcon;
    bool _bLoadServerList = false;
};

}  // namespace client
