#pragma once

#include "client/ui/windows/FullSizeWindow.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

class LoadingScreenData;
class ProgressBar;
class TextField;

/// Covers the screen while something takes long: a picture, how far it is, and a tip. LoadingScreenData opens
/// it and tells it what to show.
class LoadingScreenWindow final : public FullSizeWindow {
public:
    LoadingScreenWindow();

    /// It is open, but its picture isn't there yet: the player still sees what was there before.
    static bool isComing();

protected:
    void buildShowItem() override;
    void doShowData(const engine::Value& data) override;
    void onScreenResize(const engine::Value& argument) override;

private:
    /// What stands beside or above the bar.
    enum class Progress { word, running, real };

    std::shared_ptr<TextField> addLine(const char* name, std::int32_t w, std::int32_t h, std::int32_t size);
    void onFielVersionLoaded(const engine::Value& argument);
    void OnLoadingTxtChange(float elapsed);
    void OnCheckUpdate(float elapsed);

    void showWithPicture();
    void showProgress(const LoadingScreenData& data);
    void show(Progress progress);
    void chooseBackground(std::int32_t type);
    std::string sceneBackground();
    void SetTipsInfo();

    std::shared_ptr<AtlasImage> clickMaskSp;
    std::shared_ptr<ProgressBar> pb;
    std::shared_ptr<TextField> proTxt;   ///< the real percentage
    std::shared_ptr<TextField> proTxt2;  ///< one that runs by itself
    std::shared_ptr<TextField> loopTxt;  ///< beside that
    std::shared_ptr<TextField> loadingTxt;
    std::shared_ptr<TextField> tipsTxt;
    std::shared_ptr<TextField> tipsInfoTxt;  ///< what the picture shows

    std::string _lastBg;    ///< chosen once
    double latestShow = 0;  ///< real time
    std::int32_t imgBgIndex = 1;
    float lastSetTime = -800;  ///< real time of the latest tip
    std::int32_t loadingTxtIdx = 0;
    std::int32_t porValue = 0;
};

}  // namespace client
