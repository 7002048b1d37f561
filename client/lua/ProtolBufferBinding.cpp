#include "client/lua/ProtolBuffer.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindProtolBuffer(const engine::script::Module& module) {
    module.bindClass<ProtolBuffer>("ProtolBuffer")
        .variable<&ProtolBuffer::msgid>("msgid")
        .variable<&ProtolBuffer::data>("data");
}

}  // namespace client
