#include "client/actor/RolePlayer.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindArriveActionVo(const engine::script::Module& module) {
    using Action = ArriveActionVo;
    module.bindClass<Action>("ArriveActionVo")
        .constructors<Action()>()
        .method<[](Action& act) { act.exce(); }, [](Action& act, RolePlayer& actor) { act.exce(actor); },
                [](Action& act, AnimalPlayer& actor) { act.exce(actor); }>("exce")
        .field<&Action::next>("next")
        .field<&Action::range>("range")
        .field<&Action::resetToStandAction>("resetToStandAction");
}

}  // namespace client
