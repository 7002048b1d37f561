#include "client/proto/ProtobufNet.h"
#include "client/proto/messages/Proto50135001.h"
#include "client/proto/messages/Proto80105002.h"
#include "client/proto/messages/Proto80135002.h"
#include "client/proto/messages/Proto80135004.h"
#include "standin/game/People.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <string>
#include <vector>

namespace standin {
namespace {

using client::ProtobufNet;

class PeopleTest : public testing::Test {
protected:
    ~PeopleTest() override { std::remove(peoplePath.c_str()); }

    People read(const std::string& text) const {
        std::ofstream(peoplePath) << text;
        return People(peoplePath);
    }
    /// Lets this time pass and returns what the people did in it, like "3 goes to 10, 3 says hello". Here, 3
    /// is the last digit of the person's id, and 10 is the x coordinate of his destination.
    static std::string eventsDuring(People& people, double seconds) {
        std::string events;
        for (const auto& [number, body] : people.advanceTime(seconds)) {
            if (!events.empty()) events += ", ";
            if (number == 80135002) {
                const auto walkMessage = ProtobufNet::unSerialize<client::Proto80135002>(body);
                events +=
                    std::to_string(walkMessage->id % 10) + " goes to " + std::to_string(walkMessage->pos.x);
            } else {
                const auto chatMessage = ProtobufNet::unSerialize<client::Proto80105002>(body);
                events += std::to_string(chatMessage->show.id % 10) + " says " + chatMessage->wcontent;
            }
        }
        return events;
    }

    const std::string peoplePath = testing::TempDir() + "people" + std::to_string(getpid());
};

TEST_F(PeopleTest, peopleWalkAndTalkAndNewPlayersSeeTheirCurrentPositions) {
    People people = read(R"({"scene": 7, "arrival": [1, 2, -3], "people": [  // Mira stays, Otto walks around
        {"name": "Mira", "hero": 100101, "places": [[5, 0, 0]], "says": ["hello", ""], "rests": 4},
        {"name": "Otto", "hero": 2101, "places": [[0, 0, 1], [10, 0, 1], [20, 0, 1]], "rests": 6}]})");
    EXPECT_EQ(eventsDuring(people, 3), "");
    EXPECT_EQ(eventsDuring(people, 1), "1 says hello");
    EXPECT_EQ(eventsDuring(people, 2), "2 goes to 10");
    EXPECT_EQ(eventsDuring(people, 2), "") << "Mira should say nothing when the next of her texts is empty";
    EXPECT_EQ(eventsDuring(people, 4), "1 says hello, 2 goes to 20");
    EXPECT_EQ(eventsDuring(people, 6), "2 goes to 0");

    const std::vector<Message> arrivalMessages = people.arrivalMessages();
    ASSERT_EQ(arrivalMessages.size(), 2u);
    const auto ownArrival = ProtobufNet::unSerialize<client::Proto50135001>(arrivalMessages[0].body);
    EXPECT_EQ(ownArrival->scene_id, 7);
    EXPECT_EQ(ownArrival->pos.z, -3);
    const auto otherPlayers = ProtobufNet::unSerialize<client::Proto80135004>(arrivalMessages[1].body);
    ASSERT_EQ(otherPlayers->players.size(), 2u);
    EXPECT_EQ(otherPlayers->players[1].name, "Otto");
    EXPECT_EQ(otherPlayers->players[1].show_hero_id, 2101);
    EXPECT_EQ(otherPlayers->players[1].pos.x, 0);
}

TEST_F(PeopleTest, thePeopleFileIsReadAndInvalidFilesAreRejected) {
    EXPECT_EQ(People("sample/people.json").sceneId(), 10104);
    EXPECT_ANY_THROW(People(peoplePath + ".nowhere"));
    EXPECT_ANY_THROW(
        read(R"({"scene": 7, "arrival": [1, 2, 3], "people": [{"name": "Mira", "hero": 1, "places": []}]})"));
}

}  // namespace
}  // namespace standin
