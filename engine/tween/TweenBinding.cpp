#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"
#include "engine/script/EngineBindings.h"
#include "engine/tween/Tween.h"

namespace engine {
namespace {

/// Scripts set the ease by its name, like "outCubic", or by its number.
void setEase(Tween& tween, const Value& easeValue) {
    std::optional<Ease> ease;
    if (const std::string* name = easeValue.asText())
        ease = easeFromName(*name);
    else if (const auto number = easeValue.asInt32())
        ease = Ease(*number);
    if (!ease) throw ArgumentError("there is no ease '{}'", easeValue.text());
    tween.ease = *ease;
}

}  // namespace

void bindTween(const script::Module& module) {
    module.bindClass<Tween>("Tween")
        .function<&Tween::move>("move")
        .function<&Tween::moveY>("moveY")
        .function<&Tween::scale>("scale")
        .function<[](SceneObject& target, float duration, const Vector3& strength, std::optional<int> count,
                     std::optional<float> randomness) {
            Shake shake{.duration = duration, .strength = strength};
            shake.count = count.value_or(shake.count);
            shake.randomness = randomness.value_or(shake.randomness);
            return Tween::shake(target, shake);
        }>("shake")
        .function<&Tween::number>("number")
        .function<&Tween::stopAll>("stopAll")
        .function<&Tween::finishAll>("finishAll")
        .field<&Tween::duration>("duration")
        .field<&Tween::delay>("delay")
        .accessors<[](const Tween& tween) { return tween.ease; }, &setEase>("ease")
        .field<&Tween::onUpdate>("onUpdate")
        .field<&Tween::onEnd>("onEnd")
        .method<&Tween::restart>("restart")
        .method<&Tween::stop>("stop")
        .method<&Tween::finish>("finish")
        .getter<&Tween::isRunning>("isRunning");
}

}  // namespace engine
