#include "client/core/TweenUtil.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

namespace client {
namespace {

using engine::VoidCallback;
using engine::script::Function;
using engine::script::Table;
using ObjectHandle = TweenUtil::SceneObject;
using Target = const TweenUtil::Target&;
using TargetRotation = const TweenUtil::TargetRotation&;
using FinishedCallback = const VoidCallback&;

/// Returns an empty callback if the script has left out the table or the function.
VoidCallback callbackOrEmpty(const Table& table, const Function& function) {
    return table ? engine::script::makeMethodCallback<>(table, function) : VoidCallback();
}

/// Calls `add` with a script's callback, which is a Lua function with its table. The target is (x, y, z).
template <void (*add)(ObjectHandle, float, float, float, float, float, FinishedCallback)>
void addTweenWithMethodCallback(ObjectHandle object, float time, float delay, float x, float y, float z,
                                const Table& table, const Function& function) {
    add(object, time, delay, x, y, z, callbackOrEmpty(table, function));
}

}  // namespace

void bindTweenUtil(const engine::script::Module& module) {
    module.bindClass<TweenUtil>("TweenUtil")
        .function<[](ObjectHandle object, float time, float delay, Target pos, TargetRotation rot,
                     Target scale, FinishedCallback onFinished, const Table& table,
                     const Function& function) {
            TweenUtil::addTweenLua(object, time, delay, pos, rot, scale, onFinished,
                                   callbackOrEmpty(table, function));
        }>("addTweenLua")
        .function<static_cast<void (*)(ObjectHandle, float, float, Target, TargetRotation, Target,
                                       FinishedCallback)>(&TweenUtil::addTween),
                  [](ObjectHandle object, float time, float delay, Target pos, TargetRotation rot,
                     Target scale, const Table& table, const Function& function) {
                      TweenUtil::addTween(object, time, delay, pos, rot, scale,
                                          callbackOrEmpty(table, function));
                  },
                  static_cast<void (*)(ObjectHandle, float, float, float, float, float, float, float, float,
                                       float, float, float, FinishedCallback)>(&TweenUtil::addTween),
                  [](ObjectHandle object, float time, float delay, float px, float py, float pz, float rx,
                     float ry, float rz, float sx, float sy, float sz, const Table& table,
                     const Function& function) {
                      TweenUtil::addTween(object, time, delay, px, py, pz, rx, ry, rz, sx, sy, sz,
                                          callbackOrEmpty(table, function));
                  }>("addTween")
        .function<&TweenUtil::addTweenTargetPos, &addTweenWithMethodCallback<&TweenUtil::addTweenTargetPos>>(
            "addTweenTargetPos")
        .function<&TweenUtil::addTweenTargetScale,
                  &addTweenWithMethodCallback<&TweenUtil::addTweenTargetScale>>("addTweenTargetScale")
        .function<&TweenUtil::addTweenTargetRot, &addTweenWithMethodCallback<&TweenUtil::addTweenTargetRot>>(
            "addTweenTargetRot")
        .function<&TweenUtil::addTransTween>("addTransTween")
        .function<&TweenUtil::getTweenStruct>("getTweenStruct")
        .function<&TweenUtil::stop>("stop")
        .function<&TweenUtil::dispose>("dispose");
}

}  // namespace client
