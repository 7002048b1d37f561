#pragma once

#include "client/resource/holders/LazyBundleLoadParam.h"

namespace client {

/// A loaded template of an object, for one section of an animation sequence. See
/// AnimationCalculusSectionData.
class AnimationCalculusLoadParam : public LazyBundleLoadParam {
public:
    engine::Handle<engine::Template> prefab() { return firstAsset<engine::Template>(); }
};

}  // namespace client
