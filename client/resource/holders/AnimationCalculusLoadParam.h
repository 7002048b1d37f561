#pragma once

#include "client/resource/holders/LazyBundleLoadParam.h"

namespace client {

/// A loaded template of an object, with animations that windows play.
class AnimationCalculusLoadParam : public LazyBundleLoadParam {
public:
    engine::Handle<engine::Template> prefab() { return first<engine::Template>(); }
};

}  // namespace client
