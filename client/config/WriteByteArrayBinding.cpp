#include "client/config/WriteByteArray.h"
#include "engine/core/Error.h"
#include "engine/script/BoundClass.h"

namespace client {
namespace {

/// Scripts may pass an empty text, but not nil.
template <void (WriteByteArray::*write)(std::string_view)>
void writeOrThrowIfNil(WriteByteArray& writer, const std::optional<std::string_view>& value) {
    if (!value) throw engine::ArgumentError("there is nothing to write");
    (writer.*write)(*value);
}

}  // namespace

void bindWriteByteArray(const engine::script::Module& module) {
    module.bindClass<WriteByteArray>("WriteByteArray")
        .constructors<WriteByteArray()>()
        .method<&WriteByteArray::writeByte>("writeByte")
        .method<&WriteByteArray::writeBool>("writeBool")
        .method<&WriteByteArray::writeBoolean>("writeBoolean")
        .method<&WriteByteArray::writeInt16>("writeInt16")
        .method<&WriteByteArray::writeInt32>("writeInt32")
        .method<&WriteByteArray::writeIntLong>("writeIntLong")
        .method<&writeOrThrowIfNil<&WriteByteArray::writeString>>("writeString")
        .method<&writeOrThrowIfNil<&WriteByteArray::writeByteList>>("writeByteList")
        .method<&WriteByteArray::getBytes>("getBytes")
        .method<&WriteByteArray::clear>("clear");
}

}  // namespace client
