#include "client/camera/CamEffectItem.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindCamEffectItem(const engine::script::Module& module) {
    module.bindClass<CamEffectItem>("CamEffectItem")
        .constructors<CamEffectItem()>()
        .field<&CamEffectItem::cid>("cid")
        .method<&CamEffectItem::loadEffect>("loadEffect")
        .method<&CamEffectItem::setPos>("setPos")
        .method<&CamEffectItem::dispose>("dispose");
}

}  // namespace client
