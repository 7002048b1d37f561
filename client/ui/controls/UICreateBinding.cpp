#include "client/effect/FlyNumSprite.h"
#include "client/effect/NumberSprite.h"
#include "client/media/Video.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Button.h"
#include "client/ui/controls/CheckBox.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/MaskObj.h"
#include "client/ui/controls/NumberImage.h"
#include "client/ui/controls/ProgressBar.h"
#include "client/ui/controls/Style.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/TextInput.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/models/UIEffect.h"
#include "engine/script/BoundClass.h"

template <>
struct engine::script::Convert<client::UIBounds> {
    static void push(lua_State* L, const client::UIBounds& bounds) {
        stack::newTable(L);
        const int table = stack::absoluteIndex(L, -1);
        Convert<Vector3>::push(L, bounds.min);
        stack::setRawField(L, table, "min");
        Convert<Vector3>::push(L, bounds.max);
        stack::setRawField(L, table, "max");
    }
};

namespace client {

void bindUICreate(const engine::script::Module& module) {
    module.bindClass<UICreate>("UICreate")
        .constructors<UICreate()>()
        .function<[](UICreate::Parent parent, std::optional<float> x, std::optional<float> y,
                     std::optional<float> z) -> engine::SceneObject& {
            return UICreate::createHolon(parent, x.value_or(0), y.value_or(0), z.value_or(0));
        }>("createHolon")
        .function<&UICreate::createLabel>("createLabel")
        .function<&UICreate::createInput>("createInput")
        .function<&UICreate::createUIAtlasImage>("createUIAtlasImage")
        .function<[](UICreate::Parent parent, const std::optional<std::string>& url, std::int32_t x,
                     std::int32_t y, std::int32_t w, std::int32_t h) {
            return UICreate::createImage(parent, url.value_or(""), x, y, w, h);
        }>("createImage")
        .function<&UICreate::createButton>("createButton")
        .function<[](UICreate::Parent parent, const std::string& bgAtlas, const std::string& bgSpriteName,
                     const std::string& barAtlas, const std::string& barSpriteName, std::int32_t x,
                     std::int32_t y, std::int32_t w, std::int32_t h, std::optional<bool> isFillType) {
            return UICreate::createProgressBar(parent, bgAtlas, bgSpriteName, barAtlas, barSpriteName, x, y,
                                               w, h, isFillType.value_or(false));
        }>("createProgressBar")
        .function<&UICreate::createCheckBox>("createCheckBox")
        .function<&UICreate::createNumberImage>("createNumberImage")
        .function<&UICreate::createNumberSprite>("createNumberSprite")
        .function<&UICreate::createFlyNumSp>("createFlyNumSp")
        .function<&UICreate::createVideo>("createVideo")
        .function<&UICreate::createMask>("createMask")
        .function<&UICreate::createUIEffect>("createUIEffect")
        .function<&UICreate::createUITable>("createUITable")
        .function<&UICreate::getPath>("getPath")
        .function<&UICreate::caculateBounds>("caculateBounds")
        // Scripts call this function, but it has nothing to do.
        .function<[](UICreate::Parent, const std::string&, const std::string&) {}>("logUrlAndHashCode")
        .function<&UICreate::createLabelnumBig>("createLabelnumBig")
        .function<[](std::int32_t styleNumber, const std::string& atlasName) {
            Style::getInstance().setStyleUIAtlas(styleNumber, atlasName);
        }>("setStyleUIAtlas")
        .function<[](std::int32_t styleNumber, const std::string& firstSprite,
                     const std::optional<std::string>& secondSprite,
                     const std::optional<std::string>& thirdSprite,
                     const std::optional<std::string>& fourthSprite) {
            std::vector<std::string> spriteNames{firstSprite};
            for (const auto& name : {secondSprite, thirdSprite, fourthSprite})
                if (name) spriteNames.push_back(*name);
            Style::getInstance().addStyle(styleNumber, std::move(spriteNames));
        }>("addStyle");
}

}  // namespace client
