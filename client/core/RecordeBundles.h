#pragma once

#include "engine/core/Shared.h"

#include <string>
#include <unordered_set>
#include <vector>

namespace client {

/// Notes every resource that the client ever asked for, with the time, in "RecordLoadResTool/res_log.txt"
/// below the local resource folder: who packs the next version sees from it what players need early. The file
/// grows from run to run and names each resource once. Where there is no local folder, nothing is written.
/// Main thread only.
class RecordeBundles : public engine::Permanent {
public:
    static RecordeBundles& getInstance();

    /// Reads what earlier runs noted. Before the first request.
    void InitRecorde();
    void Recorde(const std::string& file);
    /// Once a frame: writes once a minute, unless that is switched off.
    void OnFrame();

    void setRecordeBundle(bool val) { recordeBundle = val; }
    /// With true also while the writing is switched off.
    void WriteToFile(bool val);
    /// Forgets what waits; it is noted when it is asked for again.
    void CleanSubBundles();

private:
    RecordeBundles() = default;
    void WriteData();

    std::string recordFile;  // empty without a local folder
    bool recordeBundle = true;
    float lastTime = 0;                         // real time of the last writing
    std::unordered_set<std::string> cacheList;  // in the file, or waiting for it
    std::vector<std::string> subBundles;        // waiting
};

}  // namespace client
