#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

namespace engine {

/// The value at this part of the way between two others. Parts below 0 and above 1 count as 0 and 1, so a
/// long frame never shoots past the end.
float blend(float from, float to, float part);
Vector3 blend(const Vector3& from, const Vector3& to, float part);
Colour blend(const Colour& from, const Colour& to, float part);
/// Turns the shorter way round. Cheap, but a little faster in the middle of the turn than at its ends.
Rotation blend(const Rotation& from, const Rotation& to, float part);

/// At even speed along the shorter arc.
Rotation blendAlongArc(const Rotation& from, const Rotation& to, float part);
/// Turns the direction along the shorter arc while the length changes evenly. If one of the two has no
/// length, the way is a straight line.
Vector3 blendAlongArc(const Vector3& from, const Vector3& to, float part);

/// In degrees, the shorter way round, also across 360. The result may lie outside 0 to 360.
float blendAngle(float from, float to, float part);

/// The remainder after whole lengths: from 0 up to but not including the length, also for values below 0.
float repeat(float value, float length);

/// Rises from 0 to the length and falls back to 0, again and again.
float pingPong(float value, float length);

}  // namespace engine
