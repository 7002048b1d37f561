#include "client/world/SceneBehaviours.h"
#include "engine/core/Class.h"

namespace client {

void registerWorldClasses() {
    using engine::Component;
    using engine::describe;

    describe<BillBoard, Component>("BillBoard")
        .field<&BillBoard::tx>("tx")
        .field<&BillBoard::ty>("ty")
        .field<&BillBoard::tz>("tz")
        .field<&BillBoard::faceMain>("faceMain");
    describe<ModelRandomPos, Component>("ModelRandomPos")
        .field<&ModelRandomPos::min>("min")
        .field<&ModelRandomPos::max>("max")
        .field<&ModelRandomPos::speed>("speed")
        .field<&ModelRandomPos::mspeed>("mspeed");
}

}  // namespace client
