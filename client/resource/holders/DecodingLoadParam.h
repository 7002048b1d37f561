#pragma once

#include "client/resource/loader/LoadParam.h"

#include <functional>
#include <memory>
#include <string>

namespace engine {
class Progress;
}

namespace client {

/// What the holders of all kinds of files have in common. However the bytes come, a subclass gets them plain,
/// and decodes them step by step, in the background where that takes long.
class DecodingLoadParam : public LoadParam {
public:
    bool isDone() override { return !isDecoding(); }
    bool isDecoding() final;
    void initByBytes(std::string bytes) override { decode(std::move(bytes)); }
    void Destroy(bool removeAll = false) override;

protected:
    /// Which packaged files are kept in the local folder, where they are read more quickly.
    enum class LocalCopy { never, ofEnciphered, always };
    explicit DecodingLoadParam(LocalCopy copies) : copies(copies) {}

    void _decodeRes(engine::WebRequest& wwwObj) override;
    virtual void decode(std::string bytes) = 0;

    /// Goes on with `next` once `task` is done, also when this was destroyed meanwhile.
    void after(std::shared_ptr<const engine::Progress> task, std::function<void()> next);

    /// For whoever could make something of the bytes: keeps them in the local folder, if they are of a kind
    /// that is kept.
    void saveToSd() const;

    /// The file can't be used. It is told once, and the holder stays empty.
    virtual void fail(const std::string& reason) const;
    /// Neither can anybody else use it. A spoilt local copy goes.
    void refuse(const std::string& reason);

private:
    const LocalCopy copies;
    std::string packagedAddress;  // if a local copy is wanted
    std::shared_ptr<const engine::Progress> step;
    std::function<void()> next;
};

}  // namespace client
