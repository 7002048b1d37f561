#include "client/proto/ProtoWriterStream.h"

#include <algorithm>
#include <cstring>

namespace client {

char* ProtoWriterStream::grow(char* position, std::size_t extraSize) {
    const std::size_t usedSize = offset(position);
    const std::size_t size =
        std::max<std::size_t>({usedSize + extraSize + maxNumberFieldSize, 2 * offset(end), 16 * 1024});
    std::unique_ptr<char[]> largerBuffer(new char[size]);  // not make_unique, which would fill it with zeros
    std::memcpy(largerBuffer.get(), start, usedSize);
    heapBuffer = std::move(largerBuffer);
    start = heapBuffer.get();
    end = start + size;
    return start + usedSize;
}

}  // namespace client
