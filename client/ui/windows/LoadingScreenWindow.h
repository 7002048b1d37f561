#pragma once

#include "client/ui/windows/FullSizeWindow.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

class LoadingScreenData;
class ProgressBar;
class TextField;

/// Covers the screen while something takes long. It shows a picture, the progress and a tip.
/// LoadingScreenData opens it, and holds what it shows.
class LoadingScreenWindow final : public FullSizeWindow {
public:
    LoadingScreenWindow();

    /// Whether the loading screen is open, but still invisible because its picture isn't loaded.
    static bool isWaitingForPicture();

protected:
    void buildShowItem() override;
    void doShowData(const engine::Value& data) override;
    void onScreenResize(const engine::Value& argument) override;

private:
    /// How the progress is shown: the word "loading", a bar that fills again and again, or a bar with the
    /// real progress.
    enum class ProgressStyle { loadingText, repeatingBar, realProgress };

    std::shared_ptr<TextField> addLabel(const char* name, std::int32_t w, std::int32_t h,
                                        std::int32_t fontSize);
    void onFielVersionLoaded(const engine::Value& argument);
    void OnLoadingTxtChange(float elapsed);
    void OnCheckUpdate(float elapsed);

    void showIfPictureLoaded();
    void showProgress(const LoadingScreenData& data);
    void setProgressStyle(ProgressStyle style);
    void chooseBackground(std::int32_t type);
    std::string randomLoadingPicture();
    void SetTipsInfo();

    std::shared_ptr<AtlasImage> clickMaskSp;
    std::shared_ptr<ProgressBar> pb;
    std::shared_ptr<TextField> proTxt;   ///< text with the real percentage
    std::shared_ptr<TextField> proTxt2;  ///< percentage of the bar that fills again and again
    std::shared_ptr<TextField> loopTxt;  ///< text beside `proTxt2`
    std::shared_ptr<TextField> loadingTxt;
    std::shared_ptr<TextField> tipsTxt;
    std::shared_ptr<TextField> tipsInfoTxt;  ///< a caption for the picture

    std::string _lastBg;      ///< path of the background; empty until one is chosen
    double showDeadline = 0;  ///< real time at which the window appears even without its picture
    std::int32_t imgBgIndex = 1;
    float lastSetTime = -800;  ///< real time of the latest tip
    std::int32_t loadingTxtIdx = 0;
    std::int32_t porValue = 0;
};

}  // namespace client
