#include "client/scene/WorldMapUtil.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

void bindWorldMapUtil(const engine::script::Module& module) {
    using Util = WorldMapUtil;
    module.bindClass<Util>("WorldMapUtil")
        .function<&Util::genPath>("genPath")
        .function<&Util::moveToPos>("moveToPos")
        .function<&Util::moveTo>("moveTo")
        .function<&Util::canGotoTargetScene>("canGotoTargetScene")
        .function<&Util::findMapPath>("findMapPath")
        .function<&Util::genArriveActionVo>("genArriveActionVo");
}

}  // namespace client
