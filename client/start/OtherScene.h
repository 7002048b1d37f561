#pragma once

#include "engine/scene/Routine.h"

#include <string>

namespace client {

/// Opens the bundle "/maps/NAME/NAME.ab" of the scene that the client shows in place of the game. The bundle
/// comes from the application package, or else from the content server. Throws an engine::Error if there is
/// none.
///
/// The content update, which checks downloaded files, runs only later. So this function checks the bundle
/// itself: if the publisher signs his list of files, a downloaded bundle must be in it.
engine::Routine openSceneBundle(std::string name);

}  // namespace client
