#include "client/core/DataUtils.h"
#include "client/core/MathUtil.h"

#include <gtest/gtest.h>

#include <limits>

namespace client {
namespace {

TEST(MathUtil, distancesAndAnglesIgnoreTheHeight) {
    EXPECT_EQ(MathUtil::getDistanceByTwoPoint(engine::Vector3(0, 5, 0), engine::Vector3(3, 9, 4)), 5);
    EXPECT_EQ(MathUtil::getDirectionByPoint({0, 7, 0}, {0, 1, 2}), 90);
    const engine::Vector3 normal = MathUtil::getLineNormal({1, 0, 1}, {1, 3, 5});
    EXPECT_TRUE(MathUtil::equalsVector3(normal, {-1, 0, 0}, 1e-6f));
    EXPECT_EQ(MathUtil::getLineNormal({1, 1, 1}, {1, 1, 1}), engine::Vector3(0, 0, 1));
}

TEST(MathUtil, anAngleApproachesItsTargetTheShorterWay) {
    EXPECT_EQ(MathUtil::getAngleApproach(350, 10, 5), -5);
    EXPECT_EQ(MathUtil::getAngleApproach(350, 10, 30), 10);
    EXPECT_EQ(MathUtil::getAngleApproach(10, 350, 5), 365);
    EXPECT_EQ(MathUtil::getAngleApproach(0, 180, 200), 180);
    EXPECT_EQ(MathUtil::getAngleApproach(std::numeric_limits<int>::max(), 0, 500), 0);
}

TEST(MathUtil, theIntersectionOfALineAndAPlaneIsFound) {
    engine::Vector3 point(9, 9, 9);
    EXPECT_TRUE(MathUtil::getLineCrossPlane({1, 4, 1}, {0, -2, 0}, {0, 1, 0}, {0, 0, 0}, point, false));
    EXPECT_EQ(point, engine::Vector3(1, 0, 1));
    // A point behind the start of the line is only found if the last argument, isBehindStartAllowed, is true.
    EXPECT_FALSE(MathUtil::getLineCrossPlane({1, 4, 1}, {0, 2, 0}, {0, 1, 0}, {0, 2, 0}, point, false));
    EXPECT_EQ(point, engine::Vector3(1, 0, 1));
    EXPECT_TRUE(MathUtil::getLineCrossPlane({1, 4, 1}, {0, 2, 0}, {0, 1, 0}, {0, 2, 0}, point, true));
    EXPECT_EQ(point, engine::Vector3(1, 2, 1));
    // The line is parallel to the plane: above it, below it, in it.
    EXPECT_FALSE(MathUtil::getLineCrossPlane({0, 1, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 0}, point, false));
    EXPECT_TRUE(MathUtil::getLineCrossPlane({0, -1, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 0}, point, false));
    EXPECT_FALSE(MathUtil::getLineCrossPlane({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 0}, point, false));
}

TEST(DataUtils, moneyAndUrlTextsHaveAnUnusualFormat) {
    EXPECT_EQ(DataUtils::ToMoneyForm(1234567), "1,234,567");
    EXPECT_EQ(DataUtils::ToMoneyForm(0), "00");
    EXPECT_EQ(DataUtils::ToMoneyForm(-5), "-05");
    EXPECT_EQ(DataUtils::UrlEncode("a\n\u00e9"), "%61%a%c3%a9");
    EXPECT_EQ(DataUtils::absInt(std::numeric_limits<int>::min()), std::numeric_limits<int>::min());
}

}  // namespace
}  // namespace client
