#pragma once

#include "client/login/servers/ServerListData.h"
#include "client/ui/controls/DisplayObject.h"

#include <memory>

namespace client {

class AtlasImage;
class TextField;

/// The bar with the chosen server: the icon of its status, and its name.
class ServerSelectItem : public DisplayObject {
public:
    using DisplayObject::DisplayObject;

    /// Null shows an empty bar.
    void setData(const ServerListData::Server& server);

protected:
    void buildShowItem() override;

private:
    std::shared_ptr<AtlasImage> stateIcon;
    std::shared_ptr<TextField> serverNameTxt;
};

}  // namespace client
