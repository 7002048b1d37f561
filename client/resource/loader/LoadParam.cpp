#include "client/resource/loader/LoadParam.h"

#include "engine/app/Clock.h"

#include <algorithm>

namespace client {

const std::string& LoadParam::fileName() {
    if (_fileName.empty()) _fileName = url.substr(url.rfind('/') + 1);
    return _fileName;
}

void LoadParam::addKeepTime() {
    lastUseTime = engine::Clock::getInstance().realSeconds() + _keepTime;
}

void LoadParam::getOut(const std::string& ownerTag) {
    if (wasDestroyed) return;
    const auto ownerUses = std::ranges::find(reference, ownerTag, &OwnerUses::first);
    if (ownerUses != reference.end())
        ++ownerUses->second;
    else
        reference.emplace_back(ownerTag, 1);
}

void LoadParam::returnTo(const std::string& ownerTag) {
    const auto ownerUses = std::ranges::find(reference, ownerTag, &OwnerUses::first);
    if (ownerUses == reference.end()) return;
    if (--ownerUses->second == 0) reference.erase(ownerUses);
    if (reference.empty()) lastUseTime = engine::Clock::getInstance().realSeconds();
}

void LoadParam::Destroy(bool /*removeAll*/) {
    reference.clear();
    wasDestroyed = true;
}

bool LoadParam::checkDispose(bool ignoresKeepTime, bool removeAll) {
    if (haveEle() && !removeAll) return false;
    if (!ignoresKeepTime && engine::Clock::getInstance().realSeconds() - lastUseTime < _keepTime)
        return false;
    return isDone();
}

}  // namespace client
