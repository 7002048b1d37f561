#include "engine/app/Application.h"
#include "engine/app/Platform.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {

void bindApplication(const script::Module& module) {
    module.bindClass<Application>("Application")
        .function<&Application::getInstance>("getInstance")
        .readOnlyProperty<const std::string&, &Application::dataPath>("dataPath")
        .readOnlyProperty<std::string, &Application::packagedAssetsPath>("packagedAssetsPath")
        .readOnlyProperty<const std::string&, &Application::persistentDataPath>("persistentDataPath")
        .getter<[](const Application&) { return platform(); }>("platform")
        .field<&Application::targetFrameRate>("targetFrameRate")
        .field<&Application::runInBackground>("runInBackground")
        .readOnlyField<&Application::isPaused>("isPaused")
        .getter<&Application::isPlaying>("isPlaying")
        .method<&Application::openUrl>("openUrl")
        .method<&Application::quit>("quit");
}

void bindPlatform(const script::Module& module) {
    module.bindEnumeration<Platform>("Platform")
        .value("windowsPlayer", Platform::windowsPlayer)
        .value("windowsEditor", Platform::windowsEditor)
        .value("android", Platform::android)
        .value("iphone", Platform::iphone)
        .value("macosPlayer", Platform::macosPlayer)
        .value("macosEditor", Platform::macosEditor)
        .value("other", Platform::other);
}

}  // namespace engine
