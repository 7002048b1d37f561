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

std::optional<Vector3> findGroundPoint(const engine::Ray& ray, float rayLength) {
    const auto hit = engine::castRay(ray, rayLength, engine::layer::mask(engine::layer::ground));
    return hit ? std::optional(hit->point) : std::nullopt;
}

}  // namespace

std::optional<Vector3> MapUtil::GetGroundByScreenPoint(const engine::Vector2& point, float rayLength) {
    if (!GameWorld::main_camera) return std::nullopt;
    return findGroundPoint(GameWorld::main_camera->rayThrough(point), rayLength);
}

float MapUtil::GetGroundY(const Vector3& position, float offsetY, float rayLength, float offsetHeight) {
    const auto ground =
        findGroundPoint({position + Vector3(0, offsetHeight, 0), -engine::axis::up}, rayLength);
    return ground ? ground->y + offsetY : position.y;
}

Vector3 MapUtil::GetGround(const Vector3& position, float offsetY, float rayLength) {
    return {position.x, GetGroundY(position, offsetY, rayLength, Direction2D::OFFSET_HEIGHT_2), position.z};
}

void MapUtil::SetGroundPostion(const engine::Handle<engine::SceneObject>& go) {
    if (go) go->transform().position(GetGround(go->transform().position(), 0.03f, 25));
}

engine::Texture& MapUtil::CaptureCamera(engine::Camera& camera, const engine::Rect& rect,
                                        float textureScale) {
    const auto toPixels = [&](float length) { return static_cast<int>(length * textureScale); };
    engine::RenderTexture& renderTexture =
        engine::RenderTexture::takeTemporary(toPixels(rect.width), toPixels(rect.height), 16);
    const auto previousTarget =
        std::exchange(camera.target, engine::Handle<engine::RenderTexture>(renderTexture));
    camera.drawNow();
    camera.target = previousTarget;
    engine::Texture& texture = engine::Texture::make(renderTexture.read());
    engine::RenderTexture::giveBack(renderTexture);
    return texture;
}

void MapUtil::CalcBoxCollider(engine::SceneObject& go) {
    const auto box = go.get<engine::BoxCollider>();
    if (!box) return;
    std::optional<engine::Bounds> widgetBounds;
    for (const engine::Widget& widget : go.collect<engine::Widget>(engine::SearchScope::liveAndHidden)) {
        const engine::Rect area = widget.area();
        for (const Vector3& corner :
             {Vector3(area.x, area.y, 0), Vector3(area.x + area.width, area.y + area.height, 0)}) {
            const Vector3 localCorner = go.transform().pointToLocal(widget.transform().pointToWorld(corner));
            if (!widgetBounds) widgetBounds = engine::Bounds{localCorner, localCorner};
            widgetBounds->grow(localCorner);
        }
    }
    const engine::Bounds bounds = widgetBounds.value_or(engine::Bounds());
    box->centre(bounds.centre());
    box->size({bounds.size().x, bounds.size().y, 0});
}

std::int32_t MapUtil::addLightmap(const Lightmap& lightmap) {
    std::vector<Lightmap> allLightmaps = engine::lightmaps::all();
    auto slot = std::ranges::find(allLightmaps, lightmap);
    // Renderers store the index of their lightmap. So a removed lightmap leaves an empty entry in the list,
    // which a new lightmap can use.
    if (slot == allLightmaps.end())
        slot = std::ranges::find_if(allLightmaps, [](const Lightmap& entry) {
            return !entry.colour && !entry.direction && !entry.shadowMask;
        });
    if (slot == allLightmaps.end()) slot = allLightmaps.insert(slot, lightmap);
    *slot = lightmap;
    const auto index = static_cast<std::int32_t>(slot - allLightmaps.begin());
    engine::lightmaps::replace(std::move(allLightmaps));
    return index;
}

void MapUtil::DestoryAllLightmapData() {
    std::vector<Lightmap> sceneLightmaps;
    for (const engine::SceneLightmaps& scene :
         engine::Scenes::getInstance().collect<engine::SceneLightmaps>(engine::SearchScope::liveAndHidden))
        sceneLightmaps.insert(sceneLightmaps.end(), scene.maps.begin(), scene.maps.end());
    std::vector<Lightmap> allLightmaps = engine::lightmaps::all();
    for (Lightmap& lightmap : allLightmaps)
        if (std::ranges::find(sceneLightmaps, lightmap) == sceneLightmaps.end()) lightmap = {};
    while (!allLightmaps.empty() && allLightmaps.back() == Lightmap()) allLightmaps.pop_back();
    engine::lightmaps::replace(std::move(allLightmaps));
}

void MapUtil::DestoryLightMapData(const Lightmap& lightmap) {
    for (const auto& texture : {lightmap.colour, lightmap.direction}) engine::destroy(texture);
}

}  // namespace client
