#include "engine/EngineClasses.h"

#include "engine/animation/AnimationClasses.h"
#include "engine/assets/Bundle.h"
#include "engine/audio/AudioClasses.h"
#include "engine/navigation/WalkableMesh.h"
#include "engine/physics/Physics.h"
#include "engine/render/Graphics.h"
#include "engine/timeline/TimelineClasses.h"
#include "engine/ui/UiClasses.h"
#include "engine/video/VideoClasses.h"

namespace engine {

void registerEngineClasses() {
    addBasicAssetKinds();
    registerPhysicsClasses();
    registerRenderClasses();
    registerAudioClasses();
    registerVideoClasses();
    registerAnimationClasses();
    registerNavigationClasses();
    registerTimelineClasses();
    registerUiClasses();
}

}  // namespace engine
