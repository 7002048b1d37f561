#include "client/effect/EffectUitl.h"

#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/render/ParticleSystem.h"
#include "engine/ui/Panel.h"

namespace client {
namespace {

using engine::Handle;
using engine::Material;
using engine::ParticleSystem;
using engine::Renderer;
using engine::SceneObject;
using engine::Take;

/// Changes the renderer's own copies of its materials, not those that it shares with others.
void swapShaders(Renderer& renderer, ReplacedShaders* dic, const Handle<engine::Shader>& shader,
                 const EffectUitl::MaterialCallback& callBack) {
    const std::vector<Handle<Material>> materials = renderer.materials();
    for (std::size_t i = 0; i < materials.size(); ++i) {
        if (!materials[i]) continue;
        if (dic) {
            std::vector<ReplacedShaders::SwappedShader>& all = dic->shaders[renderer];
            all.resize(std::max(all.size(), materials.size()));
            ReplacedShaders::SwappedShader& swapped = all[i];
            if (!shader && swapped.own) materials[i]->shader(swapped.own);
            if (shader && (!swapped.own || swapped.given != materials[i]->shader()))
                swapped.own = materials[i]->shader();
            swapped.given = shader ? shader : swapped.own;
        }
        if (shader) materials[i]->shader(shader);
        if (callBack) callBack(materials[i]);
    }
}

}  // namespace

void EffectUitl::transLayer(const Object& go, std::int32_t layer) {
    if (!go) return;
    go->layer(layer);
    for (Renderer& renderer : go->collect<Renderer>(Take::liveAndHidden)) renderer.object().layer(layer);
}

void EffectUitl::resetPanelDepth(const Object& t, std::int32_t depth, std::int32_t offset,
                                 const std::shared_ptr<CountData>& cdata) {
    if (!t) return;
    const auto counter = cdata ? cdata : std::make_shared<CountData>();
    for (engine::Panel& panel : t->collect<engine::Panel>(Take::liveAndHidden))
        panel.place(depth + offset * counter->count++);
}

void EffectUitl::setShader(const Object& t, const std::shared_ptr<ReplacedShaders>& shaderDic,
                           const Handle<engine::Shader>& shader, const MaterialCallback& callBack,
                           bool showPar, const Handle<engine::Shader>& parShader) {
    if (!t || t->get<NeverChangeShader>()) return;
    if (const auto particles = t->get<ParticleSystem>()) {
        if (parShader) {
            for (const Handle<Material>& material : particles->materials())
                if (material) material->shader(parShader);
        } else {
            t->shown(showPar);
        }
    } else if (const auto renderer = t->get<Renderer>()) {
        swapShaders(*renderer, shaderDic.get(), shader, callBack);
    }
    if (!t) return;
    for (SceneObject& child : t->children())
        setShader(child, shaderDic, shader, callBack, showPar, parShader);
}

void EffectUitl::setShaderParam(const Object& t, const MaterialCallback& callBack) {
    if (!t || !callBack) return;
    for (Renderer& renderer : t->collect<Renderer>(Take::liveAndHidden)) {
        if (renderer.object().get<ParticleSystem>()) continue;
        for (const Handle<Material>& material : renderer.materials())
            if (material) callBack(material);
    }
}

void EffectUitl::setColor(const Object& t, const engine::Colour& color, bool isAlpha) {
    if (!t) return;
    for (Renderer& renderer : t->collect<Renderer>(Take::liveAndHidden)) {
        if (t == &renderer.object()) continue;
        if (renderer.object().get<ParticleSystem>())
            renderer.object().shown(!isAlpha);
        else if (const auto material = renderer.material())
            material->colour(color);
    }
}

void EffectUitl::resetAddDepth(const Object& t, std::int32_t addDepth) {
    if (!t) return;
    for (Renderer& renderer : t->collect<Renderer>(Take::liveAndHidden))
        if (t != &renderer.object())
            if (const auto material = renderer.material()) material->queue(addDepth);
}

void EffectUitl::setParticleState(const Object& go, bool val) {
    if (go && go->get<ParticleSystem>()) go->shown(val);
}

void EffectUitl::setParticleScaleMode(const Object& go, bool isUI) {
    if (!go) return;
    for (ParticleSystem& particles : go->collect<ParticleSystem>()) {
        particles.scaling = isUI ? ParticleSystem::Scaling::hierarchy : ParticleSystem::Scaling::local;
        if (isUI) particles.transform().localScale({1, 1, 1});
    }
}

void EffectUitl::updateAvatarPause(const Object& avatar, bool isPause, float defaultSpeed) {
    if (!avatar) return;
    const float speed = isPause ? 0 : defaultSpeed;
    for (engine::Animator& animator : avatar->collect<engine::Animator>()) animator.speed = speed;
    for (engine::ClipPlayer& player : avatar->collect<engine::ClipPlayer>())
        for (auto& state : player.states) state.speed = speed;
    for (ParticleSystem& particles : avatar->collect<ParticleSystem>())
        isPause ? particles.pause() : particles.play();
}

}  // namespace client
