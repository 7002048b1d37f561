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
    /// Android, which WebRequest can read and Files can't. Follows the data path unless it is set.
    std::string packagedAssetsPath() const;
    void packagedAssetsPath(const std::string& path);
    /// For what the client writes; the player may delete all of it. The folder is made when its path is set.
    const std::string& persistentDataPath() const { return persistent; }
    void persistentDataPath(const std::string& path);

    /// Frames a second that the program's loop aims at; 0 or less: as many as it can.
    int targetFrameRate = 60;
    /// Stored, but without any effect: the game also runs while its window doesn't have the keyboard.
    bool runInBackground = false;

    /// Whether the window is minimised. The frame notifies the components of a change; the game runs on.
    bool isPaused = false;

    /// Ends the program after this frame: the running code finishes, and then onQuit() is called on every
    /// component.
    void quit() { quitting = true; }
    bool isQuitting() const { return quitting; }
    /// Always true: this is the game, not an editor that has it open.
    bool isPlaying() const { return true; }

    /// Shows a page in the browser, or opens another application by its own kind of address, like "tel:110".
    /// An address that leads to files of this device is refused with a line in the log.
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
