#pragma once

namespace client {

/// Fills the first scene with the component that starts the client, and objects that are found by name.
///
/// Don't add a camera "Camera3D" for a 3D user interface here: GameEnter would show that interface and hide
/// the 2D one.
void fillFirstScene();

}  // namespace client
