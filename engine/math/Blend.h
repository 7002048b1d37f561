#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

namespace engine {

/// Interpolates between two values: if `fraction` is 0, the result is the first one, and if it is 1, the
/// second. `fraction` is limited to this range, so that a long frame doesn't move something past its
/// destination.
float blend(float from, float to, float fraction);
Vector3 blend(const Vector3& from, const Vector3& to, float fraction);
Colour blend(const Colour& from, const Colour& to, float fraction);
/// Turns the shorter way round. This is fast to compute, but the turn is a little faster in the middle than
/// at its ends.
Rotation blend(const Rotation& from, const Rotation& to, float fraction);

/// Like blend(), but turns at constant speed.
Rotation slerp(const Rotation& from, const Rotation& to, float fraction);
/// The direction turns along the shorter arc, while the length changes evenly. If one of the two vectors has
/// length 0, the result lies on a straight line between them.
Vector3 slerp(const Vector3& from, const Vector3& to, float fraction);

/// Blends two angles in degrees, the shorter way round: from 350 to 10 it turns by 20. The result may lie
/// outside 0 to 360.
float blendAngle(float from, float to, float fraction);

/// The remainder of value / length, from 0 up to but not including the length, also for negative values.
float repeat(float value, float length);

/// While the value grows, the result rises from 0 to the length and falls back to 0, again and again.
float pingPong(float value, float length);

}  // namespace engine
