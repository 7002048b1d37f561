#pragma once

#include "client/resource/loader/LoadParam.h"

#include <functional>
#include <memory>
#include <string>

namespace engine {
class AsyncOperation;
}

namespace client {

/// Base class of all loaded files except FileListLoadParam. It decrypts the bytes if necessary and passes
/// them to the subclass, which decodes them in steps. Long steps run in the background.
class DecodingLoadParam : public LoadParam {
public:
    bool isDone() override { return !isDecoding(); }
    bool isDecoding() final;
    void initByBytes(std::string bytes) override { decode(std::move(bytes)); }
    void Destroy(bool removeAll = false) override;

protected:
    /// Which packaged files are copied into the local folder, where they are read more quickly.
    enum class CopyToLocalFolder { never, ifEncrypted, always };
    explicit DecodingLoadParam(CopyToLocalFolder copyPolicy) : copyPolicy(copyPolicy) {}

    void _decodeRes(engine::WebRequest& webRequest) override;
    virtual void decode(std::string bytes) = 0;

    /// Calls `onDone` when `task` is done, even if this object was destroyed with Destroy() meanwhile.
    void runAfter(std::shared_ptr<const engine::AsyncOperation> task, std::function<void()> onDone);

    /// Subclasses call this function when they have decoded the bytes. It copies the packaged file into the
    /// local folder, if CopyToLocalFolder says so.
    void saveToSd() const;

    /// Logs why the file can't be used. This object then stays without content.
    virtual void fail(const std::string& reason) const;
    /// Like fail(), but for a file of another kind than expected. Also deletes the file from the local folder
    /// if it is damaged there.
    void rejectFile(const std::string& reason);

private:
    const CopyToLocalFolder copyPolicy;
    std::string addressOfFileToCopy;  // set if the packaged file must be copied
    std::shared_ptr<const engine::AsyncOperation> currentTask;
    std::function<void()> onTaskDone;
};

}  // namespace client
