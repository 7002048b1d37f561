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
    /// That it came out of, which gives it again after its end. None for what was made in code.
    const Handle<Bundle>& bundle() const { return ownBundle; }

    /// From now on every handle to it reads as none. Its memory goes at the end of the frame.
    void destroy();

    /// Hands a new one over to the engine.
    template <class T>
    static T& keep(std::unique_ptr<T> asset) {
        T& kept = *asset;
        keepAny(std::move(asset));
        return kept;
    }

    /// Makes it ready for its first picture, as far as there is time for that in this frame. False while
    /// there is more to do.
    virtual bool prepare() { return true; }

    /// In no order.
    static std::vector<Handle<Asset>> all();

    /// Frees at once what was destroyed in this frame. The frame does it at its end.
    static void freeDestroyed();
    /// All that are left, at the end of the process.
    static void disposeAll();

protected:
    explicit Asset(std::string name) : ownName(std::move(name)) {}

    /// The last moment: what belongs to it goes, too.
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
    /// Without the mark EF BB BF at its beginning.
    std::string_view text() const;

private:
    std::string content;
};

/// What the renderer keeps of an asset on the graphics device. It goes with the asset.
struct DeviceCopy {
    virtual ~DeviceCopy() = default;
};

/// A picture that can be drawn. It keeps its data, so that code can read and change it; a change goes to the
/// graphics device when it is next drawn.
class Texture : public Asset {
public:
    /// `file` is what the image was decoded from. With it, only that stays in memory once the device has the
    /// picture.
    Texture(std::string name, Image image, std::string file = {});

    /// An empty one of a size, or one from PNG or JPEG bytes, which is 0 x 0 when they are neither.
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
    /// A part of it, like a new letter: only that part goes to the device again.
    void replace(int x, int y, const Image& part);

    /// Smaller ones of itself, which models use that are far away. Made on the device, when it is first drawn
    /// so.
    bool hasMipLevels = true;

private:
    friend class GlDevice;
    friend class GlTexture;

    /// What has changed since it went to the device; none, or an area as wide and high as this tells.
    struct Area {
        int left = 0, bottom = 0, right = 0, top = 0;
    };

    int columns = 0;
    int rows = 0;
    std::string file;       ///< none once the picture was changed
    mutable Image picture;  ///< 0 x 0 while the file is enough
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

/// A kind that nothing here reads: it keeps its place and name.
class ClosedAsset : public Asset {
public:
    explicit ClosedAsset(std::string name) : Asset(std::move(name)) {}
};

}  // namespace engine
