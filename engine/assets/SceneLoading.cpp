#include "engine/assets/SceneLoading.h"

#include "engine/core/Background.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/scene/Scenes.h"

#include <deque>
#include <functional>

namespace engine {
namespace {

// One after another, so that an unloading follows the loading that was asked for before it.
std::deque<std::function<void()>> waiting;
bool isBusy = false;

void startNext() {
    if (isBusy || waiting.empty()) return;
    isBusy = true;
    const auto step = std::move(waiting.front());
    waiting.pop_front();
    step();
}

void add(std::function<void()> step) {
    waiting.push_back(std::move(step));
    mainThread::post(&startNext);
}

}  // namespace

void SceneLoading::finish() {
    portion = 1;
    done = true;
    isBusy = false;
    mainThread::post(&startNext);
    finished();
}

std::shared_ptr<SceneLoading> SceneLoading::load(std::string name, Place place, VoidCallback finished) {
    auto loading = make<SceneLoading>();
    loading->finished = std::move(finished);
    add([loading, name = std::move(name), place] {
        const Handle<Bundle> bundle = Bundle::withScene(name);
        const auto content = bundle ? bundle->sceneContent(name) : std::nullopt;
        if (!content) {
            log::error("no open bundle has a scene '{}'", name);
            return loading->finish();
        }
        background::run([loading, name, place, bundle, content] {
            auto json = std::make_shared<Json>();
            const bool isRead = guarded("scene '" + name + "'", [&] { *json = Json::read(*content); });
            mainThread::post([loading, name, place, bundle, json, isRead] {
                loading->portion = 0.9f;
                if (isRead && bundle)
                    guarded("scene '" + name + "'", [&] {
                        Scenes& scenes = Scenes::getInstance();
                        if (place == Place::inPlaceOfOthers)
                            scenes.loadAlone(name, *json, bundle->references());
                        else
                            scenes.load(name, *json, bundle->references());
                    });
                loading->finish();
            });
        });
    });
    return loading;
}

std::shared_ptr<SceneLoading> SceneLoading::unload(std::string name, VoidCallback finished) {
    auto unloading = make<SceneLoading>();
    unloading->finished = std::move(finished);
    add([unloading, name = std::move(name)] {
        Scenes& scenes = Scenes::getInstance();
        if (const Handle<Scene> scene = scenes.loaded(name)) scenes.unload(*scene);
        unloading->finish();
    });
    return unloading;
}

}  // namespace engine
