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
    asset->place = assets().living.size();
    assets().living.push_back(std::move(asset));
}

void Asset::destroy() {
    if (isDestroyed()) return;
    markDestroyed();
    auto& living = assets().living;
    if (place < living.size() && living[place].get() == this) {
        if (assets().destroyed.empty()) Frame::getInstance().at(FrameMoment::end, &Asset::freeDestroyed);
        assets().destroyed.push_back(std::move(living[place]));
        if (place + 1 < living.size()) {
            living[place] = std::move(living.back());
            living[place]->place = place;
        }
        living.pop_back();
    }
    guarded("end of an asset", [this] { onDestroyed(); });
}

void Asset::freeDestroyed() {
    Frame::getInstance().remove(FrameMoment::end, &Asset::freeDestroyed);
    const auto freed = std::move(assets().destroyed);
    assets().destroyed.clear();
}

std::vector<Handle<Asset>> Asset::all() {
    std::vector<Handle<Asset>> found;
    for (const auto& asset : assets().living) found.emplace_back(asset.get());
    return found;
}

void Asset::disposeAll() {
    while (!assets().living.empty()) assets().living.back()->destroy();
    freeDestroyed();
}

std::string_view TextAsset::text() const {
    return withoutByteOrderMark(content);
}

Texture::Texture(std::string name, Image image, std::string file)
    : Asset(std::move(name)),
      columns(image.width()),
      rows(image.height()),
      file(std::move(file)),
      picture(std::move(image)) {}

const Image& Texture::image() const {
    if (picture.isEmpty() && columns > 0) picture = Image::decode(file);
    return picture;
}

void Texture::image(Image image) {
    file = {};
    picture = std::move(image);
    columns = picture.width();
    rows = picture.height();
    changed = {0, 0, columns, rows};
}

void Texture::replace(int x, int y, const Image& part) {
    // A part outside the picture changes nothing. Without this check, the sums below could overflow.
    if (x >= width() || y >= height() || x <= -part.width() || y <= -part.height()) return;
    image();
    file = {};
    picture.paste(x, y, part);
    if (changed.left == changed.right) changed = {x, y, x, y};
    changed.left = std::max(std::min(changed.left, x), 0);
    changed.bottom = std::max(std::min(changed.bottom, y), 0);
    changed.right = std::min(std::max(changed.right, x + part.width()), picture.width());
    changed.top = std::min(std::max(changed.top, y + part.height()), picture.height());
}

Template::Template(std::string name, SceneObject& object) : Asset(std::move(name)), root(&object) {}

SceneObject& Template::object() const {
    return *root;
}

void Template::onDestroyed() {
    if (root) root->destroyNow();
}

}  // namespace engine
