#include "client/actor/ConstructionPlayer.h"
#include "client/data/StructureData.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"

#include <optional>

namespace client {
namespace {

using Building = ConstructionPlayer;

template <const char* property>
void setPropertyColour(Building& building, const std::string& objName, const std::string& targetName, float r,
                       float g, float b, std::optional<float> /*a*/) {
    building.setPartColour(property, objName, targetName, {r, g, b});
}
constexpr char mainColourProperty[] = "_Color";
constexpr char emissionColourProperty[] = "_EmissionColor";
constexpr char backColourProperty[] = "_backColor";

}  // namespace

void bindConstructionPlayer(const engine::script::Module& module) {
    module.bindClass<Building, ThingPlayer>("ConstructionPlayer")
        .constructors<Building(), Building(ThingPlayer::Object)>()
        .getter<&Building::sData>("sData")
        .method<&Building::showClickInfo>("showClickInfo")
        .method<&Building::refreshHeadShowInfo>("refreshHeadShowInfo")
        .method<&Building::refreshHeadShowInfo>("fightUpdate")
        .method<&Building::showEventInfo>("showEventInfo")

        .method<[](Building& building, std::optional<bool> isLocked) {
            building.setIsLock(isLocked.value_or(false));
        }>("setIsLock")
        .method<&setPropertyColour<mainColourProperty>>("setColorByName")
        .method<&setPropertyColour<emissionColourProperty>>("setEmissionColorByName")
        .method<&setPropertyColour<backColourProperty>>("setBackColorByName")
        .method<&Building::setShadowState>("setShadowState")

        .method<&Building::addHangerEffect>("addHangerEffect")
        .method<&Building::hasHangerEffect>("hasHangerEffect")
        .method<&Building::showHideEffect>("showHideEffect")

        .method<&Building::playFirework>("playFirework")
        .method<&Building::cancelFirework>("cancelFirework")
        .method<[](Building& building, std::optional<float> /*seconds*/) { building.doFirework(); }>(
            "doFirework");
}

}  // namespace client
