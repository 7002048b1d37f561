#pragma once

#include "engine/core/Shared.h"

#include <string>

namespace engine {

/// The process itself: where its files lie, how fast it runs and when it ends.
/// Main thread only, except reading the folders, which stay as main() set them.
class Application : public Permanent {
public:
    static Application& getInstance();

    /// The folders are full paths with "/" between names and none at the end.
    ///
    /// What came with the application. On Android this is the package itself, a zip archive.
    const std::string& dataPath() const { return data; }
    void dataPath(const std::string& path);
    /// Packaged assets: "/StreamingAssets" in the data path, "/Raw" on iPhone, "jar:file://…!/assets" on
    /// Android, which the network folder reads, not Files. Follows the data path unless it is set.
    std::string packagedAssetsPath() const;
    void packagedAssetsPath(const std::string& path);
    /// What the client writes and the player may empty. Made when it is set.
    const std::string& persistentDataPath() const { return persistent; }
    void persistentDataPath(const std::string& path);

    /// Frames a second that the program's loop aims at; 0 or less: as many as it can.
    int targetFrameRate = 60;
    /// Kept only: the game never stops for a window without the keyboard.
    bool runInBackground = false;

    /// The window is minimised. The frame tells the components when this changes; the game runs on meanwhile.
    bool isPaused = false;

    /// The running code finishes; at the end of the frame every component gets its quit step and the program
    /// ends.
    void quit() { quitting = true; }
    bool isQuitting() const { return quitting; }
    /// Always: this is the game, not an editor that has it open.
    bool isPlaying() const { return true; }

    /// Shows a page in the browser, or calls another application by its own kind of address. What leads to
    /// files of this device is refused with a line in the log.
    void openUrl(const std::string& address);
    /// Hands a file to the system, like a downloaded application package. Only a phone can install one, so
    /// here it is logged. Works after quit(), too.
    void openFile(const std::string& path);

private:
    Application() = default;

    std::string data;
    std::string packagedAssets;
    std::string persistent;
    bool quitting = false;
};

}  // namespace engine
