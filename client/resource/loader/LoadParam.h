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
/// feeds it once and destroys it when nobody has needed it for a while. Who uses it takes it from the loader
/// under an owner tag ("Image", "Effect") and gives it back under the same one. Main thread only.
class LoadParam : public engine::Shared {
public:
    std::string url;  ///< its path below the resource root, or a full address
    std::int32_t fileType = 0;
    bool isInlay = false;    ///< it was found in the application package
    bool isLocal = false;    ///< it was found in the local folder
    bool isRefused = false;  ///< nobody can open it
    bool isSpoilt = false;   ///< neither could its local copy, and so that is there no more

    /// The part of the path behind the last "/".
    const std::string& fileName();

    /// Seconds for which it stays after its last use.
    void keepTime(float seconds) { _keepTime = seconds; }
    /// Somebody is about to use it again.
    void addKeepTime();

    void getOut(const std::string& str);
    /// The keep time counts from the moment in which the last owner gives it back.
    void returnTo(const std::string& str);
    bool haveEle() const { return !reference.empty(); }
    /// Owner tags, each of which may stand for several uses.
    std::int32_t getRefNum() const { return static_cast<std::int32_t>(reference.size()); }

    /// False while it still decodes. What fails to decode is done, too, except in kinds that nobody can use
    /// without their content: those are then neither done nor decoding.
    virtual bool isDone() { return true; }
    virtual bool isDecoding() { return false; }
    virtual bool checkLoadAssetComplete() { return true; }
    /// Whether it can serve another request. If not, the loader loads the file anew.
    virtual bool checkRes() { return false; }

    /// Three ways to be fed: by a finished request, by a bundle that was opened from a file, and by a member
    /// of a packaged archive.
    virtual void decodeFromWww(engine::WebRequest& wwwObj) { _decodeRes(wwwObj); }
    virtual void decodeFromABFile(const engine::Handle<engine::Bundle>& abcr) { _decodeFromABFile(abcr); }
    virtual void initByBytes(std::string /*bytes*/) {}

    /// Frees all that it decoded. It must not be used afterwards.
    virtual void Destroy(bool removeAll = false);
    bool isDestroyed() const { return destroyed; }
    /// Whether it may be freed now. `checkNoUse` passes over the keep time, `removeAll` over the owners.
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
