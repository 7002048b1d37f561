#pragma once

namespace client {

/// Fills the scene that is there from the start: the boot object and what everything else expects to find by
/// name.
///
/// Don't add a "Camera3D" here: the start-up takes it for a 3D user interface and hides the flat one.
void fillFirstScene();

}  // namespace client
