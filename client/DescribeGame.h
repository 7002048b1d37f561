#pragma once

namespace client {

/// Makes known what templates and scenes of the content may name of the client. Once, at the start.
void describeGame();

}  // namespace client
