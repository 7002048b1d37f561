#pragma once

#include "client/ui/windows/FullSizeWindow.h"

#include <cstdint>
#include <memory>

namespace client {

class TextField;

/// Base of the windows in which the player chooses or creates a role. The choices are at the left edge. At
/// the right edge are the description of the chosen career and the start button.
class CareerWindow : public FullSizeWindow {
public:
    CareerWindow();

protected:
    void buildShowItem() override;
    void onScreenResize(const engine::Value& argument) override;
    /// Positions all controls for the current size of the screen.
    virtual void placeControls();

    void showCareer(std::int32_t career);

    virtual void onStart(const SceneObject& button) = 0;
    /// True if a press of the start button counts. Within 3 seconds, only one press may send a request.
    bool acceptsStartPress();

    virtual void onBack(const SceneObject& button) = 0;
    /// Logs the player out of his account. That closes this window.
    void logOut();

private:
    void onHide(const engine::Value& argument);

    std::shared_ptr<AtlasImage> leftBackground;
    std::shared_ptr<AtlasImage> btnStart;
    std::shared_ptr<AtlasImage> btnBack;
    std::shared_ptr<AtlasImage> careerNameImg;
    std::shared_ptr<AtlasImage> careerDescImg;
    std::shared_ptr<AtlasImage> careerDescBg;
    std::shared_ptr<TextField> careerDescTxt;
    double lastTime = -3;  // real time of the latest accepted press
};

/// These functions draw a button at the left edge: its frame, and the icon of a career inside the frame.
void showFrame(AtlasImage& frame, bool isSelected);
void showCareerIcon(AtlasImage& icon, std::int32_t career, bool isSelected);

}  // namespace client
