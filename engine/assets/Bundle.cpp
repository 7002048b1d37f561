#include "engine/assets/Bundle.h"

#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/assets/AssetKind.h"
#include "engine/core/Background.h"
#include "engine/core/Digest.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/core/Text.h"
#include "engine/core/Zip.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <algorithm>

namespace engine {
namespace {

std::vector<Handle<Bundle>> openBundles;

/// Without folder and ending.
std::string_view shortName(std::string_view name) {
    name.remove_prefix(name.rfind('/') + 1);
    return name.substr(0, name.find('.', 1));
}

/// The asset itself, or for a template the object or a component on it.
Tracked* fitting(Asset& asset, ContentReferences::Fits fits) {
    if (fits(asset)) return &asset;
    const auto* made = dynamic_cast<Template*>(&asset);
    if (!made) return nullptr;
    if (fits(made->object())) return &made->object();
    for (Component& component : made->object().getAll<Component>())
        if (fits(component)) return &component;
    return nullptr;
}

}  // namespace

struct Bundle::Entry {
    std::string kind;
    std::string file;
    Handle<Asset> asset;
    bool isRead = false;     ///< also when that failed
    bool isReading = false;  ///< on the way down the stack, or in the background
};

class Bundle::References final : public ContentReferences {
public:
    explicit References(Bundle& bundle) : bundle(bundle) {}

    Tracked* find(std::string_view reference, Fits fits) const override {
        if (Tracked* own = findIn(bundle, reference, fits)) return own;
        const auto others = openBundles;
        for (const Handle<Bundle>& other : others)
            if (other && other.get() != &bundle)
                if (Tracked* found = findIn(*other, reference, fits)) return found;
        return nullptr;
    }

private:
    static Tracked* findIn(Bundle& bundle, std::string_view reference, Fits fits) {
        Tracked* found = nullptr;
        bundle.search(reference, [&](Asset& asset) { return (found = fitting(asset, fits)) != nullptr; });
        return found;
    }

    Bundle& bundle;
};

Bundle::Bundle(std::unique_ptr<ZipArchive> zip)
    : archive(std::move(zip)), ownReferences(std::make_unique<References>(*this)) {
    const auto index = archive->read("bundle.json");
    if (!index) throw FormatError("it has no bundle.json");
    const Json content = Json::read(*index);
    if (!content["assets"].isList()) throw FormatError("its bundle.json lists no assets");
    for (const Json& entry : content["assets"].list()) {
        const std::string file = entry["file"].toText();
        if (!archive->find(file)) throw FormatError("its file '{}' is missing", file);
        assetNames.push_back(entry["name"].toText(file));
        entries.push_back({.kind = entry["kind"].toText(), .file = file, .asset = {}});
    }
}

Bundle::~Bundle() = default;

const ContentReferences& Bundle::references() const {
    return *ownReferences;
}

std::unique_ptr<ZipArchive> Bundle::check(std::string bytes, std::uint32_t checksum) {
    if (checksum != 0 && checksum != ~std::uint32_t(0) && crc32(bytes) != checksum)
        throw FormatError("its checksum is wrong");
    return std::make_unique<ZipArchive>(std::move(bytes));
}

Handle<Bundle> Bundle::adopt(std::unique_ptr<Bundle> bundle) {
    openBundles.emplace_back(bundle.get());
    return bundle.release();  // unload() takes it back
}

Handle<Bundle> Bundle::open(std::string bytes, std::uint32_t checksum) {
    try {
        return adopt(std::unique_ptr<Bundle>(new Bundle(check(std::move(bytes), checksum))));
    } catch (const Error& error) {
        log::warn("no bundle: {}", error.what());
        return nullptr;
    }
}

Handle<Bundle> Bundle::openFile(const std::string& path) {
    try {
        return open(files::read(path));
    } catch (const FileError& error) {
        log::warn("no bundle: {}", error.what());
        return nullptr;
    }
}

std::shared_ptr<const Bundle::Opening> Bundle::openInBackground(std::string bytes) {
    struct Task : Opening {
        using Opening::done;
    };
    auto opening = std::make_shared<Task>();
    background::run([opening, bytes = std::move(bytes)]() mutable {
        const auto opened = std::make_shared<std::unique_ptr<Bundle>>();
        try {
            opened->reset(new Bundle(check(std::move(bytes), 0)));
        } catch (const Error& error) {
            log::warn("no bundle: {}", error.what());
        }
        mainThread::post([opening, opened] {
            if (*opened) opening->bundle = adopt(std::move(*opened));
            opening->done = true;
        });
    });
    return opening;
}

std::vector<std::size_t> Bundle::places(std::string_view name) const {
    std::vector<std::size_t> found;
    for (std::size_t i = 0; i < assetNames.size(); ++i)
        if (text::equalIgnoringCase(assetNames[i], name)) found.push_back(i);
    for (std::size_t i = 0; i < assetNames.size(); ++i)
        if (text::equalIgnoringCase(shortName(assetNames[i]), name) &&
            !text::equalIgnoringCase(assetNames[i], name))
            found.push_back(i);
    return found;
}

Asset* Bundle::load(std::size_t place) {
    Entry& entry = entries[place];
    if (entry.isRead) return entry.asset.get();
    // Two templates may name each other; the one that is being read can't be given yet.
    if (entry.isReading) return nullptr;
    entry.isReading = true;
    const AssetKind* kind = AssetKind::named(entry.kind);
    guarded("asset '" + assetNames[place] + "'", [&] {
        std::string bytes = *archive->read(entry.file);
        std::unique_ptr<Asset> asset =
            kind ? kind->read({assetNames[place], std::move(bytes), *ownReferences})
                 : std::make_unique<ClosedAsset>(assetNames[place], "closed", std::move(bytes));
        entry.asset = &Asset::keep(std::move(asset));
    });
    entry.isReading = false;
    entry.isRead = true;
    return entry.asset.get();
}

std::vector<Handle<Asset>> Bundle::all() {
    std::vector<Handle<Asset>> assets;
    for (std::size_t i = 0; i < entries.size(); ++i)
        if (Asset* asset = load(i)) assets.emplace_back(asset);
    return assets;
}

std::shared_ptr<const Progress> Bundle::loadAllInBackground() {
    struct Task : Progress {
        using Progress::done;
        std::vector<std::pair<std::size_t, std::unique_ptr<Asset>>> assets;
    };
    auto task = std::make_shared<Task>();
    // The archive serves one thread at a time, so the packed files are taken out here and only read there.
    struct Packed {
        std::size_t place;
        std::string name;
        const AssetKind* kind;
        std::string bytes;
    };
    auto packed = std::make_shared<std::vector<Packed>>();
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const AssetKind* kind = AssetKind::named(entries[i].kind);
        if (entries[i].isRead || !kind || !kind->onAnyThread) continue;
        guarded("asset '" + assetNames[i] + "'", [&] {
            packed->push_back({i, assetNames[i], kind, *archive->read(entries[i].file)});
        });
    }
    background::run([task, packed, bundle = Handle<Bundle>(this)] {
        struct Nothing : ContentReferences {
            Tracked* find(std::string_view, Fits) const override { return nullptr; }
        };
        for (Packed& file : *packed)
            guarded("asset '" + file.name + "'", [&] {
                task->assets.emplace_back(file.place,
                                          file.kind->read({file.name, std::move(file.bytes), Nothing()}));
            });
        mainThread::post([task, bundle] {
            if (bundle) {
                for (auto& [place, asset] : task->assets) {
                    Entry& entry = bundle->entries[place];
                    if (entry.isRead) continue;
                    entry.asset = &Asset::keep(std::move(asset));
                    entry.isRead = true;
                }
                bundle->all();
            }
            task->assets.clear();
            task->done = true;
        });
    });
    return task;
}

void Bundle::unload() {
    if (isDestroyed()) return;
    std::erase(openBundles, Handle<Bundle>(this));
    markDestroyed();
    for (Entry& entry : entries)
        if (entry.asset) entry.asset->destroy();
    // One of its own assets may have asked for this in the middle of being read.
    mainThread::post([bundle = std::shared_ptr<Bundle>(this)] {});
}

Bundle* Bundle::withScene(std::string_view name) {
    for (const Handle<Bundle>& bundle : openBundles)
        for (const std::size_t place : bundle->places(name))
            if (bundle->entries[place].kind == "scene") return bundle.get();
    return nullptr;
}

std::optional<std::string> Bundle::sceneContent(std::string_view name) const {
    for (const std::size_t place : places(name))
        if (entries[place].kind == "scene") return archive->read(entries[place].file);
    return std::nullopt;
}

const std::vector<Handle<Bundle>>& Bundle::allOpen() {
    return openBundles;
}

Manifest::Manifest(std::string name, const Json& content) : Asset(std::move(name), "manifest") {
    for (const auto& [bundle, needs] : content["bundles"].members()) {
        direct.emplace_back(bundle, std::vector<std::string>());
        for (const Json& need : needs.list()) direct.back().second.push_back(need.toText());
    }
}

std::vector<std::string> Manifest::bundles() const {
    std::vector<std::string> names;
    for (const auto& [name, needs] : direct) names.push_back(name);
    return names;
}

std::vector<std::string> Manifest::dependencies(std::string_view bundle) const {
    std::vector<std::string> found{std::string(bundle)};
    for (std::size_t i = 0; i < found.size(); ++i)  // grows while it is walked
        for (const auto& [name, needs] : direct)
            if (name == found[i])
                for (const std::string& need : needs)
                    if (std::find(found.begin(), found.end(), need) == found.end()) found.push_back(need);
    found.erase(found.begin());
    return found;
}

std::optional<std::string> builtInText(std::string_view name) {
    const std::string file = "Resources/" + std::string(name) + ".txt";
    const std::string& data = Application::getInstance().dataPath();
    try {
        if (files::folderExists(data)) {
            const std::string path = data + "/" + file;
            return files::exists(path) ? std::optional(files::readText(path)) : std::nullopt;
        }
        return files::exists(data) ? ZipArchive::fromFile(data).read(file) : std::nullopt;
    } catch (const Error& error) {
        log::warn("built-in text '{}': {}", name, error.what());
        return std::nullopt;
    }
}

void addBasicAssetKinds() {
    AssetKind::add({.name = "template",
                    .endings = ".template.json",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        SceneObject& object =
                            Scenes::getInstance().loadTemplate(Json::read(source.bytes), source.references);
                        return std::make_unique<Template>(source.name, object);
                    }});
    // SceneLoading reads the content itself, as often as it is wanted.
    AssetKind::add({.name = "scene",
                    .endings = ".scene.json",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        return std::make_unique<ClosedAsset>(source.name, "scene", std::move(source.bytes));
                    }});
    AssetKind::add({.name = "texture",
                    .endings = ".png .jpg .jpeg",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        Image image = Image::decode(source.bytes);
                        return std::make_unique<Texture>(source.name, std::move(image),
                                                         std::move(source.bytes));
                    },
                    .onAnyThread = true});
    AssetKind::add({.name = "text",
                    .endings = ".txt .json .bytes .lua",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        return std::make_unique<TextAsset>(source.name, std::move(source.bytes));
                    },
                    .onAnyThread = true});
    AssetKind::add({.name = "manifest",
                    .endings = ".manifest.json",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        return std::make_unique<Manifest>(source.name, Json::read(source.bytes));
                    },
                    .onAnyThread = true});
}

}  // namespace engine
