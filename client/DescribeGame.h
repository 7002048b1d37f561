#pragma once

namespace client {

/// Registers the client's classes that templates and scenes of the content use. Called once, at the start.
void describeGame();

}  // namespace client
