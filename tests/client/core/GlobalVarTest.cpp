#include "client/core/GlobalVar.h"
#include "engine/app/Clock.h"
#include "engine/core/Date.h"
#include "engine/core/Error.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

namespace client {
namespace {

using engine::Clock;

TEST(GlobalVar, theServersResponseTimeIsMeasured) {
    Clock::getInstance().freeze();
    EXPECT_EQ(GlobalVar::getSocketTime(), 0.5f);
    GlobalVar::setReciveTime();
    EXPECT_EQ(GlobalVar::getSocketTime(), 0.5f)
        << "a reply without a request must not change the response time";
    GlobalVar::setSendTime();
    Clock::getInstance().advance(0.25);
    GlobalVar::setReciveTime();
    Clock::getInstance().advance(5);
    GlobalVar::setReciveTime();
    EXPECT_NEAR(GlobalVar::getSocketTime(), 0.25, 1e-6);
}

TEST(GlobalVar, theServersTimeIsShownInTheDevicesTimeZone) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    Clock::getInstance().freeze();
    GlobalVar::cur_tick(1'735'732'800);  // 2025-01-01 12:00 UTC
    Clock::getInstance().advance(2.9);
    EXPECT_EQ(GlobalVar::cur_tick(), 1'735'732'802);
    EXPECT_EQ(GlobalVar::serverTimeStr(), "13:00:02");
    GlobalVar::cur_tick(1'751'371'200);  // in July, when summer time applies
    EXPECT_EQ(GlobalVar::serverTime().text(), "2025-07-01 14:00:00");
    GlobalVar::cur_tick(1'751'371'200'000'000);  // a script has passed microseconds, not seconds
    EXPECT_THROW(GlobalVar::serverTime(), engine::ArgumentError);
}

}  // namespace
}  // namespace client
