#pragma once

#include "engine/core/Handle.h"
#include "engine/image/Image.h"

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

class Bundle;
class SceneObject;

/// Loaded data that can be used many times: a picture, a text, a template. It comes from a bundle or is made
/// in code. The engine owns it until it is destroyed, and all other code keeps a Handle. Main thread only.
class Asset : public Tracked {
public:
    const std::string& name() const { return ownName; }
    void name(std::string name) { ownName = std::move(name); }
    /// The bundle that has loaded the asset, and can load it again after it was destroyed. Empty if the asset
    /// was made in code.
    const Handle<Bundle>& bundle() const { return ownBundle; }

    /// All handles to the asset are empty from now on, and its memory is freed at the end of the frame.
    void destroy();

    /// Gives a new asset to the engine, which owns it from now on.
    template <class T>
    static T& giveToEngine(std::unique_ptr<T> asset) {
        T& givenAsset = *asset;
        takeOwnership(std::move(asset));
        return givenAsset;
    }

    /// Does a part of the work that must be done before the asset can be drawn, like sending textures to the
    /// graphics device. It stops when the time for this work in one frame is used up, and returns false until
    /// everything is done.
    virtual bool prepare() { return true; }

    /// All assets, in no particular order.
    static std::vector<Handle<Asset>> all();

    /// Frees the memory of destroyed assets. Called at the end of a frame.
    static void freeDestroyed();
    /// Destroys all assets that are left. Called at the end of the process.
    static void disposeAll();

protected:
    explicit Asset(std::string name) : ownName(std::move(name)) {}

    /// Called by destroy(), so that the asset can destroy what belongs to it.
    virtual void onDestroyed() {}

private:
    friend class Bundle;
    static void takeOwnership(std::unique_ptr<Asset> asset);

    std::string ownName;
    Handle<Bundle> ownBundle;
    std::size_t listIndex = 0;  ///< index in the list of all assets
};

class TextAsset : public Asset {
public:
    TextAsset(std::string name, std::string bytes) : Asset(std::move(name)), content(std::move(bytes)) {}

    const std::string& bytes() const { return content; }
    /// The text without the byte order mark (EF BB BF) with which the bytes may begin.
    std::string_view text() const;

private:
    std::string content;
};

/// The renderer's copy of an asset on the graphics device. It is destroyed with the asset.
struct GpuCopy {
    virtual ~GpuCopy() = default;
};

/// A picture that can be drawn. Code can read and change its pixels. A change is sent to the graphics device
/// when the texture is drawn the next time.
class Texture : public Asset {
public:
    /// `encodedImage` holds the bytes from which the image was decoded. If given, only these bytes stay in
    /// memory once the graphics device has the picture.
    Texture(std::string name, Image image, std::string encodedImage = {});

    /// fromBytes() takes PNG or JPEG. With other bytes, the size of the texture is 0 x 0.
    static Texture& make(int width, int height) { return make(Image(width, height)); }
    static Texture& make(Image image, std::string encodedImage = {}) {
        return giveToEngine(std::make_unique<Texture>("", std::move(image), std::move(encodedImage)));
    }
    static Texture& fromBytes(std::string_view bytes) {
        return make(Image::decode(bytes), std::string(bytes));
    }

    virtual int width() const { return ownWidth; }
    virtual int height() const { return ownHeight; }
    const Image& image() const;
    void image(Image image);
    /// Replaces a part of the picture, for example to add a glyph to an atlas. Only that part is sent to the
    /// graphics device again.
    void replace(int x, int y, const Image& part);

    /// If true, the graphics device also keeps smaller copies of the picture, for models that are far away.
    bool hasMipmaps = true;

private:
    friend class GlDevice;
    friend class GlTexture;

    /// The part that has changed since the picture was sent to the device. Empty if left equals right.
    struct Area {
        int left = 0, bottom = 0, right = 0, top = 0;
    };

    int ownWidth = 0;
    int ownHeight = 0;
    std::string encodedImage;  ///< the PNG or JPEG bytes; empty once the picture was changed
    mutable Image ownImage;    ///< the pixels; 0 x 0 while only `encodedImage` is kept
    mutable Area changedArea;
    mutable std::unique_ptr<GpuCopy> gpuCopy;
};

/// A scene object with all objects below it, which can be copied into scenes.
class Template : public Asset {
public:
    Template(std::string name, SceneObject& object);

    SceneObject& object() const;

protected:
    void onDestroyed() override;

private:
    Handle<SceneObject> root;
};

/// An asset whose content the bundle doesn't read. Only its name is known.
class NameOnlyAsset : public Asset {
public:
    explicit NameOnlyAsset(std::string name) : Asset(std::move(name)) {}
};

}  // namespace engine
