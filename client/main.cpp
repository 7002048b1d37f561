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
        next += duration_cast<steady_clock::duration>(duration<double>(1.0 / rate));
        // Without this, the frames after a long one would come too fast, to make up for the lost time.
        next = std::max(next, steady_clock::now());
        std::this_thread::sleep_until(next);
    }

private:
    std::chrono::steady_clock::time_point next = std::chrono::steady_clock::now();
};

volatile std::sig_atomic_t isQuitRequested = 0;

/// On SIGTERM or SIGINT, the client ends after the current frame. A script with an endless loop would prevent
/// that, so running scripts are stopped at once, and again each second until the process has ended.
void requestQuit(int /*signal*/) {
    isQuitRequested = 1;
    engine::script::State::interrupt();
    alarm(1);
}

void prepare(const CommandLine& line) {
    engine::registerEngineClasses();
    registerGameClasses();
    engine::platform(line.platform);
    if (line.platform == engine::Platform::android && !engine::files::exists(line.package))
        throw engine::ArgumentError(
            "--package {}: there is no such file; android needs an application package", line.package);

    Application& application = Application::getInstance();
    application.dataPath(line.package);
    application.persistentDataPath(line.data + "/persistent");
    engine::StoredSettings::getInstance().open(line.data + "/stored.json");
    try {
        engine::readSettings(engine::files::readText(line.settings), Deployment::getInstance().table());
    } catch (const engine::FormatError& error) {
        throw engine::FormatError("{}: {}", line.settings, error.what());
    }
    SceneData::init();
    engine::log::plain("client: {}{}, package {}, data {}", engine::platformName(),
                       line.isHeadless ? " without a screen" : "", application.dataPath(),
                       application.persistentDataPath());
}

/// Runs the client until it quits. Returns false if the recording has failed.
bool run(const CommandLine& line) {
    prepare(line);
    Recording recording(line.play.empty() ? "" : engine::files::readText(line.play));
    engine::Window window(
        {.title = "Game", .width = line.width, .height = line.height, .isHeadless = line.isHeadless});
    const engine::Graphics graphics(window, engine::Graphics::ShaderCompilation::delaysModels);
    if (!line.isHeadless) engine::AudioOutput::getInstance().open();
    PhoneStandIn::getInstance().connect();
    if (line.gallery.empty())
        fillFirstScene();
    else
        fillWidgetGallery(line.gallery);

    FrameRateLimiter pace;
    while (!Application::getInstance().isQuitting()) {
        if (isQuitRequested) Application::getInstance().quit();
        window.readEvents();
        recording.play();
        engine::Frame::getInstance().run();
        engine::StoredSettings::getInstance().save();
        pace.wait();
    }
    // The threads end first, because they use what is destroyed after them.
    engine::VideoPlayer::stopAll();
    engine::AudioOutput::getInstance().close();
    engine::network::stop();
    engine::background::stop();
    engine::Scenes::getInstance().dispose();
    engine::Asset::disposeAll();
    engine::log::plain("client: the end");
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
