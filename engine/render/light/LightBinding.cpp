#include "engine/render/light/LightMembers.h"
#include "engine/script/EngineBindings.h"
#include "engine/script/List.h"

namespace engine {

void bindLight(const script::Module& module) {
    module.bindClass<Light, Component>("Light").members(lightMembers()).function<[] {
        std::vector<Handle<Light>> lights;
        for (Light& light : Light::all()) lights.push_back(light);
        return lights;
    }>("all");
}

void bindSurroundings(const script::Module& module) {
    module.bindClass<Surroundings, Component>("Surroundings")
        .members(surroundingsMembers())
        .function<&Surroundings::current>("current");
}

}  // namespace engine
