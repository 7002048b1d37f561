#include "client/ui/windows/TipsData.h"

#include "client/config/LanUtil.h"

namespace client {

std::string TipsData::subName() const {
    return _subName ? *_subName : LanUtil::getValue(105029);
}
std::string TipsData::cancelName() const {
    return _cancelName ? *_cancelName : LanUtil::getValue(LanUtil::cancelTextId);
}

}  // namespace client
