#pragma once

#include "client/ui/windows/Window.h"

#include <memory>
#include <string>

namespace client {

class Image;

/// Base of the windows that fill the screen with a picture.
class FullSizeWindow : public Window {
public:
    FullSizeWindow();
    void dispose() override;

protected:
    void buildShowItem() override;
    /// Called when the screen gets another size, also when the device is turned.
    virtual void onScreenResize(const engine::Value& argument);

    std::string _bgPath;       ///< set before buildShowItem(); empty for no picture
    bool isRealImage = false;  ///< `_bgPath` is a complete URL
    std::shared_ptr<Image> imgBg;
};

}  // namespace client
