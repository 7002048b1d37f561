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

void LoadParam::getOut(const std::string& str) {
    if (destroyed) return;
    const auto uses = std::ranges::find(reference, str, &Uses::first);
    if (uses != reference.end())
        ++uses->second;
    else
        reference.emplace_back(str, 1);
}

void LoadParam::returnTo(const std::string& str) {
    const auto uses = std::ranges::find(reference, str, &Uses::first);
    if (uses == reference.end()) return;
    if (--uses->second == 0) reference.erase(uses);
    if (reference.empty()) lastUseTime = engine::Clock::getInstance().realSeconds();
}

void LoadParam::Destroy(bool /*removeAll*/) {
    reference.clear();
    destroyed = true;
}

bool LoadParam::checkDispose(bool checkNoUse, bool removeAll) {
    if (haveEle() && !removeAll) return false;
    if (!checkNoUse && engine::Clock::getInstance().realSeconds() - lastUseTime < _keepTime) return false;
    return isDone();
}

}  // namespace client
