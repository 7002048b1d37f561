#include "client/GameClasses.h"

namespace client {

// Each folder has a function that registers its own classes.
void registerActorClasses();
void registerCameraClasses();
void registerEffectClasses();
void registerSceneClasses();
void registerStoryClasses();
void registerWorldClasses();

void registerGameClasses() {
    registerActorClasses();
    registerCameraClasses();
    registerEffectClasses();
    registerSceneClasses();
    registerStoryClasses();
    registerWorldClasses();
}

}  // namespace client
