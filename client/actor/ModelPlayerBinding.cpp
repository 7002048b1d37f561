#include "client/actor/ModelPlayer.h"
#include "client/data/AnData.h"
#include "client/ui/controls/SimpleComponent.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

#include <optional>

namespace client {

void bindModelPlayer(const engine::script::Module& module) {
    using Model = ModelPlayer;
    using Data = const std::shared_ptr<AnData>&;
    module.bindClass<Model>("ModelPlayer")
        .constructors<Model(Model::Object)>()
        .method<[](Model& model, Data data, const engine::Vector3& angle, std::optional<float> scale) {
            model.init(data, angle, scale.value_or(1.5f));
        }>("init")
        .method<&Model::updatData>("updatData")
        .property<std::shared_ptr<AnData>, &Model::modelData, &Model::modelData>("modelData")
        .method<&Model::addLoadedCallBack>("addLoadedCallBack")
        .method<&Model::addLuaLoadedCallBack>("addLuaLoadedCallBack")
        .getter<&Model::root>("root")
        .getter<&Model::avatar>("avatar")

        .method<&Model::setPosition>("setPosition")
        .method<&Model::getPosition>("getPosition")
        .method<&Model::setDir>("setDir")
        .method<&Model::setActive>("setActive")
        .method<&Model::visible>("visible")
        .method<&Model::setLayer>("setLayer")
        .method<&Model::resetLayer>("resetLayer")
        .method<&Model::enableCastShadow>("enableCastShadow")
        .method<&Model::enableReflectionProbes>("enableReflectionProbes")
        .method<&Model::SetupHighQualityShadow>("SetupHighQualityShadow")
        // Scripts call these, but they have no effect.
        .method<[](const Model&, bool) {}>("setGray")
        .method<[](const Model&, bool) {}>("setRefect")

        .method<&Model::setAction>("setAction")
        .method<&Model::setPlayAppearanceAnimationArgs>("setPlayAppearanceAnimationArgs")
        .field<&Model::showLoopingTrickAction>("showLoopingTrickAction")
        .method<&Model::OnEnterFrame>("OnEnterFrame")
        .method<&Model::actionEndCallBack>("actionEndCallBack")

        .getter<&Model::canRot>("canRot")
        .method<&Model::setRotEnable>("setRotEnable")
        .method<[](Model& model, const std::shared_ptr<SimpleComponent>& control,
                   std::optional<std::int32_t> offset, std::optional<std::int32_t> sortType) {
            model.SetRenderQueue(control, offset.value_or(1), sortType.value_or(2));
        }>("SetRenderQueue")
        .method<&Model::setRenderQueue>("setRenderQueue")
        .method<&Model::dispose>("dispose");
}

}  // namespace client
