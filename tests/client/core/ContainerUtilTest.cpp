#include "client/core/ContainerUtil.h"
#include "engine/scene/Scenes.h"

#include <gtest/gtest.h>

namespace client {
namespace {

using engine::SceneObject;

TEST(ContainerUtil, foundObjectsAreCachedUntilTheyAreDestroyed) {
    EXPECT_FALSE(ContainerUtil::getConainer("UI Root"));
    SceneObject& first = SceneObject::make("UI Root");
    EXPECT_EQ(ContainerUtil::getConainer("UI Root").get(), &first);
    first.name("renamed");
    EXPECT_EQ(ContainerUtil::getConainer("UI Root").get(), &first);

    first.destroy();
    SceneObject& second = SceneObject::make("UI Root");
    EXPECT_EQ(ContainerUtil::getConainer("UI Root").get(), &second);

    // getConainer() and getConainerTran() share one cache. Its key is only the object's name, not its parent.
    SceneObject& room = SceneObject::make("room");
    SceneObject& door = SceneObject::make("door", room);
    SceneObject::make("UI Root", room);
    EXPECT_EQ(ContainerUtil::getConainerTran("UI Root", room.transform()).get(), &second);
    EXPECT_EQ(ContainerUtil::getConainerTran("door", room.transform()).get(), &door);
    EXPECT_FALSE(ContainerUtil::getConainerTran("window", room.transform()));

    ContainerUtil::clearAll();
    EXPECT_NE(ContainerUtil::getConainerTran("UI Root", room.transform()).get(), &second);
}

TEST(ContainerUtil, directChildrenAreFoundBeforeDeeperBones) {
    SceneObject& body = SceneObject::make("body");
    SceneObject& left = SceneObject::make("left", body);
    SceneObject& leftHand = SceneObject::make("hand", left);
    SceneObject& right = SceneObject::make("right", body);
    SceneObject& rightHand = SceneObject::make("hand", right);

    EXPECT_EQ(ContainerUtil::findBoneTransform(body.transform(), "hand").get(), &leftHand.transform());
    EXPECT_EQ(ContainerUtil::findBoneTransform(body.transform(), "hand", "lef").get(),
              &rightHand.transform());
    SceneObject& directChild = SceneObject::make("hand", body);
    EXPECT_EQ(ContainerUtil::findBoneTransform(body.transform(), "hand").get(), &directChild.transform());
    EXPECT_FALSE(ContainerUtil::findBoneTransform(body.transform(), "foot"));

    EXPECT_EQ(ContainerUtil::genName(leftHand, ""), "body/left/hand");
    EXPECT_EQ(ContainerUtil::genName(leftHand, "body"), "left/hand");
    EXPECT_EQ(ContainerUtil::genName(leftHand, "left"), "hand");
}

}  // namespace
}  // namespace client
