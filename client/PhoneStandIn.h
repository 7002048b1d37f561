#pragma once

namespace client {

/// Teaches the stand-in for the phone's Java side to answer this client like the platform's SDK: it tells the
/// facts of the device and logs everybody in.
void answerLikeAPhone();

}  // namespace client
