#include "client/scene/MapUtil.h"

#include "client/core/Direction2D.h"
#include "client/scene/GameWorld.h"
#include "engine/math/Bounds.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderTexture.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Widget.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace client {

using engine::Lightmap;
using engine::Vector3;

namespace {

std::optional<Vector3> findGroundPoint(const engine::Ray& ray, float len) {
    const auto hit = engine::castRay(ray, len, engine::layer::mask(engine::layer::ground));
    return hit ? std::optional(hit->point) : std::nullopt;
}

}  // namespace

std::optional<Vector3> MapUtil::GetGroundByScreenPoint(const engine::Vector2& point, float len) {
    if (!GameWorld::main_camera) return std::nullopt;
    return findGroundPoint(GameWorld::main_camera->rayThrough(point), len);
}

float MapUtil::GetGroundY(const Vector3& p, float offsetY, float len, float offsetHeight) {
    const auto ground = findGroundPoint({p + Vector3(0, offsetHeight, 0), -engine::axis::up}, len);
    return ground ? ground->y + offsetY : p.y;
}

Vector3 MapUtil::GetGround(const Vector3& p, float offsetY, float len) {
    return {p.x, GetGroundY(p, offsetY, len, Direction2D::OFFSET_HEIGHT_2), p.z};
}

void MapUtil::SetGroundPostion(const engine::Handle<engine::SceneObject>& go) {
    if (go) go->transform().position(GetGround(go->transform().position(), 0.03f, 25));
}

engine::Texture& MapUtil::CaptureCamera(engine::Camera& camera, const engine::Rect& rect, float textScale) {
    const auto pixels = [&](float length) { return static_cast<int>(length * textScale); };
    engine::RenderTexture& view = engine::RenderTexture::take(pixels(rect.width), pixels(rect.height), 16);
    const auto before = std::exchange(camera.target, engine::Handle<engine::RenderTexture>(view));
    camera.drawNow();
    camera.target = before;
    engine::Texture& picture = engine::Texture::make(view.read());
    engine::RenderTexture::giveBack(view);
    return picture;
}

void MapUtil::CalcBoxCollider(engine::SceneObject& go) {
    const auto box = go.get<engine::BoxCollider>();
    if (!box) return;
    std::optional<engine::Bounds> all;
    for (const engine::Widget& widget : go.collect<engine::Widget>(engine::Take::liveAndHidden)) {
        const engine::Rect area = widget.area();
        for (const Vector3& corner :
             {Vector3(area.x, area.y, 0), Vector3(area.x + area.width, area.y + area.height, 0)}) {
            const Vector3 place = go.transform().pointToLocal(widget.transform().pointToWorld(corner));
            if (!all) all = engine::Bounds{place, place};
            all->grow(place);
        }
    }
    const engine::Bounds bounds = all.value_or(engine::Bounds());
    box->centre(bounds.centre());
    box->size({bounds.size().x, bounds.size().y, 0});
}

std::int32_t MapUtil::addLightmap(const Lightmap& map) {
    std::vector<Lightmap> maps = engine::lightmaps::all();
    auto place = std::ranges::find(maps, map);
    // Renderers store the index of their lightmap. So a removed lightmap leaves an empty entry in the list,
    // which a new lightmap can use.
    if (place == maps.end())
        place = std::ranges::find_if(
            maps, [](const Lightmap& old) { return !old.colour && !old.direction && !old.shadowMask; });
    if (place == maps.end()) place = maps.insert(place, map);
    *place = map;
    const auto index = static_cast<std::int32_t>(place - maps.begin());
    engine::lightmaps::replace(std::move(maps));
    return index;
}

void MapUtil::DestoryAllLightmapData() {
    std::vector<Lightmap> sceneLightmaps;
    for (const engine::SceneLightmaps& scene :
         engine::Scenes::getInstance().collect<engine::SceneLightmaps>(engine::Take::liveAndHidden))
        sceneLightmaps.insert(sceneLightmaps.end(), scene.maps.begin(), scene.maps.end());
    std::vector<Lightmap> maps = engine::lightmaps::all();
    for (Lightmap& map : maps)
        if (std::ranges::find(sceneLightmaps, map) == sceneLightmaps.end()) map = {};
    while (!maps.empty() && maps.back() == Lightmap()) maps.pop_back();
    engine::lightmaps::replace(std::move(maps));
}

void MapUtil::DestoryLightMapData(const Lightmap& map) {
    for (const auto& texture : {map.colour, map.direction}) engine::destroy(texture);
}

}  // namespace client
