#pragma once

#include "engine/core/Shared.h"

#include <string>

namespace engine {

/// The process itself: where its files lie, how fast it runs and when it ends. Main thread only, but any
/// thread may read the folders, since only main() sets them.
class Application : public Permanent {
public:
    static Application& getInstance();

    /// All folders here are full paths, with "/" between names and none at the end.
    ///
    /// The folder that came with the application. On Android this is the package itself, a zip archive.
    const std::string& dataPath() const { return dataFolder; }
    void dataPath(const std::string& path);
    /// The folder of the packaged assets. By default it is "/StreamingAssets" in the data path, "/Raw" on an
    /// iPhone, and "jar:file://…!/assets" on Android, which WebRequest can read, but functions of Files.h
    /// can't.
    std::string packagedAssetsPath() const;
    void packagedAssetsPath(const std::string& path);
    /// The folder for files that the client writes. The player may delete all of them. Setting the path
    /// creates the folder.
    const std::string& persistentDataPath() const { return persistentDataFolder; }
    void persistentDataPath(const std::string& path);

    /// 0 or less means as many frames per second as possible.
    int targetFrameRate = 60;
    /// Stored, but without any effect: the game always runs on when another window has the keyboard.
    bool runInBackground = false;

    /// True while the window is minimised. The game runs on, but its components are notified when this
    /// changes.
    bool isPaused = false;

    /// Ends the program after this frame: the running code finishes, and then onQuit() is called on every
    /// component.
    void quit() { quitting = true; }
    bool isQuitting() const { return quitting; }
    /// Always true: this is the running game, and not an editor in which it is open.
    bool isPlaying() const { return true; }

    /// Shows a web page in the browser, or opens another application with an address like "tel:110". An
    /// address that leads to files of this device is refused, with a line in the log.
    void openUrl(const std::string& address);
    /// Meant to open a file with the system, for example to install a downloaded application package. Only a
    /// phone can do that, so this function just writes a line to the log.
    void openFileWithSystem(const std::string& path);

private:
    Application() = default;

    std::string dataFolder;
    std::string packagedAssetsFolder;
    std::string persistentDataFolder;
    bool quitting = false;
};

}  // namespace engine
