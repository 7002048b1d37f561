#include "engine/assets/SceneLoading.h"

#include "engine/assets/ReadAhead.h"
#include "engine/core/Background.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/scene/Scenes.h"

#include <deque>
#include <functional>
#include <utility>

namespace engine {
namespace {

// Loads and unloads run one after another, so that an unload follows the load that was requested before it.
std::deque<std::function<void()>> waitingSceneChanges;
bool isSceneChanging = false;

void startNextSceneChange() {
    if (isSceneChanging || waitingSceneChanges.empty()) return;
    isSceneChanging = true;
    const auto sceneChange = std::move(waitingSceneChanges.front());
    waitingSceneChanges.pop_front();
    sceneChange();
}

void queueSceneChange(std::function<void()> sceneChange) {
    waitingSceneChanges.push_back(std::move(sceneChange));
    mainThread::post(&startNextSceneChange);
}

}  // namespace

struct SceneLoading::Content {
    std::string name;
    LoadMode mode;
    Handle<Bundle> bundle;
    Json json;
    std::shared_ptr<const ReadAhead> assets;
};

void SceneLoading::finish(bool hasSucceeded) {
    ownProgress = 1;
    done = true;
    failed = !hasSucceeded;
    isSceneChanging = false;
    mainThread::post(&startNextSceneChange);
    onFinished();
}

std::shared_ptr<SceneLoading> SceneLoading::load(std::string name, LoadMode mode, VoidCallback onFinished) {
    auto loading = make<SceneLoading>();
    loading->onFinished = std::move(onFinished);
    queueSceneChange([loading, name = std::move(name), mode] {
        // Whatever fails here, finish() must be called, or the next load would never start.
        if (!runGuarded("scene '" + name + "'", [&] { loading->read(name, mode); })) loading->finish(false);
    });
    return loading;
}

void SceneLoading::read(const std::string& name, LoadMode mode) {
    if (isCancelled) return finish(false);
    const Handle<Bundle> bundle = Bundle::findByScene(name);
    if (!bundle) {
        log::error("no open bundle has a scene '{}'", name);
        return finish(false);
    }
    auto text = bundle->sceneContent(name);
    background::run([self = std::static_pointer_cast<SceneLoading>(shared_from_this()), name, mode, bundle,
                     text = std::move(*text)] {
        auto content = std::make_shared<Content>(Content{name, mode, bundle, {}, {}});
        std::vector<std::string> names;
        const bool isParsed = runGuarded("scene '" + name + "'", [&] {
            content->json = Json::read(text);
            names = ReadAhead::possibleAssetNamesIn(content->json);
        });
        mainThread::post([self, content, names, isParsed] {
            if (!isParsed) return self->finish(false);
            if (content->bundle) content->assets = ReadAhead::loadNamed(*content->bundle, names);
            self->build(content);
        });
    });
}

/// Waits until all assets to which the scene refers are read, then builds it.
void SceneLoading::build(const std::shared_ptr<const Content>& content) {
    if (isCancelled) return finish(false);
    if (content->bundle && !content->assets->isDone()) {
        ownProgress = 0.9f * content->assets->progress();
        return mainThread::post([self = std::static_pointer_cast<SceneLoading>(shared_from_this()), content] {
            self->build(content);
        });
    }
    if (!content->bundle) {
        log::error("the bundle of scene '{}' was closed while it was loaded", content->name);
        return finish(false);
    }
    finish(runGuarded("scene '" + content->name + "'", [&] {
        Scenes& scenes = Scenes::getInstance();
        const auto& references = content->bundle->references();
        loadedScene = content->mode == LoadMode::inPlaceOfOtherScenes
                          ? scenes.loadAsOnlyScene(content->name, content->json, references)
                          : scenes.load(content->name, content->json, references);
    }));
}

std::shared_ptr<SceneLoading> SceneLoading::unload(std::string name, VoidCallback onFinished) {
    auto unloading = make<SceneLoading>();
    unloading->onFinished = std::move(onFinished);
    queueSceneChange([unloading, name = std::move(name)] {
        unloading->finish(runGuarded("scene '" + name + "'", [&] {
            Scenes& scenes = Scenes::getInstance();
            if (const Handle<Scene> scene = scenes.loaded(name)) scenes.unload(*scene);
        }));
    });
    return unloading;
}

std::shared_ptr<SceneLoading> SceneLoading::unload(std::shared_ptr<SceneLoading> loading,
                                                   VoidCallback onFinished) {
    loading->isCancelled = true;
    auto unloading = make<SceneLoading>();
    unloading->onFinished = std::move(onFinished);
    queueSceneChange([unloading, loading = std::move(loading)] {
        unloading->finish(runGuarded("a scene that goes", [&] {
            if (loading->scene()) Scenes::getInstance().unload(*loading->scene());
        }));
    });
    return unloading;
}

}  // namespace engine
