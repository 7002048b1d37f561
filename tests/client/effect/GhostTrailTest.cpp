#include "client/effect/AboutVFXGhostTrail.h"
#include "engine/app/Clock.h"
#include "engine/render/DrawMesh.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <gmock/gmock.h>

namespace client {
namespace {

using engine::SceneObject;
using testing::ElementsAre;
using testing::FloatEq;
using testing::IsEmpty;

/// Ghosts are fading copies that a moving model leaves behind. Here, the model moves along the x axis, by one
/// unit in each frame of 1/16 s.
class GhostTrailTest : public testing::Test {
protected:
    GhostTrailTest() {
        engine::Clock::getInstance().freeze();
        engine::Frame::getInstance().addCallback(engine::FrameMoment::drawing, [this] {
            ghostPositions.clear();
            ghostOpacities.clear();
            for (const engine::QueuedMesh& ghost : engine::queuedMeshes()) {
                ghostPositions.push_back(ghost.toWorld[3].x);
                ghostOpacities.push_back(ghost.material->number("_Opacity"));
                lastGhost = ghost;
            }
        });
        skin.mesh = engine::Mesh::make();
        skin.mesh->editShape().addRectangle({0, 0, 1, 1}, {});
        trail.ghostMaterial = engine::Material::make("Model/Lit transparent");
        trail.skinnedMesh = {skin};
        trail.openGhostTrail = true;
    }
    void runFrames(int frames) {
        for (; frames > 0; --frames) {
            model.transform().localPosition(model.transform().localPosition() + engine::axis::right);
            engine::Clock::getInstance().advance(1 / 16.0);
            engine::Frame::getInstance().run();
        }
    }

    SceneObject& model = SceneObject::make("model");
    engine::SkinnedMeshRenderer& skin = model.add<engine::SkinnedMeshRenderer>();
    AboutVFXGhostTrail& trail = model.add<AboutVFXGhostTrail>();
    std::vector<float> ghostPositions, ghostOpacities;
    engine::QueuedMesh lastGhost;
};

TEST_F(GhostTrailTest, ghostsStayWhereTheyAppearedAndFadeOut) {
    runFrames(5);
    EXPECT_THAT(ghostPositions, ElementsAre(2, 4));
    trail.openGhostTrail = false;
    runFrames(5);
    EXPECT_THAT(ghostPositions, ElementsAre(2, 4))
        << "existing ghosts must stay when the trail is switched off";
    EXPECT_THAT(ghostOpacities, ElementsAre(1, 1));
    runFrames(3);
    EXPECT_THAT(ghostOpacities, ElementsAre(FloatEq(1 - 3 / 4.8f), FloatEq(1 - 1 / 4.8f)));
    runFrames(2);
    EXPECT_THAT(ghostPositions, ElementsAre(4));
    runFrames(2);
    EXPECT_THAT(ghostPositions, IsEmpty());
    EXPECT_FALSE(lastGhost.mesh || lastGhost.material)
        << "the mesh and material of a faded ghost must be freed";
}

TEST_F(GhostTrailTest, destroyingTheTrailRemovesItsGhosts) {
    runFrames(4);
    EXPECT_EQ(ghostPositions.size(), 2u);
    trail.destroyNow();
    EXPECT_FALSE(lastGhost.mesh || lastGhost.material);
    runFrames(1);
    EXPECT_THAT(ghostPositions, IsEmpty());
}

TEST_F(GhostTrailTest, noGhostsAppearWithoutAMaterialOrAModel) {
    trail.ghostMaterial->destroy();
    runFrames(4);
    trail.ghostMaterial = engine::Material::make("Model/Lit transparent");
    skin.destroy();
    runFrames(4);
    EXPECT_THAT(ghostPositions, IsEmpty());
}

}  // namespace
}  // namespace client
