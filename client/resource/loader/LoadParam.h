#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace engine {
class Bundle;
class WebRequest;
}  // namespace engine

namespace client {

/// A loaded file, shared by all who asked for its path; there is a subclass for each kind of file. The loader
/// gives it the content once, and destroys it when nobody has used it for a while. Callers take it from the
/// loader under an owner tag ("Image", "Effect") and give it back under the same one. Main thread only.
class LoadParam : public engine::Shared {
public:
    std::string url;  ///< its path below the resource root, or a full address
    std::int32_t fileType = 0;
    bool isInlay = false;    ///< it was found in the application package
    bool isLocal = false;    ///< it was found in the local folder
    bool isRefused = false;  ///< its content isn't a file of this kind
    bool isSpoilt = false;   ///< its local copy was damaged and has been deleted

    /// The part of the path behind the last "/".
    const std::string& fileName();

    /// Seconds for which it stays after its last use.
    void keepTime(float seconds) { _keepTime = seconds; }
    /// Keeps it longer, because somebody is about to use it again.
    void addKeepTime();

    void getOut(const std::string& str);
    /// The keep time counts from the moment in which the last owner gives it back.
    void returnTo(const std::string& str);
    bool haveEle() const { return !reference.empty(); }
    /// The number of owner tags. Each may stand for several uses.
    std::int32_t getRefNum() const { return static_cast<std::int32_t>(reference.size()); }

    /// False while it is being decoded. Then true even if that has failed, except for kinds that are useless
    /// without their content: those are then neither done nor decoding.
    virtual bool isDone() { return true; }
    virtual bool isDecoding() { return false; }
    virtual bool checkLoadAssetComplete() { return true; }
    /// Whether it can serve another request. If not, the loader loads the file anew.
    virtual bool checkRes() { return false; }

    /// Three ways to get the content: from a finished request, from a bundle that was opened from a file, and
    /// as the bytes of a file in a packaged archive.
    virtual void decodeFromWww(engine::WebRequest& wwwObj) { _decodeRes(wwwObj); }
    virtual void decodeFromABFile(const engine::Handle<engine::Bundle>& abcr) { _decodeFromABFile(abcr); }
    virtual void initByBytes(std::string /*bytes*/) {}

    /// Frees all that it decoded. It must not be used afterwards.
    virtual void Destroy(bool removeAll = false);
    bool isDestroyed() const { return destroyed; }
    /// Whether it may be freed now. `checkNoUse` ignores the keep time, `removeAll` the owners.
    virtual bool checkDispose(bool checkNoUse = false, bool removeAll = false);

protected:
    virtual void _decodeFromABFile(const engine::Handle<engine::Bundle>& /*abcr*/) {}
    virtual void _decodeRes(engine::WebRequest& /*wwwObj*/) {}

private:
    using Uses = std::pair<std::string, std::int32_t>;
    std::vector<Uses> reference;  // of each owner tag, of which there are few
    bool destroyed = false;
    double lastUseTime = 0;  // real time
    float _keepTime = 2;
    std::string _fileName;
};

}  // namespace client
