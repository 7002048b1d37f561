#include "engine/assets/Bundle.h"

#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/assets/AssetKind.h"
#include "engine/assets/ReadAhead.h"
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
#include <mutex>
#include <utility>

namespace engine {
namespace {

std::vector<Handle<Bundle>> openBundles;
std::uint64_t openedBundleCount = 0;

/// Removes the folder and the ending: "ui/bag.png" becomes "bag".
std::string_view shortName(std::string_view name) {
    name.remove_prefix(name.rfind('/') + 1);
    return name.substr(0, name.find('.', 1));
}

/// Returns the asset if `filter` accepts it. If the asset is a template, `filter` may also accept its object
/// or a component of that object. Returns null if nothing fits.
Tracked* findFittingObject(Asset& asset, ReferenceResolver::Filter filter) {
    if (filter(asset)) return &asset;
    const auto* templateAsset = dynamic_cast<Template*>(&asset);
    if (!templateAsset) return nullptr;
    if (filter(templateAsset->object())) return &templateAsset->object();
    for (Component& component : templateAsset->object().getAll<Component>())
        if (filter(component)) return &component;
    return nullptr;
}

}  // namespace

/// A zip archive that several threads can read, one after another.
class Bundle::Archive {
public:
    explicit Archive(std::string bytes) : zip(std::move(bytes)) {}

    bool has(std::string_view file) const { return zip.find(file).has_value(); }
    std::optional<std::string> read(std::string_view file) const {
        const std::lock_guard lock(mutex);
        return zip.read(file);
    }

private:
    mutable std::mutex mutex;
    ZipArchive zip;
};

struct Bundle::Entry {
    std::string kind;
    std::string file;
    Handle<Asset> asset;
    bool isDamaged = false;
    bool isBeingRead = false;
};

class Bundle::AssetResolver final : public ReferenceResolver {
public:
    explicit AssetResolver(Bundle& bundle) : bundle(bundle) {}

    Tracked* find(std::string_view reference, Filter filter) const override {
        if (Tracked* ownObject = findInBundle(bundle, reference, filter)) return ownObject;
        const auto allBundles = openBundles;
        for (const Handle<Bundle>& other : allBundles)
            if (other && other.get() != &bundle)
                if (Tracked* found = findInBundle(*other, reference, filter)) return found;
        return nullptr;
    }

private:
    static Tracked* findInBundle(Bundle& bundle, std::string_view reference, Filter filter) {
        Tracked* found = nullptr;
        bundle.search(reference,
                      [&](Asset& asset) { return (found = findFittingObject(asset, filter)) != nullptr; });
        return found;
    }

    Bundle& bundle;
};

Bundle::Bundle(std::shared_ptr<Archive> newArchive)
    : archive(std::move(newArchive)), ownReferences(std::make_unique<AssetResolver>(*this)) {
    const auto bundleJson = archive->read("bundle.json");
    if (!bundleJson) throw FormatError("it has no bundle.json");
    const Json content = Json::read(*bundleJson);
    if (!content["assets"].isList()) throw FormatError("its bundle.json lists no assets");
    for (const Json& entry : content["assets"].list()) {
        const std::string file = entry["file"].toText();
        if (!archive->has(file)) throw FormatError("its file '{}' is missing", file);
        assetNames.push_back(entry["name"].toText(file));
        entries.push_back({.kind = entry["kind"].toText(), .file = file, .asset = {}});
    }
    for (std::size_t i = 0; i < assetNames.size(); ++i) indicesByName[assetNames[i]].push_back(i);
    for (std::size_t i = 0; i < assetNames.size(); ++i) {
        const std::string_view name = shortName(assetNames[i]);
        if (!text::equalIgnoringCase(name, assetNames[i])) indicesByName[std::string(name)].push_back(i);
    }
}

Bundle::~Bundle() = default;

const ReferenceResolver& Bundle::references() const {
    return *ownReferences;
}

std::shared_ptr<Bundle::Archive> Bundle::openArchive(std::string bytes, std::uint32_t checksum) {
    if (checksum != 0 && checksum != ~std::uint32_t(0) && crc32(bytes) != checksum)
        throw FormatError("its checksum is wrong");
    return std::make_shared<Archive>(std::move(bytes));
}

Handle<Bundle> Bundle::addToOpenBundles(std::unique_ptr<Bundle> bundle) {
    ++openedBundleCount;
    openBundles.emplace_back(bundle.get());
    return bundle.release();  // unload() takes the ownership back
}

Handle<Bundle> Bundle::open(std::string bytes, std::uint32_t checksum) {
    try {
        return addToOpenBundles(std::unique_ptr<Bundle>(new Bundle(openArchive(std::move(bytes), checksum))));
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

std::shared_ptr<const Bundle::OpeningTask> Bundle::openInBackground(std::string bytes) {
    struct Task : OpeningTask {
        using OpeningTask::done;
    };
    auto opening = std::make_shared<Task>();
    background::run([opening, bytes = std::move(bytes)]() mutable {
        const auto newBundle = std::make_shared<std::unique_ptr<Bundle>>();
        try {
            newBundle->reset(new Bundle(openArchive(std::move(bytes), 0)));
        } catch (const Error& error) {
            log::warn("no bundle: {}", error.what());
        }
        mainThread::post([opening, newBundle] {
            if (*newBundle) opening->bundle = addToOpenBundles(std::move(*newBundle));
            opening->done = true;
        });
    });
    return opening;
}

const std::vector<std::size_t>& Bundle::indicesOf(std::string_view name) const {
    static const std::vector<std::size_t> noIndices;
    const auto found = indicesByName.find(name);
    return found == indicesByName.end() ? noIndices : found->second;
}

Asset* Bundle::load(std::size_t index) {
    Entry& entry = entries[index];
    if (isReadOrDamaged(index)) return entry.asset.get();
    // Two templates may refer to each other. Then the first one is still being read, and can't be returned.
    if (entry.isBeingRead) return nullptr;
    entry.isBeingRead = true;
    const AssetKind* kind = AssetKind::findByName(entry.kind);
    entry.isDamaged = !runGuarded("asset '" + assetNames[index] + "'", [&] {
        std::string bytes = *archive->read(entry.file);
        std::unique_ptr<Asset> asset =
            kind ? kind->read({assetNames[index], std::move(bytes), *ownReferences, this})
                 : std::make_unique<NameOnlyAsset>(assetNames[index]);
        storeAsset(index, std::move(asset));
    });
    entry.isBeingRead = false;
    return entry.asset.get();
}

bool Bundle::isReadOrDamaged(std::size_t index) const {
    return entries[index].asset || entries[index].isDamaged;
}

std::function<Bundle::UnpackedAsset()> Bundle::unpacker(std::size_t index) const {
    const Entry& entry = entries[index];
    return [archive = archive, file = entry.file, name = assetNames[index],
            kind = AssetKind::findByName(entry.kind)] {
        struct NoReferences : ReferenceResolver {
            Tracked* find(std::string_view, Filter) const override { return nullptr; }
        };
        std::string bytes = *archive->read(file);
        if (kind && kind->canReadOnAnyThread)
            return UnpackedAsset{kind->read({name, std::move(bytes), NoReferences()}), {}};
        return UnpackedAsset{nullptr, ReadAhead::possibleAssetNamesIn(Json::read(bytes))};
    };
}

void Bundle::storeAsset(std::size_t index, std::unique_ptr<Asset> asset) {
    if (isReadOrDamaged(index)) return;
    asset->ownBundle = this;
    entries[index].asset = &Asset::giveToEngine(std::move(asset));
}

std::vector<Handle<Asset>> Bundle::all() {
    std::vector<Handle<Asset>> assets;
    for (std::size_t i = 0; i < entries.size(); ++i)
        if (Asset* asset = load(i)) assets.emplace_back(asset);
    return assets;
}

std::vector<Handle<Asset>> Bundle::allOfKind(std::string_view kind) {
    std::vector<Handle<Asset>> assets;
    for (std::size_t i = 0; i < entries.size(); ++i)
        if (entries[i].kind == kind)
            if (Asset* asset = load(i)) assets.emplace_back(asset);
    return assets;
}

std::shared_ptr<const AsyncOperation> Bundle::loadAllInBackground() {
    return ReadAhead::loadAll(*this);
}

std::shared_ptr<const AsyncOperation> Bundle::loadInBackground(const std::string& name) {
    auto runningLoad = runningLoads[name].lock();
    if (!runningLoad || runningLoad->isDone())
        runningLoads[name] = runningLoad = ReadAhead::loadNamed(*this, {name});
    return runningLoad;
}

void Bundle::unload() {
    if (isDestroyed()) return;
    std::erase(openBundles, Handle<Bundle>(this));
    markDestroyed();
    for (Entry& entry : entries)
        if (entry.asset) entry.asset->destroy();
    // The bundle is freed later, because the code that reads one of its assets may have called unload().
    mainThread::post([bundle = std::shared_ptr<Bundle>(this)] {});
}

Bundle* Bundle::findByScene(std::string_view name) {
    for (const Handle<Bundle>& bundle : openBundles)
        for (const std::size_t index : bundle->indicesOf(name))
            if (bundle->entries[index].kind == "scene") return bundle.get();
    return nullptr;
}

std::optional<std::string> Bundle::sceneContent(std::string_view name) const {
    for (const std::size_t index : indicesOf(name))
        if (entries[index].kind == "scene") return archive->read(entries[index].file);
    return std::nullopt;
}

const std::vector<Handle<Bundle>>& Bundle::allOpenBundles() {
    return openBundles;
}

std::uint64_t Bundle::totalOpened() {
    return openedBundleCount;
}

Manifest::Manifest(std::string name, const Json& content) : Asset(std::move(name)) {
    for (const auto& [bundle, needs] : content["bundles"].members()) {
        directDependencies.emplace_back(bundle, std::vector<std::string>());
        for (const Json& need : needs.list()) directDependencies.back().second.push_back(need.toText());
    }
}

std::vector<std::string> Manifest::bundles() const {
    std::vector<std::string> names;
    for (const auto& [name, needs] : directDependencies) names.push_back(name);
    return names;
}

std::vector<std::string> Manifest::dependencies(std::string_view bundle) const {
    std::vector<std::string> neededBundles{std::string(bundle)};
    for (std::size_t i = 0; i < neededBundles.size(); ++i)  // the list grows in this loop
        for (const auto& [name, needs] : directDependencies)
            if (name == neededBundles[i])
                for (const std::string& need : needs)
                    if (std::find(neededBundles.begin(), neededBundles.end(), need) == neededBundles.end())
                        neededBundles.push_back(need);
    neededBundles.erase(neededBundles.begin());
    return neededBundles;
}

std::optional<std::string> readTextResource(std::string_view name) {
    const std::string file = "Resources/" + std::string(name) + ".txt";
    const std::string& dataPath = Application::getInstance().dataPath();
    try {
        if (files::folderExists(dataPath)) {
            const std::string path = dataPath + "/" + file;
            return files::exists(path) ? std::optional(files::readText(path)) : std::nullopt;
        }
        return files::exists(dataPath) ? ZipArchive::fromFile(dataPath).read(file) : std::nullopt;
    } catch (const Error& error) {
        log::warn("built-in text '{}': {}", name, error.what());
        return std::nullopt;
    }
}

void addBasicAssetKinds() {
    AssetKind::add({.name = "template",
                    .fileExtensions = ".template.json",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        SceneObject& object =
                            Scenes::getInstance().loadTemplate(Json::read(source.bytes), source.references);
                        return std::make_unique<Template>(source.name, object);
                    }});
    // The content of a scene isn't read here, but by SceneLoading, each time the scene is loaded.
    AssetKind::add({.name = "scene",
                    .fileExtensions = ".scene.json",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        return std::make_unique<NameOnlyAsset>(source.name);
                    },
                    .canReadOnAnyThread = true});
    AssetKind::add({.name = "texture",
                    .fileExtensions = ".png .jpg .jpeg",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        Image image = Image::decode(source.bytes);
                        return std::make_unique<Texture>(source.name, std::move(image),
                                                         std::move(source.bytes));
                    },
                    .canReadOnAnyThread = true});
    AssetKind::add({.name = "text",
                    .fileExtensions = ".txt .json .bytes .lua",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        return std::make_unique<TextAsset>(source.name, std::move(source.bytes));
                    },
                    .canReadOnAnyThread = true});
    AssetKind::add({.name = "manifest",
                    .fileExtensions = ".manifest.json",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        return std::make_unique<Manifest>(source.name, Json::read(source.bytes));
                    },
                    .canReadOnAnyThread = true});
}

}  // namespace engine
