#include "client/sdk/C_GameReported.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindC_GameReported(const engine::script::Module& module) {
    module.bindClass<C_GameReported>("C_GameReported")
        .variableWithGetter<&C_GameReported::Instance>("Instance")
        .method<&C_GameReported::reportedDataV2FromLua>("reportedDataV2FromLua")
        .method<&C_GameReported::reportedData>("reportedData");
}

void bindReportedTypeV2(const engine::script::Module& module) {
    auto events = module.bindEnumeration<ReportedTypeV2>("ReportedTypeV2");
#define CLIENT_EVENT_VALUE(name) events.value(#name, ReportedTypeV2::name);
    CLIENT_REPORTED_EVENTS(CLIENT_EVENT_VALUE)
#undef CLIENT_EVENT_VALUE
}

}  // namespace client
