#pragma once

#include "engine/core/Shared.h"

#include <string>
#include <unordered_set>
#include <vector>

namespace client {

/// Records every resource that the client has requested, with the time of writing, in
/// "RecordLoadResTool/res_log.txt" below the local resource folder. The file shows which resources players
/// need early, so that the next package can include them. The file grows from run to run and names each
/// resource once. Without a local folder, nothing is written. Main thread only.
class RecordeBundles : public engine::Permanent {
public:
    static RecordeBundles& getInstance();

    /// Reads what earlier runs have recorded. Called before the first request.
    void InitRecorde();
    void Recorde(const std::string& pathOrUrl);
    /// Called once a frame. Writes to the file once a minute, unless that is switched off.
    void OnFrame();

    void setRecordeBundle(bool isEnabled) { recordeBundle = isEnabled; }
    /// Writes to the file now. If `isForced` is true, it does so even if setRecordeBundle() has switched this
    /// off.
    void WriteToFile(bool isForced);
    /// Drops the names that aren't in the file yet. The next request for a resource records its name again.
    void CleanSubBundles();

private:
    RecordeBundles() = default;
    void WriteData();

    std::string recordFile;  // empty if there is no local resource folder
    bool recordeBundle = true;
    float lastTime = 0;                         // real time of the latest write, or of InitRecorde()
    std::unordered_set<std::string> cacheList;  // names of all recorded resources
    std::vector<std::string> subBundles;        // names that aren't in the file yet
};

}  // namespace client
