#include "client/ui/windows/TipsData.h"

#include "client/config/LanUtil.h"

namespace client {
namespace {

constexpr std::int32_t defaultConfirmTextId = 105029;  // other code uses LanUtil::confirmTextId

}  // namespace

std::string TipsData::subName() const {
    return _subName ? *_subName : LanUtil::getValue(defaultConfirmTextId);
}
std::string TipsData::cancelName() const {
    return _cancelName ? *_cancelName : LanUtil::getValue(LanUtil::cancelTextId);
}

}  // namespace client
