#include "engine/app/Application.h"
#include "engine/app/Platform.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/device/Window.h"
#include "engine/input/Input.h"
#include "engine/java/JavaStandIn.h"

#include <SDL.h>
#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Device, theBatteryLevelIsReadFromThePhone) {
    platform(Platform::android);
    JavaStandIn& phone = JavaStandIn::getInstance();
    phone.batteryLevel = 0.25f;
    phone.batteryStatus = 3;
    EXPECT_FLOAT_EQ(battery().level, 0.25f);
    EXPECT_EQ(battery().state, BatteryState::discharging);
}

TEST(Screen, aResizeToZeroKeepsTheScreenSize) {
    Screen& screen = Screen::getInstance();
    screen.resize(2400, 1080);
    screen.resize(0, 0);
    EXPECT_EQ(screen.width(), 2400);
    screen.notch.left = 90;
    EXPECT_EQ(screen.safeArea(), (Rect{90, 0, 2310, 1080}));
    EXPECT_EQ(screen.orientation(), ScreenOrientation::landscapeLeft);
    screen.resize(1080, 2400);
    EXPECT_EQ(screen.orientation(), ScreenOrientation::portrait);
}

class WindowTest : public testing::Test {
protected:
    void sendEvent(SDL_Event event) {
        SDL_PushEvent(&event);
        window.readEvents();
        Input::getInstance().beginFrame();
    }

    Window window{{.title = "test", .width = 800, .height = 600, .isHeadless = true}};
};

TEST_F(WindowTest, aHeadlessWindowHasASizeAndAClipboard) {
    EXPECT_EQ(Screen::getInstance().width(), 800);
    EXPECT_EQ(Screen::getInstance().height(), 600);
    clipboardText("复制");
    EXPECT_EQ(clipboardText(), "复制");
    clipboardText("");
    EXPECT_EQ(clipboardText(), "");
}

TEST_F(WindowTest, pointerPositionsAreMeasuredFromTheLowerLeftCorner) {
    SDL_Event event{};
    event.type = SDL_MOUSEBUTTONDOWN;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.x = 10;
    event.button.y = 20;
    sendEvent(event);
    EXPECT_EQ(Input::getInstance().pointer(), Vector2(10, 579));
    EXPECT_TRUE(Input::getInstance().isPointerDown());
}

TEST_F(WindowTest, pressedKeysAndClosingTheWindowAreReported) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = SDLK_F11;
    sendEvent(event);
    EXPECT_TRUE(Input::getInstance().wentDown(Key::f11));
    event.key.repeat = 1;
    sendEvent(event);
    EXPECT_FALSE(Input::getInstance().wentDown(Key::f11))
        << "a key that is held down must count as pressed only once";
    event = {};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = SDLK_AC_BACK;
    sendEvent(event);
    EXPECT_TRUE(Input::getInstance().wentDown(Key::escape)) << "Android's back key must work like escape";

    event = {};
    event.type = SDL_QUIT;
    sendEvent(event);
    EXPECT_TRUE(Application::getInstance().isQuitting());
}

}  // namespace
}  // namespace engine
