#pragma once

#include "client/ui/windows/Window.h"

#include <memory>
#include <string>

namespace client {

class DragContainer;
class TextField;

/// Shows the notice that ServerProxy has requested from the centre server. Notices that BulletinManager
/// requests appear in a window of the scripts instead.
class AnnouncementWindow final : public Window {
public:
    AnnouncementWindow();
    void dispose() override;

protected:
    void buildShowItem() override;
    void doShowData(const engine::Value& data) override;

private:
    std::shared_ptr<AtlasImage> addSprite(const std::string& sprite, std::int32_t x, std::int32_t y,
                                          std::int32_t w, std::int32_t h, std::int32_t depth);
    void addLabel(std::int32_t textId, std::int32_t y, std::int32_t fontSize, const engine::Colour& colour);

    std::shared_ptr<DragContainer> dragContainer;
    std::shared_ptr<TextField> txtFilblContent;
};

}  // namespace client
