#include "tests/client/update/UpdateTest.h"

#include <signal.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <functional>
#include <set>

namespace client {
namespace {

/// Runs a function in processes that can be killed. They are forked from a helper process, which the
/// constructor starts. Construct this object before the client starts other threads, because a forked process
/// has no copies of them.
class KillableProcesses {
public:
    explicit KillableProcesses(const std::function<void(const char* text)>& run) {
        if (::pipe(textPipe.data()) != 0 || ::pipe(idPipe.data()) != 0) throw engine::Error("no pipes");
        if (fork() != 0) return;
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        signal(SIGCHLD, SIG_IGN);  // the system removes ended processes by itself
        std::array<char, 64> text{};
        while (::read(textPipe[0], text.data(), text.size()) > 0) {
            const pid_t process = fork();
            if (process == 0) {
                prctl(PR_SET_PDEATHSIG, SIGKILL);
                run(text.data());
                _exit(0);
            }
            if (::write(idPipe[1], &process, sizeof process) < 0) break;
        }
        _exit(0);
    }

    pid_t start(const std::string& text) const {
        pid_t process = 0;
        if (::write(textPipe[1], text.c_str(), text.size() + 1) < 0 ||
            ::read(idPipe[0], &process, sizeof process) <= 0)
            throw engine::Error("the process doesn't start");
        return process;
    }
    static void kill(pid_t process) {
        ::kill(process, SIGKILL);
        while (::kill(process, 0) == 0) std::this_thread::yield();
    }

private:
    std::array<int, 2> textPipe{};
    std::array<int, 2> idPipe{};
};

TEST_F(UpdateTest, anUpdateMakesProgressEvenIfItIsKilledRepeatedly) {
    const KillableProcesses clientProcesses([this](const char* host) {
        ServerConfig::cdn_server = host;
        UrlManager::CDNResPath = "/qzResources";
        update();
        backgroundDownload.checkWebBackState();
        while (true) tick(0.05);
    });
    std::map<std::string, std::string> oldFiles;
    std::map<std::string, std::string> newFiles;
    for (int i = 1; i <= 60; ++i) {
        const std::string path = (i % 6 == 0 ? "/maps/" : "/lua/") + std::to_string(i);
        oldFiles[path] = "old " + std::to_string(i);
        newFiles[path] = std::string(20'000, 'n') + std::to_string(i);
    }
    publish(oldFiles, {.res = 1});
    update();
    downloadInBackground();

    // The server first sends only half of this file. A later run of the client has to continue the download.
    const std::string largePath = "/lua/0";
    newFiles[largePath] = std::string(300'000, 'l');
    publish(newFiles, {.res = 2});
    server->webServer().failRequests(server->path(largePath), standin::Fault::stall, 1);
    const auto isHalfDownloaded = [&] {
        return engine::files::exists(localPath(largePath + "_")) &&
               engine::files::fileSize(localPath(largePath + "_")) == 150'000;
    };
    const auto isStored = [&](const auto& file) { return storedContent(file.first) == file.second; };
    std::set<std::string> storedPaths;
    std::size_t checkedRequestCount = server->webServer().requests().size();
    bool hasResumedDownload = false;
    for (int run = 0; run < 20; ++run) {
        const pid_t clientProcess = clientProcesses.start(server->webServer().host());
        const std::size_t targetFileCount =
            std::min(storedPaths.size() + 1 + static_cast<std::size_t>(run % 4), newFiles.size());
        while (static_cast<std::size_t>(std::ranges::count_if(newFiles, isStored)) < targetFileCount ||
               (run == 0 && !isHalfDownloaded()))
            std::this_thread::yield();
        KillableProcesses::kill(clientProcess);

        const auto requests = server->webServer().requests();
        for (; checkedRequestCount < requests.size(); ++checkedRequestCount) {
            const std::string path = requests[checkedRequestCount].path.substr(server->path("").size());
            EXPECT_FALSE(storedPaths.contains(path))
                << path << " was requested again although it was complete";
            hasResumedDownload = hasResumedDownload || requests[checkedRequestCount].range == "bytes=150000-";
        }
        for (const auto& file : newFiles)
            if (isStored(file)) storedPaths.insert(file.first);
    }
    EXPECT_TRUE(hasResumedDownload);

    publish(oldFiles, {.res = 1});
    restart();
    downloadInBackground();
    for (const auto& file : oldFiles) EXPECT_TRUE(isStored(file)) << file.first;
    EXPECT_EQ(storedContent("/resVersion.txt"), "1");
}

}  // namespace
}  // namespace client
