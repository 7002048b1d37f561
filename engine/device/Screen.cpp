#include "engine/device/Screen.h"

namespace engine {

Screen& Screen::getInstance() {
    static Screen& instance = *new Screen;
    return instance;
}

Rect Screen::safeArea() const {
    return {static_cast<float>(notch.left), static_cast<float>(notch.bottom),
            static_cast<float>(pixelWidth - notch.left - notch.right),
            static_cast<float>(pixelHeight - notch.bottom - notch.top)};
}

ScreenOrientation Screen::orientation() const {
    return pixelWidth < pixelHeight ? ScreenOrientation::portrait : ScreenOrientation::landscapeLeft;
}

void Screen::resize(int width, int height) {
    if (width <= 0 || height <= 0) return;
    pixelWidth = width;
    pixelHeight = height;
}

}  // namespace engine
