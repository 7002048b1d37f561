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
using engine::SearchScope;

/// Changes the renderer's own copies of its materials, not those that it shares with others.
void replaceShaders(Renderer& renderer, ReplacedShaders* replacedShaders,
                    const Handle<engine::Shader>& shader, const EffectUitl::MaterialCallback& callBack) {
    const std::vector<Handle<Material>> materials = renderer.materials();
    for (std::size_t i = 0; i < materials.size(); ++i) {
        if (!materials[i]) continue;
        if (replacedShaders) {
            std::vector<ReplacedShaders::ShaderPair>& shaderPairs = replacedShaders->shaders[renderer];
            shaderPairs.resize(std::max(shaderPairs.size(), materials.size()));
            ReplacedShaders::ShaderPair& shaderPair = shaderPairs[i];
            if (!shader && shaderPair.original) materials[i]->shader(shaderPair.original);
            if (shader && (!shaderPair.original || shaderPair.replacement != materials[i]->shader()))
                shaderPair.original = materials[i]->shader();
            shaderPair.replacement = shader ? shader : shaderPair.original;
        }
        if (shader) materials[i]->shader(shader);
        if (callBack) callBack(materials[i]);
    }
}

}  // namespace

void EffectUitl::transLayer(const Object& root, std::int32_t layer) {
    if (!root) return;
    root->layer(layer);
    for (Renderer& renderer : root->collect<Renderer>(SearchScope::liveAndHidden))
        renderer.object().layer(layer);
}

void EffectUitl::resetPanelDepth(const Object& root, std::int32_t depth, std::int32_t offset,
                                 const std::shared_ptr<CountData>& sharedCounter) {
    if (!root) return;
    const auto counter = sharedCounter ? sharedCounter : std::make_shared<CountData>();
    for (engine::Panel& panel : root->collect<engine::Panel>(SearchScope::liveAndHidden))
        panel.setDepthAndQueue(depth + offset * counter->count++);
}

void EffectUitl::setShader(const Object& root, const std::shared_ptr<ReplacedShaders>& replacedShaders,
                           const Handle<engine::Shader>& shader, const MaterialCallback& callBack,
                           bool showsParticles, const Handle<engine::Shader>& particleShader) {
    if (!root || root->get<NeverChangeShader>()) return;
    if (const auto particles = root->get<ParticleSystem>()) {
        if (particleShader) {
            for (const Handle<Material>& material : particles->materials())
                if (material) material->shader(particleShader);
        } else {
            root->shown(showsParticles);
        }
    } else if (const auto renderer = root->get<Renderer>()) {
        replaceShaders(*renderer, replacedShaders.get(), shader, callBack);
    }
    if (!root) return;
    for (SceneObject& child : root->children())
        setShader(child, replacedShaders, shader, callBack, showsParticles, particleShader);
}

void EffectUitl::setShaderParam(const Object& root, const MaterialCallback& callBack) {
    if (!root || !callBack) return;
    for (Renderer& renderer : root->collect<Renderer>(SearchScope::liveAndHidden)) {
        if (renderer.object().get<ParticleSystem>()) continue;
        for (const Handle<Material>& material : renderer.materials())
            if (material) callBack(material);
    }
}

void EffectUitl::setColor(const Object& root, const engine::Colour& color, bool hidesParticles) {
    if (!root) return;
    for (Renderer& renderer : root->collect<Renderer>(SearchScope::liveAndHidden)) {
        if (root == &renderer.object()) continue;
        if (renderer.object().get<ParticleSystem>())
            renderer.object().shown(!hidesParticles);
        else if (const auto material = renderer.material())
            material->colour(color);
    }
}

void EffectUitl::resetAddDepth(const Object& root, std::int32_t renderQueue) {
    if (!root) return;
    for (Renderer& renderer : root->collect<Renderer>(SearchScope::liveAndHidden))
        if (root != &renderer.object())
            if (const auto material = renderer.material()) material->queue(renderQueue);
}

void EffectUitl::setParticleState(const Object& object, bool isShown) {
    if (object && object->get<ParticleSystem>()) object->shown(isShown);
}

void EffectUitl::setParticleScaleMode(const Object& root, bool isUI) {
    if (!root) return;
    for (ParticleSystem& particles : root->collect<ParticleSystem>()) {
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
