#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"
#include "engine/script/EngineBindings.h"
#include "engine/ui/ContainerMembers.h"
#include "engine/ui/Localisation.h"

namespace engine {
namespace {

/// A script calls `PositionTween.begin(object, 0.2, target)` to move the object to `target` within 0.2 s.
template <class T, class State, auto readState>
T& beginTween(SceneObject& object, float duration, const State& to) {
    T& tween = object.getOrAdd<T>();
    tween.from = readState(object);
    tween.to = to;
    tween.duration = duration;
    tween.restart();
    return tween;
}

std::int32_t widthOf(const SceneObject& object) {
    const Handle<Widget> widget = object.get<Widget>();
    if (!widget) throw ArgumentError("{} has no widget", object.name());
    return widget->width();
}

}  // namespace

void bindWidgetContainer(const script::Module& module) {
    module.bindClass<WidgetContainer, Component>("WidgetContainer")
        .field<&WidgetContainer::onChange>("onChange");
}

void bindToggle(const script::Module& module) {
    module.bindClass<Toggle, WidgetContainer>("Toggle")
        .members(toggleMembers())
        .field<&Toggle::check>("check");
}

void bindProgressWidget(const script::Module& module) {
    module.bindClass<ProgressWidget, WidgetContainer>("ProgressWidget").members(progressWidgetMembers());
}

void bindSlider(const script::Module& module) {
    module.bindClass<Slider, ProgressWidget>("Slider").field<&Slider::onDragFinished>("onDragFinished");
}

void bindScrollBar(const script::Module& module) {
    module.bindClass<ScrollBar, Slider>("ScrollBar").members(scrollBarMembers());
}

void bindScrollView(const script::Module& module) {
    module.bindClass<ScrollView, WidgetContainer>("ScrollView")
        .members(scrollViewMembers())
        .field<&ScrollView::onDragFinished>("onDragFinished")
        .getter<&ScrollView::wasDragged>("wasDragged")
        .method<&ScrollView::showBeginning>("showBeginning");
}

void bindGrid(const script::Module& module) {
    module.bindClass<Grid, WidgetContainer>("Grid").members(gridMembers()).method<&Grid::arrange>("arrange");
}

void bindLocalisation(const script::Module& module) {
    module.bindClass<Localisation>("Localisation")
        .function<&Localisation::get>("get")
        .function<&Localisation::exists>("exists")
        .function<&Localisation::set>("set")
        .variable<const std::string&, &Localisation::language, &Localisation::language>("language")
        .variable<&Localisation::load>("load")
        .variable<&Localisation::onLocalise>("onLocalise");
}

void bindWidgetTween(const script::Module& module) {
    module.bindClass<WidgetTween, Component>("WidgetTween")
        .members(widgetTweenMembers())
        .field<&WidgetTween::onFinished>("onFinished")
        .method<[](WidgetTween& tween, std::optional<bool> isForward) {
            tween.play(isForward.value_or(true));
        }>("play")
        .method<&WidgetTween::restart>("restart")
        .getter<&WidgetTween::playedFraction>("part");
}

void bindTweenStyle(const script::Module& module) {
    module.bindEnumeration<WidgetTween::Style>("Style")
        .value("once", WidgetTween::Style::once)
        .value("loop", WidgetTween::Style::loop)
        .value("pingPong", WidgetTween::Style::pingPong);
}

void bindPositionTween(const script::Module& module) {
    constexpr auto readPosition = [](const SceneObject& object) {
        return object.transform().localPosition();
    };
    module.bindClass<PositionTween, WidgetTween>("PositionTween")
        .members(fromAndToMembers<PositionTween>())
        .function<&beginTween<PositionTween, Vector3, readPosition>>("begin");
}

void bindScaleTween(const script::Module& module) {
    constexpr auto readScale = [](const SceneObject& object) { return object.transform().localScale(); };
    module.bindClass<ScaleTween, WidgetTween>("ScaleTween")
        .members(fromAndToMembers<ScaleTween>())
        .function<&beginTween<ScaleTween, Vector3, readScale>>("begin");
}

void bindRotationTween(const script::Module& module) {
    constexpr auto readEuler = [](const SceneObject& object) { return object.transform().localEuler(); };
    module.bindClass<RotationTween, WidgetTween>("RotationTween")
        .members(fromAndToMembers<RotationTween>())
        .function<&beginTween<RotationTween, Vector3, readEuler>>("begin");
}

void bindWidthTween(const script::Module& module) {
    module.bindClass<WidthTween, WidgetTween>("WidthTween")
        .members(fromAndToMembers<WidthTween>())
        .function<&beginTween<WidthTween, std::int32_t, &widthOf>>("begin");
}

}  // namespace engine
