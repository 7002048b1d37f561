#pragma once

namespace engine {

namespace script {
class Module;
}

// These functions let scripts use the engine. Each registers one class, or the names of one enumeration, in
// the given module. The functions are defined beside the classes, in files whose names end with
// "Binding.cpp". Related classes share such a file: engine/ui/WidgetBinding.cpp has the panels, too.

void bindAdvancedType(const script::Module& module);
void bindAnisotropicFiltering(const script::Module& module);
void bindAnimationBlend(const script::Module& module);
void bindAnimationClip(const script::Module& module);
void bindAnimationState(const script::Module& module);
void bindAnimator(const script::Module& module);
void bindApplication(const script::Module& module);
void bindAtlas(const script::Module& module);
void bindAudioBehaviour(const script::Module& module);
void bindAudioClip(const script::Module& module);
void bindAudioSource(const script::Module& module);
void bindBehaviour(const script::Module& module);
void bindBoxCollider(const script::Module& module);
void bindBundle(const script::Module& module);
void bindCamera(const script::Module& module);
void bindCameraClear(const script::Module& module);
void bindCapsuleCollider(const script::Module& module);
void bindCharacterController(const script::Module& module);
void bindClipping(const script::Module& module);
void bindClock(const script::Module& module);
void bindCollider(const script::Module& module);
void bindComponent(const script::Module& module);
void bindDrawCall(const script::Module& module);
void bindDrawType(const script::Module& module);
void bindEventCamera(const script::Module& module);
void bindFillDirection(const script::Module& module);
void bindFontStyle(const script::Module& module);
void bindGrid(const script::Module& module);
void bindGridTable(const script::Module& module);
void bindInput(const script::Module& module);
void bindInputCheck(const script::Module& module);
void bindInputField(const script::Module& module);
void bindInputType(const script::Module& module);
void bindLabel(const script::Module& module);
void bindLabelEffect(const script::Module& module);
void bindLabelOverflow(const script::Module& module);
void bindLight(const script::Module& module);
void bindLocalisation(const script::Module& module);
void bindLogger(const script::Module& module);
void bindMaterial(const script::Module& module);
void bindMeshCollider(const script::Module& module);
void bindMeshRenderer(const script::Module& module);
void bindOldAnimation(const script::Module& module);
void bindPanel(const script::Module& module);
void bindPanelQueueMode(const script::Module& module);
void bindPhysicsBody(const script::Module& module);
void bindPicture(const script::Module& module);
void bindPictureTexture(const script::Module& module);
void bindPictureWidget(const script::Module& module);
void bindPivot(const script::Module& module);
void bindPlatform(const script::Module& module);
void bindPlayMode(const script::Module& module);
void bindPositionTween(const script::Module& module);
void bindProgress(const script::Module& module);
void bindProgressWidget(const script::Module& module);
void bindQuality(const script::Module& module);
void bindQueueMode(const script::Module& module);
void bindRenderer(const script::Module& module);
void bindRenderTexture(const script::Module& module);
void bindRotationTween(const script::Module& module);
void bindScaleTween(const script::Module& module);
void bindSceneObject(const script::Module& module);
void bindScreen(const script::Module& module);
void bindScriptComponent(const script::Module& module);
void bindScrollBar(const script::Module& module);
void bindScrollView(const script::Module& module);
void bindShader(const script::Module& module);
void bindShadowMaskMode(const script::Module& module);
void bindShadowQuality(const script::Module& module);
void bindShadowResolution(const script::Module& module);
void bindSkinWeights(const script::Module& module);
void bindSlider(const script::Module& module);
void bindSphereCollider(const script::Module& module);
void bindSprite(const script::Module& module);
void bindStoredSettings(const script::Module& module);
void bindSurroundings(const script::Module& module);
void bindTexture(const script::Module& module);
void bindToggle(const script::Module& module);
void bindTracked(const script::Module& module);
void bindTransform(const script::Module& module);
void bindTween(const script::Module& module);
void bindTweenStyle(const script::Module& module);
void bindUiRect(const script::Module& module);
void bindWidget(const script::Module& module);
void bindWidgetContainer(const script::Module& module);
void bindWidgetTools(const script::Module& module);
void bindWidgetTween(const script::Module& module);
void bindWidthTween(const script::Module& module);
void bindWrapMode(const script::Module& module);

// Lists and pairs that scripts create to pass them to C++ functions

void bindInt32List(const script::Module& module);
void bindInt64List(const script::Module& module);
void bindPair(const script::Module& module);
void bindPairList(const script::Module& module);
void bindTextList(const script::Module& module);
void bindVector3List(const script::Module& module);

}  // namespace engine
