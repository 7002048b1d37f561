#include "client/lua/TextOrNil.h"
#include "client/scene/PostProfile.h"
#include "client/scene/Scene3DManager.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {
namespace {

using Manager = Scene3DManager;
using engine::script::Function;
using engine::script::Table;

}  // namespace

void bindScene3DManager(const engine::script::Module& module) {
    module.bindClass<Manager>("Scene3DManager")
        .variableWithGetter<&Manager::instance>("instance")
        .method<[](Manager& manager, std::int32_t sceneId, const Table& tab, const Function& fun,
                   bool bShowProgressBar) {
            manager.OpenSceneBySceneId(sceneId, tab, fun, bShowProgressBar);
        }>("OpenSceneBySceneId")
        .method<[](Manager& manager, std::int32_t sceneId, bool show) {
            manager.checkSceneShowOrHide(sceneId, show);
        }>("checkSceneShowOrHide")
        .method<&Manager::destorySceneBySceneId>("destorySceneBySceneId")
        .method<&Manager::destoryAllScene>("destoryAllScene")
        .method<[](const Manager&, std::int32_t sceneId, const engine::Vector3& start,
                   const engine::Vector3& end) { return Manager::findPath(sceneId, start, end); }>("findPath")
        .method<&Manager::showSceneMesh>("showSceneMesh")
        .method<&Manager::resetShader>("resetShader")
        .method<&Manager::showHideSceneContent>("showHideSceneContent")
        .method<&Manager::showHideSceneContent>("showHideSceneLight")
        .field<&Manager::sceneDependsDic>("sceneDependsDic")
        .property<std::int32_t, &Manager::curShowSceneId, &Manager::curShowSceneId>("curShowSceneId")
        .readOnlyProperty<bool, &Manager::isInMainScene>("isInMainScene")
        .accessors<[](const Manager&) { return textOrNil(PostProfile::getInstance().curGlobalVolume); },
                   [](const Manager&, const std::string& path) {
                       PostProfile::getInstance().curGlobalVolume = path;
                   }>("curGlobalVolume")
        .field<&Manager::isLoadSceneAsync>("isLoadSceneAsync");
}

}  // namespace client
