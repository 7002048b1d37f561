#pragma once

#include "client/resource/holders/TextureLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/core/Handle.h"
#include "engine/timeline/ClipBehaviour.h"
#include "engine/ui/Picture.h"

#include <cstdint>
#include <string>

namespace client {

/// Shows a picture as the background of the story window, until another one replaces it or the cut-scene
/// ends. When it is loaded, the event "PLOTWINDOW_BG_LOADED" is raised with its path.
class ChangeBgBehaviour final : public engine::ClipBehaviour {
public:
    std::string bgID;

    void onFrame(const engine::ClipTime& clip) override;
    void onDestroyed() override;

private:
    void onImageLoaded(LoadRequest& lr, const engine::Value& param);
    void showBackground();
    void coverScreen() const;
    void onScreenResize(const engine::Value& argument);
    bool isShown() const;
    void clearRes(bool removeNow);

    engine::Handle<engine::Picture> trackBinding;
    std::string imageUrl;  ///< path of the picture that is loading or shown
    HeldFile<TextureLoadParam> res;
    bool m_FirstFrameHappened = false;

    // Pictures are numbered in the order in which they were requested, so that a picture that loads slowly
    // never replaces a later one. `requestNumber` is the number of this clip's picture.
    static inline std::uint64_t lastRequestNumber = 0;
    static inline std::uint64_t lastShownRequestNumber = 0;
    std::uint64_t requestNumber = 0;
};

}  // namespace client
