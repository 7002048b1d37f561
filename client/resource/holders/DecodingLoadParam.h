#pragma once

#include "client/resource/loader/LoadParam.h"

#include <functional>
#include <memory>
#include <string>

namespace engine {
class Progress;
}

namespace client {

/// Base of all holders but FileListLoadParam. Deciphers the bytes if necessary and passes them to the
/// subclass, which decodes them step by step, in the background where that takes long.
class DecodingLoadParam : public LoadParam {
public:
    bool isDone() override { return !isDecoding(); }
    bool isDecoding() final;
    void initByBytes(std::string bytes) override { decode(std::move(bytes)); }
    void Destroy(bool removeAll = false) override;

protected:
    /// Which packaged files are copied into the local folder, where they are read more quickly.
    enum class LocalCopy { never, ofEnciphered, always };
    explicit DecodingLoadParam(LocalCopy copies) : copies(copies) {}

    void _decodeRes(engine::WebRequest& wwwObj) override;
    virtual void decode(std::string bytes) = 0;

    /// Calls `next` once `task` is done, also when the holder was destroyed meanwhile.
    void after(std::shared_ptr<const engine::Progress> task, std::function<void()> next);

    /// For subclasses, once they have decoded the bytes: copies the packaged file into the local folder, if
    /// LocalCopy says so.
    void saveToSd() const;

    /// Logs that the file can't be used. The holder stays empty.
    virtual void fail(const std::string& reason) const;
    /// The same for content that isn't of this kind at all. If the local copy is damaged, it is deleted.
    void refuse(const std::string& reason);

private:
    const LocalCopy copies;
    std::string packagedAddress;  // if a local copy is wanted
    std::shared_ptr<const engine::Progress> step;
    std::function<void()> next;
};

}  // namespace client
