#include "client/DescribeGame.h"

namespace client {

// Each folder has a function that registers its own classes.
void describeActorClasses();
void describeCameraClasses();
void describeEffectClasses();
void describeSceneClasses();
void describeStoryClasses();
void describeWorldClasses();

void describeGame() {
    describeActorClasses();
    describeCameraClasses();
    describeEffectClasses();
    describeSceneClasses();
    describeStoryClasses();
    describeWorldClasses();
}

}  // namespace client
