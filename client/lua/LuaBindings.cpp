#include "client/lua/LuaBinder.h"
#include "engine/script/EngineBindings.h"

namespace client {

// Each of these functions registers one class of the client in the given Lua module. It is defined beside
// that class, for example bindMsgUtil() in client/core/MsgUtilBinding.cpp.

void bindAESClass(const engine::script::Module& module);
void bindActingManager(const engine::script::Module& module);
void bindActionControl(const engine::script::Module& module);
void bindActionState(const engine::script::Module& module);
void bindAnConst(const engine::script::Module& module);
void bindAnData(const engine::script::Module& module);
void bindAnimalPlayer(const engine::script::Module& module);
void bindAnimalPlayerList(const engine::script::Module& module);
void bindAnimationCalculusManager(const engine::script::Module& module);
void bindArriveActionVo(const engine::script::Module& module);
void bindAtlasImage(const engine::script::Module& module);
void bindAttackVO(const engine::script::Module& module);
void bindBlockPlayerMove(const engine::script::Module& module);
void bindButton(const engine::script::Module& module);
void bindC_GameReported(const engine::script::Module& module);
void bindCallByName(const engine::script::Module& module);
void bindCamEffectItem(const engine::script::Module& module);
void bindCameraControl(const engine::script::Module& module);
void bindCameraShake(const engine::script::Module& module);
void bindChatRecordSound(const engine::script::Module& module);
void bindChatUtil(const engine::script::Module& module);
void bindCheckBox(const engine::script::Module& module);
void bindCommonUtil(const engine::script::Module& module);
void bindConstParam(const engine::script::Module& module);
void bindConstructionPlayer(const engine::script::Module& module);
void bindContainerUtil(const engine::script::Module& module);
void bindDeviceQuality(const engine::script::Module& module);
void bindDirection2D(const engine::script::Module& module);
void bindDisplayObject(const engine::script::Module& module);
void bindEffectConfigData(const engine::script::Module& module);
void bindEffectManager(const engine::script::Module& module);
void bindEffectUitl(const engine::script::Module& module);
void bindEquation(const engine::script::Module& module);
void bindEventsDefine(const engine::script::Module& module);
void bindFightBuffVo(const engine::script::Module& module);
void bindFightBuffVoList(const engine::script::Module& module);
void bindFightConst(const engine::script::Module& module);
void bindFightEnergyVo(const engine::script::Module& module);
void bindFightEnergyVoList(const engine::script::Module& module);
void bindFightHeroData(const engine::script::Module& module);
void bindFightHurtListVo(const engine::script::Module& module);
void bindFightHurtVo(const engine::script::Module& module);
void bindFightHurtVoList(const engine::script::Module& module);
void bindFightPlayManager(const engine::script::Module& module);
void bindFightRecordPlayer(const engine::script::Module& module);
void bindFormulaUtil(const engine::script::Module& module);
void bindGlobalVar(const engine::script::Module& module);
void bindImage(const engine::script::Module& module);
void bindImageManager(const engine::script::Module& module);
void bindJingLingAddData(const engine::script::Module& module);
void bindLanUtil(const engine::script::Module& module);
void bindLoadFileType(const engine::script::Module& module);
void bindLogManager(const engine::script::Module& module);
void bindLuaFightArriveAction(const engine::script::Module& module);
void bindLuaUtil(const engine::script::Module& module);
void bindMainWinDefine(const engine::script::Module& module);
void bindMaskObj(const engine::script::Module& module);
void bindModelLightManager(const engine::script::Module& module);
void bindModelPlayer(const engine::script::Module& module);
void bindMonsterData(const engine::script::Module& module);
void bindMpData(const engine::script::Module& module);
void bindMsgPacket(const engine::script::Module& module);
void bindMsgUtil(const engine::script::Module& module);
void bindNpcPlayer(const engine::script::Module& module);
void bindNumberImage(const engine::script::Module& module);
void bindOperateAlert(const engine::script::Module& module);
void bindOtherBase(const engine::script::Module& module);
void bindPauseTimeRecording(const engine::script::Module& module);
void bindPauseTimeRecordingList(const engine::script::Module& module);
void bindPhpDefineData(const engine::script::Module& module);
void bindPlayerData(const engine::script::Module& module);
void bindPlayerEffect(const engine::script::Module& module);
void bindPreLoadManager(const engine::script::Module& module);
void bindProgressBar(const engine::script::Module& module);
void bindProtolBuffer(const engine::script::Module& module);
void bindReportedTypeV2(const engine::script::Module& module);
void bindRoleData(const engine::script::Module& module);
void bindRolePlayer(const engine::script::Module& module);
void bindSDKInfo(const engine::script::Module& module);
void bindSDKInterface(const engine::script::Module& module);
void bindSDKPlatform(const engine::script::Module& module);
void bindScene3DManager(const engine::script::Module& module);
void bindSceneConfigData(const engine::script::Module& module);
void bindSceneEffectData(const engine::script::Module& module);
void bindServerConfig(const engine::script::Module& module);
void bindSimpleComponent(const engine::script::Module& module);
void bindSkillCamShakeData(const engine::script::Module& module);
void bindSkillConfigData(const engine::script::Module& module);
void bindStarData(const engine::script::Module& module);
void bindStructureData(const engine::script::Module& module);
void bindTextField(const engine::script::Module& module);
void bindTextInput(const engine::script::Module& module);
void bindTextTweenDefine(const engine::script::Module& module);
void bindThingData(const engine::script::Module& module);
void bindThingPlayer(const engine::script::Module& module);
void bindThingPlayerList(const engine::script::Module& module);
void bindThingUtil(const engine::script::Module& module);
void bindTimeLineUtil(const engine::script::Module& module);
void bindTimeTransform(const engine::script::Module& module);
void bindTweenUtil(const engine::script::Module& module);
void bindUIComponent(const engine::script::Module& module);
void bindUICreate(const engine::script::Module& module);
void bindUIDrawGraph(const engine::script::Module& module);
void bindUIEffect(const engine::script::Module& module);
void bindUIModelDraw(const engine::script::Module& module);
void bindUIModelTexture(const engine::script::Module& module);
void bindUploadManager(const engine::script::Module& module);
void bindUsData(const engine::script::Module& module);
void bindUserPlayer(const engine::script::Module& module);
void bindVariableParam(const engine::script::Module& module);
void bindVecData(const engine::script::Module& module);
void bindVideo(const engine::script::Module& module);
void bindVornCallLua_AttackVo(const engine::script::Module& module);
void bindWinParam(const engine::script::Module& module);
void bindWindowMananger(const engine::script::Module& module);
void bindWorldMapUtil(const engine::script::Module& module);
void bindWriteByteArray(const engine::script::Module& module);

namespace {

constexpr auto boundClass = BindingStep::boundClass;
constexpr auto callbackFactory = BindingStep::callbackFactory;

using ModulePath = std::vector<std::string>;
using Steps = std::vector<BindingStep>;

const ModulePath rootModule;
const ModulePath engineModule{"engine"};
const ModulePath libraryModule{"library"};
const ModulePath collectionsModule{"library", "collections"};

struct NamedBinding {
    const char* name;
    LuaBindDelegate bind = nullptr;
};

void addSteps(Steps& steps, BindingStep::Kind kind, const ModulePath& modulePath,
              std::initializer_list<NamedBinding> entries) {
    for (const NamedBinding& entry : entries) steps.push_back({kind, modulePath, entry.name, entry.bind});
}

/// Lists all steps, in the order in which they run.
Steps makeBindingSteps() {
    Steps steps;
    addSteps(steps, boundClass, rootModule, {{"Logger", engine::bindLogger}});

    // Classes of the engine's UI toolkit.
    addSteps(steps, boundClass, rootModule,
             {{"EventCamera", engine::bindEventCamera},
              {"Localisation", engine::bindLocalisation},
              {"WidgetTools", engine::bindWidgetTools},
              {"UiRect", engine::bindUiRect},
              {"Widget", engine::bindWidget},
              {"WidgetContainer", engine::bindWidgetContainer},
              {"Label", engine::bindLabel},
              {"Toggle", engine::bindToggle},
              {"Picture", engine::bindPicture},
              {"Sprite", engine::bindSprite},
              {"ProgressWidget", engine::bindProgressWidget},
              {"Slider", engine::bindSlider},
              {"Grid", engine::bindGrid},
              {"InputField", engine::bindInputField},
              {"Panel", engine::bindPanel},
              {"ScrollView", engine::bindScrollView},
              {"ScrollBar", engine::bindScrollBar},
              {"DrawCall", engine::bindDrawCall},
              {"GridTable", engine::bindGridTable},
              {"WidgetTween", engine::bindWidgetTween},
              {"WidthTween", engine::bindWidthTween},
              {"RotationTween", engine::bindRotationTween},
              {"PositionTween", engine::bindPositionTween},
              {"ScaleTween", engine::bindScaleTween},
              {"Atlas", engine::bindAtlas}});
    addSteps(steps, boundClass, rootModule, {{"Tween", engine::bindTween}});

    // Classes of the client.
    addSteps(steps, boundClass, rootModule,
             {{"LuaUtil", bindLuaUtil},
              {"WindowMananger", bindWindowMananger},
              {"UICreate", bindUICreate},
              {"AtlasImage", bindAtlasImage},
              {"Button", bindButton},
              {"CheckBox", bindCheckBox},
              {"Image", bindImage},
              {"ProgressBar", bindProgressBar},
              {"TextField", bindTextField},
              {"TextInput", bindTextInput},
              {"UIEffect", bindUIEffect},
              {"NumberImage", bindNumberImage},
              {"MsgUtil", bindMsgUtil},
              {"WinParam", bindWinParam},
              {"EventsDefine", bindEventsDefine},
              {"UIModelTexture", bindUIModelTexture},
              {"Video", bindVideo},
              {"MainWinDefine", bindMainWinDefine},
              {"MsgPacket", bindMsgPacket},
              {"ProtolBuffer", bindProtolBuffer},
              {"LogManager", bindLogManager},
              {"OperateAlert", bindOperateAlert},
              {"WriteByteArray", bindWriteByteArray},
              {"MaskObj", bindMaskObj},
              {"NpcPlayer", bindNpcPlayer},
              {"AnConst", bindAnConst},
              {"MonsterData", bindMonsterData},
              {"FightHeroData", bindFightHeroData},
              {"ThingPlayer", bindThingPlayer},
              {"AnimalPlayer", bindAnimalPlayer},
              {"RolePlayer", bindRolePlayer},
              {"UserPlayer", bindUserPlayer},
              {"ThingUtil", bindThingUtil},
              {"ContainerUtil", bindContainerUtil},
              {"FormulaUtil", bindFormulaUtil},
              {"Equation", bindEquation},
              {"VariableParam", bindVariableParam},
              {"ConstParam", bindConstParam},
              {"UsData", bindUsData},
              {"VecData", bindVecData},
              {"ModelPlayer", bindModelPlayer},
              {"PlayerData", bindPlayerData},
              {"RoleData", bindRoleData},
              {"StarData", bindStarData},
              {"AnData", bindAnData},
              {"ThingData", bindThingData},
              {"SceneEffectData", bindSceneEffectData},
              {"MpData", bindMpData},
              {"GlobalVar", bindGlobalVar},
              {"WorldMapUtil", bindWorldMapUtil},
              {"LanUtil", bindLanUtil},
              {"CommonUtil", bindCommonUtil},
              {"TweenUtil", bindTweenUtil},
              {"CameraControl", bindCameraControl},
              {"TimeTransform", bindTimeTransform},
              {"SDKInterface", bindSDKInterface},
              {"SDKInfo", bindSDKInfo},
              {"SDKPlatform", bindSDKPlatform},
              {"EffectManager", bindEffectManager},
              {"ActionControl", bindActionControl},
              {"PreLoadManager", bindPreLoadManager},
              {"ChatRecordSound", bindChatRecordSound},
              {"CamEffectItem", bindCamEffectItem},
              {"ChatUtil", bindChatUtil},
              {"JingLingAddData", bindJingLingAddData},
              {"ActingManager", bindActingManager},
              {"EffectUitl", bindEffectUitl},
              {"PhpDefineData", bindPhpDefineData},
              {"UploadManager", bindUploadManager},
              {"ImageManager", bindImageManager},
              {"AESClass", bindAESClass},
              {"FightPlayManager", bindFightPlayManager},
              {"FightRecordPlayer", bindFightRecordPlayer},
              {"ServerConfig", bindServerConfig},
              {"ActionState", bindActionState},
              {"StructureData", bindStructureData},
              {"Scene3DManager", bindScene3DManager},
              {"AttackVO", bindAttackVO},
              {"FightEnergyVo", bindFightEnergyVo},
              {"FightBuffVo", bindFightBuffVo},
              {"FightHurtVo", bindFightHurtVo},
              {"FightHurtListVo", bindFightHurtListVo},
              {"UIDrawGraph", bindUIDrawGraph},
              {"ConstructionPlayer", bindConstructionPlayer},
              {"SkillConfigData", bindSkillConfigData},
              {"UIModelDraw", bindUIModelDraw},
              {"DeviceQuality", bindDeviceQuality},
              {"ModelLightManager", bindModelLightManager},
              {"TimeLineUtil", bindTimeLineUtil},
              {"LoadFileType", bindLoadFileType},
              {"AnimationCalculusManager", bindAnimationCalculusManager},
              {"FightConst", bindFightConst},
              {"PauseTimeRecording", bindPauseTimeRecording},
              {"SkillCamShakeData", bindSkillCamShakeData},
              {"Direction2D", bindDirection2D},
              {"PlayerEffect", bindPlayerEffect},
              {"VornCallLua_AttackVo", bindVornCallLua_AttackVo},
              {"CameraShake", bindCameraShake},
              {"SceneConfigData", bindSceneConfigData},
              {"LuaFightArriveAction", bindLuaFightArriveAction},
              {"TextTweenDefine", bindTextTweenDefine},
              {"EffectConfigData", bindEffectConfigData},
              {"C_GameReported", bindC_GameReported},
              {"ReportedTypeV2", bindReportedTypeV2}});
    addSteps(steps, boundClass, rootModule,
             {{"PictureWidget", engine::bindPictureWidget},
              {"SimpleComponent", bindSimpleComponent},
              {"UIComponent", bindUIComponent},
              {"DisplayObject", bindDisplayObject},
              {"OtherBase", bindOtherBase},
              {"ArriveActionVo", bindArriveActionVo}});
    addSteps(steps, callbackFactory, rootModule,
             {{"CheckBoxChange"},
              {"ProcessSliderDelegate"},
              {"TextFieldUrlClickFun"},
              {"UIEffectCallback"},
              {"VoidCallback"},
              {"LoadCallback"},
              {"ShaderCallback"},
              {"PhpPostCompleteCallBack"},
              {"PhpPostErrorCallBack"},
              {"LoadScene3DCompleteDelegate"},
              {"UnloadSceneAsyncCompleted"}});

    // Classes of the engine, and types of its callbacks.
    addSteps(steps, boundClass, engineModule,
             {{"Component", engine::bindComponent},
              {"Transform", engine::bindTransform},
              {"Material", engine::bindMaterial},
              {"Camera", engine::bindCamera},
              {"AudioSource", engine::bindAudioSource},
              {"Light", engine::bindLight},
              {"FontStyle", engine::bindFontStyle},
              {"Behaviour", engine::bindBehaviour},
              {"ScriptComponent", engine::bindScriptComponent},
              {"SceneObject", engine::bindSceneObject},
              {"Tracked", engine::bindTracked},
              {"Application", engine::bindApplication},
              {"Platform", engine::bindPlatform},
              {"Collider", engine::bindCollider},
              {"Clock", engine::bindClock},
              {"Texture", engine::bindTexture},
              {"PictureTexture", engine::bindPictureTexture},
              {"Shader", engine::bindShader},
              {"Screen", engine::bindScreen},
              {"Input", engine::bindInput},
              {"CameraClear", engine::bindCameraClear},
              {"AudioClip", engine::bindAudioClip},
              {"Bundle", engine::bindBundle},
              {"Progress", engine::bindProgress},
              {"Animator", engine::bindAnimator},
              {"AnimationBlend", engine::bindAnimationBlend},
              {"QueueMode", engine::bindQueueMode},
              {"PlayMode", engine::bindPlayMode},
              {"WrapMode", engine::bindWrapMode},
              {"Quality", engine::bindQuality},
              {"ShadowQuality", engine::bindShadowQuality},
              {"ShadowMaskMode", engine::bindShadowMaskMode},
              {"AnisotropicFiltering", engine::bindAnisotropicFiltering},
              {"ShadowResolution", engine::bindShadowResolution},
              {"Surroundings", engine::bindSurroundings},
              {"StoredSettings", engine::bindStoredSettings},
              {"AudioBehaviour", engine::bindAudioBehaviour},
              {"Renderer", engine::bindRenderer}});
    addSteps(steps, callbackFactory, {"engine", "events"}, {{"Action"}});
    addSteps(steps, callbackFactory, {"engine", "Camera"}, {{"Callback"}});
    addSteps(steps, callbackFactory, {"engine", "Application"}, {{"AdvertisingId"}, {"LowMemory"}, {"Log"}});
    addSteps(steps, callbackFactory, {"engine", "AudioClip"}, {{"Reader"}, {"Position"}});

    // Classes and callback types that are nested in classes of the engine's UI toolkit.
    addSteps(steps, boundClass, {"Widget"}, {{"Pivot", engine::bindPivot}});
    addSteps(steps, callbackFactory, {"Widget"}, {{"DimensionsChanged"}, {"AfterFill"}, {"HitCheck"}});
    addSteps(steps, boundClass, {"Label"},
             {{"Effect", engine::bindLabelEffect}, {"Overflow", engine::bindLabelOverflow}});
    addSteps(steps, callbackFactory, {"Label"}, {{"Modifier"}});
    addSteps(steps, boundClass, {"PictureWidget"},
             {{"DrawType", engine::bindDrawType},
              {"AdvancedType", engine::bindAdvancedType},
              {"FillDirection", engine::bindFillDirection}});
    addSteps(steps, boundClass, {"InputField"},
             {{"InputType", engine::bindInputType}, {"Check", engine::bindInputCheck}});
    addSteps(steps, callbackFactory, {"InputField"}, {{"Validator"}});
    addSteps(steps, boundClass, {"Panel"}, {{"QueueMode", engine::bindPanelQueueMode}});
    addSteps(steps, callbackFactory, {"Panel"}, {{"GeometryUpdated"}, {"ClippingMoved"}});
    addSteps(steps, boundClass, {"DrawCall"}, {{"Clipping", engine::bindClipping}});
    addSteps(steps, callbackFactory, {"DrawCall"}, {{"Rendering"}});
    addSteps(steps, boundClass, {"WidgetTween"}, {{"Style", engine::bindTweenStyle}});

    // Classes of lists, and types of callbacks whose arguments are elements of a list.
    addSteps(steps, callbackFactory, libraryModule,
             {{"Action"},
              {"Int32Predicate"},
              {"Int32Action"},
              {"Int32Comparison"},
              {"Int32Function"},
              {"BooleanAction"},
              {"BooleanFunction"},
              {"TextAction"},
              {"TextPredicate"},
              {"TextComparison"},
              {"ProgressAction"},
              {"TransformComparison"},
              {"PairPredicate"},
              {"PairAction"},
              {"PairComparison"},
              {"Int64Predicate"},
              {"Int64Action"},
              {"Int64Comparison"},
              {"FightBuffVoPredicate"},
              {"FightBuffVoAction"},
              {"FightBuffVoComparison"},
              {"AnimalPlayerPredicate"},
              {"AnimalPlayerAction"},
              {"AnimalPlayerComparison"},
              {"FightEnergyVoPredicate"},
              {"FightEnergyVoAction"},
              {"FightEnergyVoComparison"},
              {"Vector3Predicate"},
              {"Vector3Action"},
              {"Vector3Comparison"},
              {"FightHurtVoPredicate"},
              {"FightHurtVoAction"},
              {"FightHurtVoComparison"},
              {"PauseTimeRecordingPredicate"},
              {"PauseTimeRecordingAction"},
              {"PauseTimeRecordingComparison"},
              {"ThingPlayerPredicate"},
              {"ThingPlayerAction"},
              {"ThingPlayerComparison"}});
    addSteps(steps, boundClass, collectionsModule,
             {{"Pair", engine::bindPair},
              {"PairList", engine::bindPairList},
              {"Int64List", engine::bindInt64List},
              {"FightBuffVoList", bindFightBuffVoList},
              {"AnimalPlayerList", bindAnimalPlayerList},
              {"FightEnergyVoList", bindFightEnergyVoList},
              {"Vector3List", engine::bindVector3List},
              {"FightHurtVoList", bindFightHurtVoList},
              {"TextList", engine::bindTextList},
              {"Int32List", engine::bindInt32List},
              {"PauseTimeRecordingList", bindPauseTimeRecordingList},
              {"ThingPlayerList", bindThingPlayerList}});

    // Callback types of classes of the engine's UI toolkit.
    addSteps(steps, callbackFactory, {"EventCamera"},
             {{"KeyState"},
              {"Axis"},
              {"AnyKey"},
              {"ScreenResize"},
              {"CustomInput"},
              {"SchemeChange"},
              {"Void"},
              {"Boolean"},
              {"Float"},
              {"Vector"},
              {"Object"},
              {"KeyCode"},
              {"Move"},
              {"TouchCount"},
              {"Touch"}});
    addSteps(steps, callbackFactory, {"Localisation"}, {{"Load"}, {"Localise"}});
    addSteps(steps, callbackFactory, {"Toggle"}, {{"Check"}});
    addSteps(steps, callbackFactory, {"ProgressWidget"}, {{"DragFinished"}});
    addSteps(steps, callbackFactory, {"Grid"}, {{"Reposition"}});
    addSteps(steps, callbackFactory, {"ScrollView"}, {{"Drag"}});
    addSteps(steps, callbackFactory, {"GridTable"}, {{"Reposition"}});
    addSteps(steps, callbackFactory, {"EventDelegate"}, {{"Callback"}});
    addSteps(steps, callbackFactory, {"EventListener"}, {{"Callback"}});

    // Callback types of the client's classes.
    addSteps(steps, callbackFactory, {"MsgUtil"}, {{"funcDelegate"}});
    addSteps(steps, callbackFactory, {"Video"}, {{"VideoLoadedCallback"}});
    addSteps(steps, callbackFactory, {"ThingPlayer"}, {{"ActionEndCallback"}});
    addSteps(steps, callbackFactory, {"OtherBase"}, {{"InitCallback"}});

    addSteps(steps, boundClass, rootModule, {{"callByName", bindCallByName}});  // a function, not a class
    addSteps(steps, boundClass, rootModule, {{"BlockPlayerMove", bindBlockPlayerMove}});
    return steps;
}

}  // namespace

const std::vector<BindingStep>& bindingSteps() {
    static const Steps steps = makeBindingSteps();
    return steps;
}

const std::vector<BindingStep>& lazyBindingSteps() {
    static const Steps steps = [] {
        Steps lazySteps;
        addSteps(lazySteps, boundClass, engineModule,
                 {{"MeshRenderer", engine::bindMeshRenderer},
                  {"BoxCollider", engine::bindBoxCollider},
                  {"MeshCollider", engine::bindMeshCollider},
                  {"SphereCollider", engine::bindSphereCollider},
                  {"CharacterController", engine::bindCharacterController},
                  {"CapsuleCollider", engine::bindCapsuleCollider},
                  {"OldAnimation", engine::bindOldAnimation},
                  {"AnimationClip", engine::bindAnimationClip},
                  {"AnimationState", engine::bindAnimationState},
                  {"SkinWeights", engine::bindSkinWeights},
                  {"RenderTexture", engine::bindRenderTexture},
                  {"PhysicsBody", engine::bindPhysicsBody}});
        return lazySteps;
    }();
    return steps;
}

}  // namespace client
