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

/// Each test passes draw() a map of its ground, seen from above: x grows towards the map's right edge, and z
/// towards its upper edge. Each # is a square of 1 x 1, and the lower left corner of the map lies at 0, 0.
class Walk : public testing::Test {
protected:
    Walk() { Clock::getInstance().hold(); }

    WalkableMesh& draw(const std::vector<std::string>& rows) {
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
                for (const std::int32_t point : {0, 1, width + 1, 0, width, width + 1})
                    shape.triangles.push_back(corner + point);
            }
        WalkableMesh& mesh = SceneObject::make("ground").add<WalkableMesh>();
        mesh.shape(shape);
        return mesh;
    }
    /// The corners of the path, or an empty list if there is no path.
    static std::vector<Vector3> path(const Vector3& from, const Vector3& to) {
        const WalkablePath path = WalkableMesh::findPath(from, to);
        if (path.isComplete) return path.corners;
        EXPECT_THAT(path.corners, ElementsAre(from));
        return {};
    }
    static void run(int frames) {
        for (int i = 0; i < frames; ++i) {
            Clock::getInstance().advance(0.1);
            Frame::getInstance().run();
        }
    }
};

TEST_F(Walk, aPathRunsStraightFromCornerToCorner) {
    draw({"###",  //
          "#  ",  //
          "#  ",  //
          "###"});
    const Vector3 from(2.5f, 0, 0.5f), to(2.5f, 0, 3.5f);
    EXPECT_THAT(path(from, to), ElementsAre(from, Vector3(1, 0, 1), Vector3(1, 0, 3), to));
    EXPECT_THAT(path(to, from), ElementsAre(to, Vector3(1, 0, 3), Vector3(1, 0, 1), from));
    EXPECT_THAT(path(from, {0.5f, 0, 0.2f}), ElementsAre(from, Vector3(0.5f, 0, 0.2f)));
    EXPECT_THAT(path({2.5f, 7, 0.5f}, {2.5f, -3, 3.5f}), testing::SizeIs(4)) << "heights don't matter";
}

TEST_F(Walk, aPathTakesTheShorterWayAroundAHole) {
    draw({"######",  //
          "#    #",  //
          "#    #",  //
          "######"});
    const Vector3 left(0.5f, 0, 1.6f), right(5.5f, 0, 1.6f);
    EXPECT_THAT(path(left, right), ElementsAre(left, Vector3(1, 0, 1), Vector3(5, 0, 1), right));
    const Vector3 up(0, 0, 0.8f);
    EXPECT_THAT(path(left + up, right + up),
                ElementsAre(left + up, Vector3(1, 0, 3), Vector3(5, 0, 3), right + up));
}

TEST_F(Walk, pathsNeverLeaveTheGround) {
    WalkableMesh& islands = draw({"## ##"});
    EXPECT_THAT(path({0.5f, 0, 0.5f}, {4.5f, 0, 0.5f}), IsEmpty()) << "another island";
    EXPECT_THAT(path({0.5f, 0, 0.5f}, {2.5f, 0, 0.5f}), IsEmpty()) << "beside the ground";
    EXPECT_THAT(path({2.5f, 0, 0.5f}, {0.5f, 0, 0.5f}), IsEmpty());
    EXPECT_THAT(path({0.5f, 0, 0.5f}, {2.05f, 0, 0.5f}),
                ElementsAre(Vector3(0.5f, 0, 0.5f), Vector3(2, 0, 0.5f)));
    islands.object().transform().localPosition({10, 5, 0});
    EXPECT_THAT(path({10.5f, 0, 0.5f}, {11.5f, 0, 0.5f}),
                ElementsAre(Vector3(10.5f, 5, 0.5f), Vector3(11.5f, 5, 0.5f)));
    islands.object().shown(false);
    EXPECT_THAT(path({10.5f, 0, 0.5f}, {11.5f, 0, 0.5f}), IsEmpty()) << "the ground of another scene";

    islands.object().shown(true);
    islands.shape({{{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, {0, 1, 2, 0, 1, 3, -1, 0, 1, 0, 1, 1, 2}});
    EXPECT_EQ(WalkableMesh::find({10.2f, 0, 0.2f}), Vector3(10.2f, 5, 0.2f))
        << "what makes no sense is left out";
}

TEST_F(Walk, pathfindingSurvivesInvalidMeshesAndPositions) {
    WalkableMesh& mesh = draw({"#"});
    mesh.shape({{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {1, 0, -1}, {0, 0, -1}}, {0, 1, 2, 0, 1, 3, 0, 1, 4}});
    const Vector3 up(0.2f, 0, 0.2f), down(0.9f, 0, -0.8f);
    EXPECT_THAT(path(up, down), testing::SizeIs(2)) << "an edge has two sides, the third triangle is alone";
    EXPECT_THAT(path(down, up), testing::SizeIs(2));
    EXPECT_THAT(path({0.1f, 0, -0.8f}, up), IsEmpty());
    EXPECT_THAT(path(up, {0.1f, 0, -0.8f}), IsEmpty());
    const float never = std::numeric_limits<float>::quiet_NaN();
    EXPECT_FALSE(WalkableMesh::findPath({never, 0, never}, up).isComplete);
    EXPECT_FALSE(WalkableMesh::findPath(up, {0, 0, never}).isComplete);
}

TEST_F(Walk, anAgentWalksAroundACornerAndOverAHill) {
    WalkableMesh& ground = draw({"##",  //
                                 "# "});
    WalkableMesh::Shape hill = ground.shape();
    hill.points[4].y = 1;  // the corner at which the path bends
    ground.shape(hill);
    SceneObject& walker = SceneObject::make("walker");
    Transform& place = walker.transform();
    place.localPosition({0.5f, 0.5f, 0.5f});
    WalkingAgent& agent = walker.add<WalkingAgent>();
    const Vector3 goal(1.9f, 0, 1.9f);
    agent.destination(goal);
    ASSERT_EQ(agent.corners().size(), 3);
    agent.isStopped = true;
    run(3);
    EXPECT_EQ(place.position().x, 0.5f);

    agent.isStopped = false;
    run(3);
    EXPECT_EQ(agent.corners().front(), place.position());
    EXPECT_NEAR(glm::distance(place.position(), Vector3(0.5f, 0.5f, 0.5f)), 0.45f, 0.01f);
    EXPECT_GT(place.position().y, 0.6f);
    EXPECT_GT(place.forward().x, 0.7f);
    agent.facesWalkingDirection = false;
    place.localEuler({});
    run(30);
    EXPECT_NEAR(glm::distance(place.position(), agent.destination()), 0, 1e-5f);
    EXPECT_EQ(place.forward(), axis::forward);

    agent.destination({1.5f, 0, 0.5f});
    EXPECT_EQ(agent.destination(), place.position()) << "no way leads there";
    ground.object().destroy();
    agent.destination({0.5f, 0, 0.5f});
    run(3);
    EXPECT_NEAR(place.position().x, 1.9f, 1e-5f);
}

}  // namespace
}  // namespace engine
