#pragma once

#include "engine/scene/Component.h"

namespace engine {

/// Marks the panel beside it as one whose content moves. It moves nothing by itself: whoever hears the drag
/// does.
class ScrollView final : public Component {};

}  // namespace engine
