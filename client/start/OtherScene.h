#pragma once

#include "engine/scene/Routine.h"

#include <string>

namespace client {

/// Opens the bundle of a scene that is to be shown in place of the game, "/maps/NAME/NAME.ab" among the
/// resources like that of any scene: from the package, or else from the content server. Throws an
/// engine::Error when there is none.
///
/// This comes before the content update, so nobody has compared anything yet. Where the publisher signs his
/// list of files, it must name the scene.
engine::Routine openOtherScene(std::string name);

}  // namespace client
