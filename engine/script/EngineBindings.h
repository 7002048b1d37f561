#pragma once

namespace engine {

namespace script {
class Module;
}

// What scripts see of the engine. Each class has its list beside it, in a file named after it:
// engine/scene/SceneObjectBinding.cpp. The routine registers the class in the module that is given.

void bindApplication(const script::Module& module);
void bindBoxCollider(const script::Module& module);
void bindBundle(const script::Module& module);
void bindClock(const script::Module& module);
void bindCollider(const script::Module& module);
void bindComponent(const script::Module& module);
void bindInput(const script::Module& module);
void bindLogger(const script::Module& module);
void bindMeshCollider(const script::Module& module);
void bindPlatform(const script::Module& module);
void bindProgress(const script::Module& module);
void bindSceneObject(const script::Module& module);
void bindScreen(const script::Module& module);
void bindStoredSettings(const script::Module& module);
void bindTexture(const script::Module& module);
void bindTracked(const script::Module& module);
void bindTransform(const script::Module& module);
void bindTween(const script::Module& module);

// The lists that scripts make for the core.

void bindInt32List(const script::Module& module);
void bindInt64List(const script::Module& module);
void bindPair(const script::Module& module);
void bindPairList(const script::Module& module);
void bindTextList(const script::Module& module);
void bindVector3List(const script::Module& module);

}  // namespace engine
