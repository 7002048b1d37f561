#pragma once

namespace client {

/// Registers the client's component classes, which the content bundles use. Called once, at the start.
void registerGameClasses();

}  // namespace client
