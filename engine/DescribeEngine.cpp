#include "engine/DescribeEngine.h"

#include "engine/animation/DescribeAnimation.h"
#include "engine/assets/Bundle.h"
#include "engine/physics/Physics.h"
#include "engine/render/Graphics.h"
#include "engine/ui/UiClasses.h"

namespace engine {

void describeEngine() {
    addBasicAssetKinds();
    describePhysicsClasses();
    describeRenderClasses();
    describeAnimationClasses();
    describeUiClasses();
}

}  // namespace engine
