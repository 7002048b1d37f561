#include "client/core/ContainerUtil.h"
#include "client/core/GlobalVar.h"
#include "client/lua/LuaCommand.h"
#include "client/lua/LuaUtilParts.h"
#include "client/resource/holders/ShaderMananger.h"
#include "client/scene/GameWorld.h"
#include "client/scene/Scene3DManager.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scenes.h"
#include "engine/script/List.h"

namespace client {
namespace {

using engine::Value;
using engine::script::Table;

Value sceneRoot(const std::string& sceneName) {
    if (const auto scene = engine::Scenes::getInstance().loaded(sceneName))
        for (engine::SceneObject& root : scene->roots())
            if (root.name() == "scene") return &root;
    return {};
}

Value objectNameUnderPointer() {
    constexpr float maxDistance = 100;
    const auto camera = engine::Camera::main();
    if (!camera) return {};
    const auto hit = engine::castRay(camera->rayThrough(engine::Input::getInstance().pointer()), maxDistance);
    return hit ? Value(hit->object->name()) : Value();
}

void changeShader(const Table& parameters) {
    const auto room = ContainerUtil::getConainer(parameters.parse<std::string>("roomName"));
    const auto name = parameters.parse<std::string>("goName");
    const auto shaderName = parameters.parse<std::string>("shaderName");
    const auto object = room ? room->find(name) : nullptr;
    if (!object) return;
    const auto renderer = object->get<engine::Renderer>();
    if (!renderer) throw engine::ArgumentError("'{}' has no renderer", name);
    if (const auto shader = ShaderMananger::getInstance().getShader(shaderName))
        renderer->material()->shader(shader);
}

}  // namespace

LuaCommands sceneCommands() {
    static constexpr LuaCommand commands[]{
        {100, "returns the top object \"scene\" of the loaded scene with this name",
         [](const std::string& name) { return sceneRoot(name); }},
        {109, "does nothing, but needs true or false",
         [](bool show) { Scene3DManager::showHideBlockThingInScene(show); }},
        {117, "stops the map's camera, which moves during and after a drag",
         [] {
             if (!GlobalVar::gameWorld) throw engine::ArgumentError("the player hasn't entered the game");
             GlobalVar::gameWorld->removeCamMoveTween();
         }},
        {121, "hides the effects and models of the scene that is shown",
         [] {
             const auto scene = Scene3DManager::instance().curShowScene();
             if (!scene) throw engine::ArgumentError("no scene is shown");
             scene->hideEffectAndModel();
         }},
        {129, "returns the name of the object under the pointer", [] { return objectNameUnderPointer(); }},
        {130, "changes the shader of an object; needs a table with roomName, goName and shaderName",
         [](const Table& parameters) { changeShader(parameters); }},
    };
    return commands;
}

void bindScenes(LuaUtilBinding& luaUtil) {
    luaUtil.variableWithGetter<[] { return Scene3DManager::instance().curShowSceneId(); }>("curShowSceneId")
        .function<&GameWorld::setBlurVolumeValue>("setBlurVolumeValue")
        .function<[](const engine::Vector3& start, const engine::Vector3& end, std::int32_t sceneId) {
            return Scene3DManager::findPath(sceneId, start, end);
        }>("findPath");
}

}  // namespace client
