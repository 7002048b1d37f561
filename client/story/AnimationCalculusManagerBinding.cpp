#include "client/core/EventsDefine.h"
#include "client/story/AnimationCalculusManager.h"
#include "client/ui/controls/UIComponent.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

void bindAnimationCalculusManager(const engine::script::Module& module) {
    using Manager = AnimationCalculusManager;
    module.bindClass<Manager, engine::Component>("AnimationCalculusManager")
        .constant("AnimationCalculusManager_onAnimationEnd",
                  EventNames::AnimationCalculusManager_onAnimationEnd)
        .constant("AnimationCalculusManager_AnimationCalculusUIEvent",
                  EventNames::AnimationCalculusManager_AnimationCalculusUIEvent)
        .variableWithGetter<&Manager::instance>("instance")
        .method<&Manager::startAnimation>("startAnimation")
        .method<&Manager::skipAnimation>("skipAnimation")
        .method<&Manager::onAnimationEnd>("onAnimationEnd")
        .method<[](Manager&, std::int32_t id) { return Manager::getPreLoadRes(id); }>("getPreLoadRes")
        .method<[](Manager&, const std::shared_ptr<UIComponent>& control,
                   const engine::script::Table& table) { Manager::doTween(control, table); }>("doTween")
        .method<[](Manager&, const std::shared_ptr<UIComponent>& control) { Manager::killDoTween(control); }>(
            "killDoTween")
        // Scripts may call debugLog() on the manager or on its class.
        .method<[](Manager&, const std::string& text) { Manager::debugLog(text); }>("debugLog")
        .function<&Manager::debugLog>("debugLog");
}

}  // namespace client
