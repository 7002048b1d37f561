#pragma once

#include "client/resource/holders/TextureLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/core/Handle.h"
#include "engine/timeline/ClipBehaviour.h"
#include "engine/ui/Picture.h"

#include <cstdint>
#include <string>

namespace client {

/// Puts a picture behind all else in the plot window, where it covers the screen. It stays until the
/// cut-scene is over. When the picture is loaded, "PLOTWINDOW_BG_LOADED" comes with its path.
class ChangeBgBehaviour final : public engine::ClipBehaviour {
public:
    std::string bgID;

    void onProcess(const engine::ClipTime& clip) override;
    void onDestroyed() override;

private:
    void onImageLoaded(LoadRequest& lr, const engine::Value& param);
    void show();
    void cover() const;
    void onScreenResize(const engine::Value& argument);
    bool isShown() const;
    void clearRes(bool removeNow);

    engine::Handle<engine::Picture> trackBinding;
    std::string imageUrl;  ///< of the picture that is loading or shown
    Held<TextureLoadParam> res;
    bool m_FirstFrameHappened = false;

    // Pictures are numbered in the order of their requests, so that a slow one never replaces a later one.
    static inline std::uint64_t lastPlace = 0;
    static inline std::uint64_t shownPlace = 0;
    std::uint64_t place = 0;
};

}  // namespace client
