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

/// A loaded file, shared by all callers who requested its path. Each kind of file has a subclass. LoadManager
/// gives the file its content once, and destroys it when nobody has used it for a while. Callers take it from
/// LoadManager under an owner tag, like "Image", and return it under the same tag. Main thread only.
class LoadParam : public engine::Shared {
public:
    std::string url;  ///< path of the file below the resource root, or a full address
    std::int32_t fileType = 0;
    bool isFromPackage = false;
    bool isFromLocalFolder = false;
    bool isWrongFileType = false;
    bool isLocalCopyDamaged = false;  ///< the copy in the local folder was damaged and has been deleted

    /// The part of the path behind the last "/".
    const std::string& fileName();

    /// Sets for how many seconds the file stays loaded after its last use.
    void keepTime(float seconds) { _keepTime = seconds; }
    /// Keeps the file longer, because a caller is about to use it again.
    void addKeepTime();

    void getOut(const std::string& ownerTag);
    /// Ends one use under `ownerTag`.
    void returnTo(const std::string& ownerTag);
    bool haveEle() const { return !reference.empty(); }
    /// Number of owner tags that use the file. Each tag may stand for several uses.
    std::int32_t getRefNum() const { return static_cast<std::int32_t>(reference.size()); }

    /// False while the file is being decoded, then true, even if the decoding has failed. Some subclasses
    /// also return false after a failure, because they are useless without their content.
    virtual bool isDone() { return true; }
    virtual bool isDecoding() { return false; }
    virtual bool checkLoadAssetComplete() { return true; }
    /// Whether this object can be used for a new request. If not, LoadManager loads the file again.
    virtual bool checkRes() { return false; }

    /// One of these functions gives the object its content: from a finished web request, from a bundle that
    /// was opened from a file, or from the bytes of a file that was in an archive, see PackFileManager.
    virtual void decodeFromWww(engine::WebRequest& webRequest) { _decodeRes(webRequest); }
    virtual void decodeFromABFile(const engine::Handle<engine::Bundle>& bundle) { _decodeFromABFile(bundle); }
    virtual void initByBytes(std::string /*bytes*/) {}

    /// Frees the decoded content. The object must not be used afterwards.
    virtual void Destroy(bool removeAll = false);
    bool isDestroyed() const { return wasDestroyed; }
    /// Whether the file may be freed now: nobody uses it, and the time that keepTime() has set is over. With
    /// `ignoresKeepTime`, that time is ignored. With `removeAll`, a file in use may be freed, too.
    virtual bool checkDispose(bool ignoresKeepTime = false, bool removeAll = false);

protected:
    virtual void _decodeFromABFile(const engine::Handle<engine::Bundle>& /*bundle*/) {}
    virtual void _decodeRes(engine::WebRequest& /*webRequest*/) {}

private:
    using OwnerUses = std::pair<std::string, std::int32_t>;
    std::vector<OwnerUses> reference;  // owner tags with the number of their uses
    bool wasDestroyed = false;
    double lastUseTime = 0;  // real time
    float _keepTime = 2;
    std::string _fileName;
};

}  // namespace client
