#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

namespace engine {

/// Between two values, by a part that is held between 0 and 1: a long frame never shoots past the end.
float blend(float from, float to, float part);
Vector3 blend(const Vector3& from, const Vector3& to, float part);
Colour blend(const Colour& from, const Colour& to, float part);
/// Cheap, the shorter way round; a little faster in the middle of the turn.
Rotation blend(const Rotation& from, const Rotation& to, float part);

/// At even speed along the shorter arc.
Rotation blendAlongArc(const Rotation& from, const Rotation& to, float part);
/// The direction along the shorter arc and the length evenly; in a straight line when one has no length.
Vector3 blendAlongArc(const Vector3& from, const Vector3& to, float part);

/// Degrees, the shorter way across 360. The result may lie outside 0 to 360.
float blendAngle(float from, float to, float part);

/// 0 up to but not including the length, also for values below 0.
float repeat(float value, float length);

/// Runs to the length and back again.
float pingPong(float value, float length);

}  // namespace engine
