#include "client/camera/CamEffectItem.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindCamEffectItem(const engine::script::Module& module) {
    module.bindClass<CamEffectItem>("CamEffectItem")
        .constructors<CamEffectItem()>()
        .field<&CamEffectItem::cid>("cid")
        .method<&CamEffectItem::loadEffect>("loadEffect")
        .method<&CamEffectItem::setPos,
                [](CamEffectItem& item, float x, float y, float z) {
                    item.setPos({x, y, z});
                }>("setPos")
        .method<&CamEffectItem::dispose>("dispose");
}

}  // namespace client
