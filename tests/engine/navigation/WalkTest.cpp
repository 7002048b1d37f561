#include "engine/app/Clock.h"
#include "engine/navigation/WalkableMesh.h"
#include "engine/navigation/WalkingAgent.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <glm/geometric.hpp>
#include <gmock/gmock.h>

#include <cstdint>
#include <limits>
#include <string>
#include <vector>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// Each test passes makeGround() a map of its ground, seen from above: x grows towards the map's right edge,
/// and z towards its upper edge. Each # is a square of 1 x 1, and the lower left corner of the map lies at 0,
/// 0.
class Walk : public testing::Test {
protected:
    Walk() { Clock::getInstance().freeze(); }

    WalkableMesh& makeGround(const std::vector<std::string>& rows) {
        WalkableMesh::Shape shape;
        const auto width = static_cast<std::int32_t>(rows[0].size()) + 1;
        for (std::size_t z = 0; z <= rows.size(); ++z)
            for (std::int32_t x = 0; x < width; ++x)
                shape.points.emplace_back(static_cast<float>(x), 0, static_cast<float>(z));
        for (std::size_t row = 0; row < rows.size(); ++row)
            for (std::size_t column = 0; column < rows[row].size(); ++column) {
                if (rows[row][column] == ' ') continue;
                const auto z = static_cast<std::int32_t>(rows.size() - 1 - row);
                const std::int32_t corner = z * width + static_cast<std::int32_t>(column);
                // The two triangles of each square have opposite winding orders, as may happen in the
                // downloaded content.
                for (const std::int32_t pointOffset : {0, 1, width + 1, 0, width, width + 1})
                    shape.triangleIndices.push_back(corner + pointOffset);
            }
        WalkableMesh& mesh = SceneObject::make("ground").add<WalkableMesh>();
        mesh.shape(shape);
        return mesh;
    }
    /// The corners of the path, or an empty list if there is no path.
    static std::vector<Vector3> pathCorners(const Vector3& from, const Vector3& to) {
        const WalkablePath path = WalkableMesh::findPath(from, to);
        if (path.isComplete) return path.corners;
        EXPECT_THAT(path.corners, ElementsAre(from));
        return {};
    }
    static void runFrames(int frames) {
        for (int i = 0; i < frames; ++i) {
            Clock::getInstance().advance(0.1);
            Frame::getInstance().run();
        }
    }
};

TEST_F(Walk, aPathRunsStraightFromCornerToCorner) {
    makeGround({"###",  //
                "#  ",  //
                "#  ",  //
                "###"});
    const Vector3 from(2.5f, 0, 0.5f), to(2.5f, 0, 3.5f);
    EXPECT_THAT(pathCorners(from, to), ElementsAre(from, Vector3(1, 0, 1), Vector3(1, 0, 3), to));
    EXPECT_THAT(pathCorners(to, from), ElementsAre(to, Vector3(1, 0, 3), Vector3(1, 0, 1), from));
    EXPECT_THAT(pathCorners(from, {0.5f, 0, 0.2f}), ElementsAre(from, Vector3(0.5f, 0, 0.2f)));
    EXPECT_THAT(pathCorners({2.5f, 7, 0.5f}, {2.5f, -3, 3.5f}), testing::SizeIs(4))
        << "the heights of the start and the end must not matter";
}

TEST_F(Walk, aPathTakesTheShorterWayAroundAHole) {
    makeGround({"######",  //
                "#    #",  //
                "#    #",  //
                "######"});
    const Vector3 left(0.5f, 0, 1.6f), right(5.5f, 0, 1.6f);
    EXPECT_THAT(pathCorners(left, right), ElementsAre(left, Vector3(1, 0, 1), Vector3(5, 0, 1), right));
    const Vector3 offset(0, 0, 0.8f);
    EXPECT_THAT(pathCorners(left + offset, right + offset),
                ElementsAre(left + offset, Vector3(1, 0, 3), Vector3(5, 0, 3), right + offset));
}

TEST_F(Walk, pathsNeverLeaveTheGround) {
    WalkableMesh& islands = makeGround({"## ##"});
    EXPECT_THAT(pathCorners({0.5f, 0, 0.5f}, {4.5f, 0, 0.5f}), IsEmpty())
        << "there must be no path to another island";
    EXPECT_THAT(pathCorners({0.5f, 0, 0.5f}, {2.5f, 0, 0.5f}), IsEmpty())
        << "there must be no path to a place beside the ground";
    EXPECT_THAT(pathCorners({2.5f, 0, 0.5f}, {0.5f, 0, 0.5f}), IsEmpty());
    EXPECT_THAT(pathCorners({0.5f, 0, 0.5f}, {2.05f, 0, 0.5f}),
                ElementsAre(Vector3(0.5f, 0, 0.5f), Vector3(2, 0, 0.5f)));
    islands.object().transform().localPosition({10, 5, 0});
    EXPECT_THAT(pathCorners({10.5f, 0, 0.5f}, {11.5f, 0, 0.5f}),
                ElementsAre(Vector3(10.5f, 5, 0.5f), Vector3(11.5f, 5, 0.5f)));
    islands.object().shown(false);
    EXPECT_THAT(pathCorners({10.5f, 0, 0.5f}, {11.5f, 0, 0.5f}), IsEmpty())
        << "there must be no path on hidden ground";

    islands.object().shown(true);
    islands.shape({{{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, {0, 1, 2, 0, 1, 3, -1, 0, 1, 0, 1, 1, 2}});
    EXPECT_EQ(WalkableMesh::findGround({10.2f, 0, 0.2f}), Vector3(10.2f, 5, 0.2f))
        << "invalid triangles must be left out";
}

TEST_F(Walk, pathfindingSurvivesInvalidMeshesAndPositions) {
    WalkableMesh& mesh = makeGround({"#"});
    mesh.shape({{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {1, 0, -1}, {0, 0, -1}}, {0, 1, 2, 0, 1, 3, 0, 1, 4}});
    const Vector3 upperPoint(0.2f, 0, 0.2f), lowerPoint(0.9f, 0, -0.8f);
    EXPECT_THAT(pathCorners(upperPoint, lowerPoint), testing::SizeIs(2))
        << "an edge must connect only its first two triangles";
    EXPECT_THAT(pathCorners(lowerPoint, upperPoint), testing::SizeIs(2));
    EXPECT_THAT(pathCorners({0.1f, 0, -0.8f}, upperPoint), IsEmpty());
    EXPECT_THAT(pathCorners(upperPoint, {0.1f, 0, -0.8f}), IsEmpty());
    const float notANumber = std::numeric_limits<float>::quiet_NaN();
    EXPECT_FALSE(WalkableMesh::findPath({notANumber, 0, notANumber}, upperPoint).isComplete);
    EXPECT_FALSE(WalkableMesh::findPath(upperPoint, {0, 0, notANumber}).isComplete);
}

TEST_F(Walk, anAgentWalksAroundACornerAndOverAHill) {
    WalkableMesh& ground = makeGround({"##",  //
                                       "# "});
    WalkableMesh::Shape hill = ground.shape();
    hill.points[4].y = 1;  // the corner at which the path bends
    ground.shape(hill);
    SceneObject& walker = SceneObject::make("walker");
    Transform& transform = walker.transform();
    transform.localPosition({0.5f, 0.5f, 0.5f});
    WalkingAgent& agent = walker.add<WalkingAgent>();
    const Vector3 goal(1.9f, 0, 1.9f);
    agent.destination(goal);
    ASSERT_EQ(agent.corners().size(), 3);
    agent.isStopped = true;
    runFrames(3);
    EXPECT_EQ(transform.position().x, 0.5f);

    agent.isStopped = false;
    runFrames(3);
    EXPECT_EQ(agent.corners().front(), transform.position());
    EXPECT_NEAR(glm::distance(transform.position(), Vector3(0.5f, 0.5f, 0.5f)), 0.45f, 0.01f);
    EXPECT_GT(transform.position().y, 0.6f);
    EXPECT_GT(transform.forward().x, 0.7f);
    agent.facesWalkingDirection = false;
    transform.localEuler({});
    runFrames(30);
    EXPECT_NEAR(glm::distance(transform.position(), agent.destination()), 0, 1e-5f);
    EXPECT_EQ(transform.forward(), axis::forward);

    agent.destination({1.5f, 0, 0.5f});
    EXPECT_EQ(agent.destination(), transform.position())
        << "without a path, the agent's destination must be its own position";
    ground.object().destroy();
    agent.destination({0.5f, 0, 0.5f});
    runFrames(3);
    EXPECT_NEAR(transform.position().x, 1.9f, 1e-5f);
}

}  // namespace
}  // namespace engine
