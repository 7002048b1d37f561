#include "engine/DescribeEngine.h"

#include "engine/animation/DescribeAnimation.h"
#include "engine/assets/Bundle.h"
#include "engine/audio/DescribeAudio.h"
#include "engine/navigation/WalkableMesh.h"
#include "engine/physics/Physics.h"
#include "engine/render/Graphics.h"
#include "engine/timeline/DescribeTimeline.h"
#include "engine/ui/UiClasses.h"
#include "engine/video/DescribeVideo.h"

namespace engine {

void describeEngine() {
    addBasicAssetKinds();
    describePhysicsClasses();
    describeRenderClasses();
    describeAudioClasses();
    describeVideoClasses();
    describeAnimationClasses();
    describeNavigationClasses();
    describeTimelineClasses();
    describeUiClasses();
}

}  // namespace engine
