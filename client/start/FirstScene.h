#pragma once

namespace client {

/// Fills the first scene with the component that starts the client, and objects that are found by name.
///
/// Don't add a "Camera3D" here: the start would take it for a 3D user interface, and hide the 2D one.
void fillFirstScene();

}  // namespace client
