#include "client/CommandLine.h"
#include "client/Gallery.h"
#include "client/GameClasses.h"
#include "client/PhoneStandIn.h"
#include "client/Recording.h"
#include "client/core/Deployment.h"
#include "client/core/SceneData.h"
#include "client/start/FirstScene.h"
#include "engine/EngineClasses.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/app/Settings.h"
#include "engine/app/StoredSettings.h"
#include "engine/assets/Asset.h"
#include "engine/audio/AudioOutput.h"
#include "engine/core/Background.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Memory.h"
#include "engine/device/Window.h"
#include "engine/net/Network.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"
#include "engine/script/State.h"
#include "engine/video/VideoPlayer.h"

#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <thread>

namespace client {
namespace {

using engine::Application;

/// Sleeps until the next frame is due.
class FrameRateLimiter {
public:
    void wait() {
        using namespace std::chrono;
        const int rate = Application::getInstance().targetFrameRate;
        if (rate <= 0) return;
        nextFrameTime += duration_cast<steady_clock::duration>(duration<double>(1.0 / rate));
        // Without this, the frames after a long one would come too fast, to make up for the lost time.
        nextFrameTime = std::max(nextFrameTime, steady_clock::now());
        std::this_thread::sleep_until(nextFrameTime);
    }

private:
    std::chrono::steady_clock::time_point nextFrameTime = std::chrono::steady_clock::now();
};

volatile std::sig_atomic_t isQuitRequested = 0;

/// On SIGTERM or SIGINT, the client ends after the current frame. A script with an endless loop would prevent
/// that, so running scripts are stopped at once, and again each second until the process has ended.
void requestQuit(int /*signal*/) {
    isQuitRequested = 1;
    engine::script::State::interrupt();
    alarm(1);
}

void prepareClient(const CommandLine& commandLine) {
    engine::registerEngineClasses();
    registerGameClasses();
    engine::platform(commandLine.platform);
    if (commandLine.platform == engine::Platform::android && !engine::files::exists(commandLine.packagePath))
        throw engine::ArgumentError(
            "--package {}: there is no such file; android needs an application package",
            commandLine.packagePath);

    Application& application = Application::getInstance();
    application.dataPath(commandLine.packagePath);
    application.persistentDataPath(commandLine.dataFolder + "/persistent");
    engine::StoredSettings::getInstance().open(commandLine.dataFolder + "/stored.json");
    try {
        engine::readSettings(engine::files::readText(commandLine.settingsFile),
                             Deployment::getInstance().allSettings());
    } catch (const engine::FormatError& error) {
        throw engine::FormatError("{}: {}", commandLine.settingsFile, error.what());
    }
    SceneData::init();
    engine::log::info("client: {}{}, package {}, data {}", engine::platformName(),
                      commandLine.isHeadless ? " without a screen" : "", application.dataPath(),
                      application.persistentDataPath());
}

/// Runs the client until it quits. Returns false if the recording has failed.
bool run(const CommandLine& commandLine) {
    prepareClient(commandLine);
    Recording recording(
        commandLine.recordingFile.empty() ? "" : engine::files::readText(commandLine.recordingFile));
    engine::Window window({.title = "Game",
                           .width = commandLine.width,
                           .height = commandLine.height,
                           .isHeadless = commandLine.isHeadless});
    const engine::Graphics graphics(window, engine::Graphics::ShaderCompilation::delaysModels);
    if (!commandLine.isHeadless) engine::AudioOutput::getInstance().open();
    PhoneStandIn::getInstance().connect();
    if (commandLine.toolkitBundle.empty())
        fillFirstScene();
    else
        fillWidgetGallery(commandLine.toolkitBundle);

    FrameRateLimiter frameRateLimiter;
    while (!Application::getInstance().isQuitting()) {
        if (isQuitRequested) Application::getInstance().quit();
        window.readEvents();
        recording.play();
        engine::Frame::getInstance().run();
        engine::StoredSettings::getInstance().save();
        frameRateLimiter.wait();
    }
    // The threads end first, because they use what is destroyed after them.
    engine::VideoPlayer::stopAll();
    engine::AudioOutput::getInstance().close();
    engine::network::stopTransfers();
    engine::background::stop();
    engine::Scenes::getInstance().dispose();
    engine::Asset::disposeAll();
    engine::log::info("client: the end");
    return !recording.hasFailed();
}

}  // namespace
}  // namespace client

int main(int argc, char** argv) {
    engine::keepFreedMemory();
    for (const int signal : {SIGTERM, SIGINT, SIGALRM}) std::signal(signal, &client::requestQuit);
    try {
        return client::run(client::CommandLine::read({argv + 1, argv + argc})) ? 0 : 1;
    } catch (const std::exception& error) {
        engine::log::error("client: {}", error.what());
        return 1;
    }
}
