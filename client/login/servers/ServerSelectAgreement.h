#pragma once

#include "client/resource/loader/LoadRequest.h"
#include "client/ui/controls/DisplayObject.h"

#include <memory>
#include <string>

namespace client {

class AtlasImage;

/// The checkbox that the player ticks to accept the agreements before he may enter the game. Beside it is a
/// text with links to these agreements.
class ServerSelectAgreement : public DisplayObject {
public:
    using DisplayObject::DisplayObject;

    bool isTicked() const { return privacyAuthority; }
    /// Asks the player whether he accepts the agreements, and ticks the box if he does.
    void askForConsent();

    void dispose() override;

protected:
    void buildShowItem() override;

private:
    void setTicked(bool agrees);
    void onSelectClick(const SceneObject& box);
    void onAuhorityUrlClick(const std::string& link);
    void agreementtLodComplete(LoadRequest& request, const engine::Value& isPrivacyAgreement);
    void onLoadError(LoadRequest& request);

    std::shared_ptr<AtlasImage> privacyAgreementBg;
    bool privacyAuthority = false;
    std::string loadingPath;  ///< path of the agreement that is being loaded
};

}  // namespace client
