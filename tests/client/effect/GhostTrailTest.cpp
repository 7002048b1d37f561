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
        engine::Clock::getInstance().hold();
        engine::Frame::getInstance().at(engine::FrameMoment::drawing, [this] {
            places.clear();
            opacities.clear();
            for (const engine::QueuedMesh& ghost : engine::queuedMeshes()) {
                places.push_back(ghost.toWorld[3].x);
                opacities.push_back(ghost.material->number("_Opacity"));
                last = ghost;
            }
        });
        skin.mesh = engine::Mesh::make();
        skin.mesh->change().addRectangle({0, 0, 1, 1}, {});
        trail.ghostMaterial = engine::Material::make("Model/Lit transparent");
        trail.skinnedMesh = {skin};
        trail.openGhostTrail = true;
    }
    void run(int frames) {
        for (; frames > 0; --frames) {
            model.transform().localPosition(model.transform().localPosition() + engine::axis::right);
            engine::Clock::getInstance().advance(1 / 16.0);
            engine::Frame::getInstance().run();
        }
    }

    SceneObject& model = SceneObject::make("model");
    engine::SkinnedMeshRenderer& skin = model.add<engine::SkinnedMeshRenderer>();
    AboutVFXGhostTrail& trail = model.add<AboutVFXGhostTrail>();
    std::vector<float> places, opacities;
    engine::QueuedMesh last;
};

TEST_F(GhostTrailTest, ghostsStayWhereTheyAppearedAndFadeOut) {
    run(5);
    EXPECT_THAT(places, ElementsAre(2, 4));
    trail.openGhostTrail = false;
    run(5);
    EXPECT_THAT(places, ElementsAre(2, 4)) << "these go on";
    EXPECT_THAT(opacities, ElementsAre(1, 1));
    run(3);
    EXPECT_THAT(opacities, ElementsAre(FloatEq(1 - 3 / 4.8f), FloatEq(1 - 1 / 4.8f)));
    run(2);
    EXPECT_THAT(places, ElementsAre(4));
    run(2);
    EXPECT_THAT(places, IsEmpty());
    EXPECT_FALSE(last.mesh || last.material) << "they are freed";
}

TEST_F(GhostTrailTest, destroyingTheTrailRemovesItsGhosts) {
    run(4);
    EXPECT_EQ(places.size(), 2u);
    trail.destroyNow();
    EXPECT_FALSE(last.mesh || last.material);
    run(1);
    EXPECT_THAT(places, IsEmpty());
}

TEST_F(GhostTrailTest, noGhostsAppearWithoutAMaterialOrAModel) {
    trail.ghostMaterial->destroy();
    run(4);
    trail.ghostMaterial = engine::Material::make("Model/Lit transparent");
    skin.destroy();
    run(4);
    EXPECT_THAT(places, IsEmpty());
}

}  // namespace
}  // namespace client
