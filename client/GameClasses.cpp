#include "client/GameClasses.h"

namespace client {

// Each of these functions registers the classes of one folder.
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
