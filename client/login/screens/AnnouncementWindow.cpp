#include "client/login/screens/AnnouncementWindow.h"

#include "client/config/LanUtil.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/DragContainer.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"

namespace client {
namespace {

constexpr std::int32_t noticeTitleTextId = 123604;
constexpr std::int32_t noNoticeTextId = 123605;
constexpr std::int32_t closeNoticeTextId = 123606;
constexpr const char* textColourTag = "[192e41]";

/// Returns the text to show for a notice, which is plain text or a JSON object with the text as "content".
std::string readNotice(const std::string& notice) {
    engine::Json parsedNotice = notice;
    try {
        parsedNotice = engine::Json::read(notice);
    } catch (const engine::FormatError&) {  // the notice isn't JSON, but plain text
    }
    const std::string text =
        parsedNotice.isObject() ? parsedNotice["content"].toText() : parsedNotice.toText();
    return text.empty() ? LanUtil::getValue(noNoticeTextId) : textColourTag + text + "[-]";
}

}  // namespace

AnnouncementWindow::AnnouncementWindow() {
    _showClose = false;
    _showBg = false;
    _isModel = false;
    winWidth = 1006;
    winHeight = 579;
}

void AnnouncementWindow::buildShowItem() {
    Window::buildShowItem();
    const std::int32_t right = winWidth / 2;
    const std::int32_t top = winHeight / 2;
    const auto closeOnClick = [this](const auto& button) {
        button->addClickFuntion({this, &AnnouncementWindow::onClose});
    };

    const auto mask = addSprite("announcementBlackBg", 0, 0, 4000, 4000, -10);
    mask->alpha(0.7f);
    mask->checkListener();  // so that a press doesn't reach the windows behind the mask
    UICreate::createImage(content, "/images/loading/announcementWindowBg.png", 0, 0, 0, 0)->setDepth(-1);
    closeOnClick(addSprite("announcementCloseBtn", right - 78, top - 70, 53, 48, 3));
    closeOnClick(addSprite("announcementSureBtn", 3, -top + 76, 155, 55, 1));
    addLabel(noticeTitleTextId, top - 70, 28, {63 / 255.0f, 97 / 255.0f, 128 / 255.0f});
    addLabel(closeNoticeTextId, -top + 76, 26, {116 / 255.0f, 44 / 255.0f, 0});

    dragContainer =
        engine::make<DragContainer>(content, engine::Vector4(3, 8, 880, 350), DragContainer::Horizontal);
    txtFilblContent = UICreate::createLabel(dragContainer->container(), LanUtil::getValue(noNoticeTextId),
                                            -430, 175, 870, 350, 24);
    txtFilblContent->pivot(engine::Pivot::upperLeft);
    txtFilblContent->overflowMethod(engine::Label::Overflow::resizeHeight);
    txtFilblContent->spacingY(5);
}

std::shared_ptr<AtlasImage> AnnouncementWindow::addSprite(const std::string& sprite, std::int32_t x,
                                                          std::int32_t y, std::int32_t w, std::int32_t h,
                                                          std::int32_t depth) {
    auto image = UICreate::createUIAtlasImage(content, "login", sprite, x, y, w, h);
    image->setDepth(depth);
    return image;
}

void AnnouncementWindow::addLabel(std::int32_t textId, std::int32_t y, std::int32_t fontSize,
                                  const engine::Colour& colour) {
    const auto label = UICreate::createLabel(content, LanUtil::getValue(textId), 3, y, 300, 30, fontSize);
    label->pivot(engine::Pivot::centre);
    label->alignment(2);
    label->color(colour);
    label->setDepth(2);
}

void AnnouncementWindow::doShowData(const engine::Value& data) {
    if (data.isNull()) return;
    txtFilblContent->text(readNotice(data.text()));
    dragContainer->resetSize();
    dragContainer->checkPosFix();
}

void AnnouncementWindow::dispose() {
    if (dragContainer) dragContainer->dispose();
    Window::dispose();
}

}  // namespace client
