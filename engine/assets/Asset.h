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

/// Something to use again and again: a picture, a text, a template. It comes out of a bundle or is made in
/// code; the engine owns it until somebody destroys it, and everybody else holds a Handle. Main thread only.
class Asset : public Tracked {
public:
    const std::string& name() const { return ownName; }
    void name(std::string name) { ownName = std::move(name); }
    /// The bundle from which it was loaded, and which can load it again after its end. None if made in code.
    const Handle<Bundle>& bundle() const { return ownBundle; }

    /// From now on every handle to it reads as none. Its memory is freed at the end of the frame.
    void destroy();

    /// Hands a new asset over to the engine.
    template <class T>
    static T& keep(std::unique_ptr<T> asset) {
        T& kept = *asset;
        keepAny(std::move(asset));
        return kept;
    }

    /// Does what must be done before it can be drawn, like sending textures to the graphics device, as far as
    /// there is time in this frame. False while there is more to do.
    virtual bool prepare() { return true; }

    /// In no order.
    static std::vector<Handle<Asset>> all();

    /// Frees the memory of destroyed assets. Each frame does this at its end.
    static void freeDestroyed();
    /// Destroys all assets that are left, at the end of the process.
    static void disposeAll();

protected:
    explicit Asset(std::string name) : ownName(std::move(name)) {}

    /// Called by destroy(), so that the asset can destroy what belongs to it.
    virtual void onDestroyed() {}

private:
    friend class Bundle;
    static void keepAny(std::unique_ptr<Asset> asset);

    std::string ownName;
    Handle<Bundle> ownBundle;
    std::size_t place = 0;  ///< among all assets
};

class TextAsset : public Asset {
public:
    TextAsset(std::string name, std::string bytes) : Asset(std::move(name)), content(std::move(bytes)) {}

    const std::string& bytes() const { return content; }
    /// Without the byte order mark (EF BB BF) that may stand at its beginning.
    std::string_view text() const;

private:
    std::string content;
};

/// What the renderer keeps of an asset on the graphics device. It is destroyed with the asset.
struct DeviceCopy {
    virtual ~DeviceCopy() = default;
};

/// A picture that can be drawn. It keeps its data, so that code can read and change it; a change goes to the
/// graphics device when it is next drawn.
class Texture : public Asset {
public:
    /// `file` holds the bytes from which the image was decoded. If given, only these bytes stay in memory
    /// once the graphics device has the picture.
    Texture(std::string name, Image image, std::string file = {});

    /// An empty texture, or one from an image, or from PNG or JPEG bytes. Other bytes give one of size 0.
    static Texture& make(int width, int height) { return make(Image(width, height)); }
    static Texture& make(Image image, std::string file = {}) {
        return keep(std::make_unique<Texture>("", std::move(image), std::move(file)));
    }
    static Texture& fromBytes(std::string_view bytes) {
        return make(Image::decode(bytes), std::string(bytes));
    }

    virtual int width() const { return columns; }
    virtual int height() const { return rows; }
    const Image& image() const;
    void image(Image image);
    /// Replaces a part of the picture, like a new letter. Only that part is sent to the device again.
    void replace(int x, int y, const Image& part);

    /// The graphics device also has smaller copies of it, for models that are far away.
    bool hasMipLevels = true;

private:
    friend class GlDevice;
    friend class GlTexture;

    /// The part that has changed since the picture was sent to the device. Empty if left equals right.
    struct Area {
        int left = 0, bottom = 0, right = 0, top = 0;
    };

    int columns = 0;
    int rows = 0;
    std::string file;       ///< none once the picture was changed
    mutable Image picture;  ///< 0 x 0 while only the file is kept
    mutable Area changed;
    mutable std::unique_ptr<DeviceCopy> deviceCopy;
};

/// An object with all below it, to be copied into scenes.
class Template : public Asset {
public:
    Template(std::string name, SceneObject& object);

    SceneObject& object() const;

protected:
    void onDestroyed() override;

private:
    Handle<SceneObject> root;
};

/// An asset whose content isn't read here. It only has its name, and its place in the bundle.
class OpaqueAsset : public Asset {
public:
    explicit OpaqueAsset(std::string name) : Asset(std::move(name)) {}
};

}  // namespace engine
