#include "client/actor/SceneEffect.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindSceneEffectData(const engine::script::Module& module) {
    using Data = SceneEffectData;
    module.bindClass<Data, ThingData>("SceneEffectData")
        .constructors<Data()>()
        .field<&Data::effectFile>("effectFile")
        .field<&Data::effectName>("effectName")
        .field<&Data::rotX>("rotX")
        .field<&Data::rotY>("rotY")
        .field<&Data::rotZ>("rotZ")
        .field<&Data::scaX>("scaX")
        .field<&Data::scaY>("scaY")
        .field<&Data::scaZ>("scaZ")
        .field<&Data::needSetEmissionColor>("needSetEmissionColor")
        .field<&Data::emissionColorR>("emissionColorR")
        .field<&Data::emissionColorG>("emissionColorG")
        .field<&Data::emissionColorB>("emissionColorB")
        .field<&Data::emissionColorA>("emissionColorA")
        .field<&Data::skillRelefectionInUltraSpace>("skillRelefectionInUltraSpace")
        .field<&Data::renderLayer>("renderLayer");
}

}  // namespace client
