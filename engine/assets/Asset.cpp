#include "engine/assets/Asset.h"

#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <vector>

namespace engine {
namespace {

struct Assets {
    std::vector<std::unique_ptr<Asset>> living;
    std::vector<std::unique_ptr<Asset>> destroyed;
};

// The lists are never destroyed; disposeAll() empties them.
Assets& assets() {
    static Assets& instance = *new Assets;
    return instance;
}

}  // namespace

void Asset::takeOwnership(std::unique_ptr<Asset> asset) {
    asset->listIndex = assets().living.size();
    assets().living.push_back(std::move(asset));
}

void Asset::destroy() {
    if (isDestroyed()) return;
    markDestroyed();
    auto& living = assets().living;
    if (listIndex < living.size() && living[listIndex].get() == this) {
        if (assets().destroyed.empty())
            Frame::getInstance().addCallback(FrameMoment::end, &Asset::freeDestroyed);
        assets().destroyed.push_back(std::move(living[listIndex]));
        if (listIndex + 1 < living.size()) {
            living[listIndex] = std::move(living.back());
            living[listIndex]->listIndex = listIndex;
        }
        living.pop_back();
    }
    runGuarded("end of an asset", [this] { onDestroyed(); });
}

void Asset::freeDestroyed() {
    Frame::getInstance().removeCallback(FrameMoment::end, &Asset::freeDestroyed);
    const auto freed = std::move(assets().destroyed);
    assets().destroyed.clear();
}

std::vector<Handle<Asset>> Asset::all() {
    std::vector<Handle<Asset>> handles;
    for (const auto& asset : assets().living) handles.emplace_back(asset.get());
    return handles;
}

void Asset::disposeAll() {
    while (!assets().living.empty()) assets().living.back()->destroy();
    freeDestroyed();
}

std::string_view TextAsset::text() const {
    return withoutByteOrderMark(content);
}

Texture::Texture(std::string name, Image image, std::string encodedImage)
    : Asset(std::move(name)),
      ownWidth(image.width()),
      ownHeight(image.height()),
      encodedImage(std::move(encodedImage)),
      ownImage(std::move(image)) {}

const Image& Texture::image() const {
    if (ownImage.isEmpty() && ownWidth > 0) ownImage = Image::decode(encodedImage);
    return ownImage;
}

void Texture::image(Image image) {
    encodedImage = {};
    ownImage = std::move(image);
    ownWidth = ownImage.width();
    ownHeight = ownImage.height();
    changedArea = {0, 0, ownWidth, ownHeight};
}

void Texture::replace(int x, int y, const Image& part) {
    // A part outside the picture changes nothing. Without this check, the sums below could overflow.
    if (x >= width() || y >= height() || x <= -part.width() || y <= -part.height()) return;
    image();
    encodedImage = {};
    ownImage.paste(x, y, part);
    if (changedArea.left == changedArea.right) changedArea = {x, y, x, y};
    changedArea.left = std::max(std::min(changedArea.left, x), 0);
    changedArea.bottom = std::max(std::min(changedArea.bottom, y), 0);
    changedArea.right = std::min(std::max(changedArea.right, x + part.width()), ownImage.width());
    changedArea.top = std::min(std::max(changedArea.top, y + part.height()), ownImage.height());
}

Template::Template(std::string name, SceneObject& object) : Asset(std::move(name)), root(&object) {}

SceneObject& Template::object() const {
    return *root;
}

void Template::onDestroyed() {
    if (root) root->destroyNow();
}

}  // namespace engine
