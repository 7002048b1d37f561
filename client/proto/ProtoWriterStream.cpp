#include "client/proto/ProtoWriterStream.h"

#include <algorithm>
#include <cstring>

namespace client {

char* ProtoWriterStream::grow(char* position, std::size_t room) {
    const std::size_t used = offset(position);
    const std::size_t size = std::max<std::size_t>({used + room + spare, 2 * offset(end), 16 * 1024});
    std::unique_ptr<char[]> larger(new char[size]);  // not make_unique, which would fill it with zeros
    std::memcpy(larger.get(), start, used);
    large = std::move(larger);
    start = large.get();
    end = start + size;
    return start + used;
}

}  // namespace client
