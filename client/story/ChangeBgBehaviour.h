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
/// cut-scene is over. "PLOTWINDOW_BG_LOADED" tells that it has come, with its path.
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
    std::string imageUrl;  ///< that it waits for or shows
    Held<TextureLoadParam> res;
    bool m_FirstFrameHappened = false;

    // In the order in which they were asked for, so that a slow picture never covers the one after it.
    static inline std::uint64_t lastPlace = 0;
    static inline std::uint64_t shownPlace = 0;
    std::uint64_t place = 0;
};

}  // namespace client
