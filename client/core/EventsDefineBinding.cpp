#include "client/core/EventsDefine.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindEventsDefine(const engine::script::Module& module) {
    auto events = module.bindClass<EventsDefine>("EventsDefine");
    for (const char* name : EventsDefine::allNames) events.constant(name, name);
}

}  // namespace client
