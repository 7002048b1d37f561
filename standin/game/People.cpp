#include "standin/game/People.h"

#include "game.pb.h"
#include "standin/game/SampleFile.h"

#include <stdexcept>

namespace standin {
namespace {

using nlohmann::json;
using protocol::ProtoPosition;

constexpr std::int64_t personIdOffset = 9'000'000'000'000'000;  // lower than the IDs of all roles

struct Person {
    protocol::ProtoScenePlayer player;
    std::vector<ProtoPosition> places;
    std::vector<std::string> chatLines;
    double secondsPerPlace = 0;  ///< seconds that the person stays at each place
    double remainingSeconds = 0;
    std::size_t finishedStays = 0;
};

ProtoPosition readPosition(const json& numbers) {
    ProtoPosition position;
    position.set_x(numbers.at(0));
    position.set_y(numbers.at(1));
    position.set_z(numbers.at(2));
    return position;
}

template <class Body>
Message makeMessage(std::int32_t number, const Body& body) {
    return {number, body.SerializeAsString()};
}

}  // namespace

struct People::Inside {
    void addPerson(const json& entry) {
        Person& person = people.emplace_back();
        for (const json& place : entry.at("places")) person.places.push_back(readPosition(place));
        person.chatLines = entry.value("says", person.chatLines);
        person.secondsPerPlace = person.remainingSeconds = entry.value("rests", 10.0);
        if (person.secondsPerPlace < 1) throw std::runtime_error("\"rests\" must be at least 1 second");
        person.player.set_id(personIdOffset + static_cast<std::int64_t>(people.size()));
        person.player.set_name(entry.at("name"));
        person.player.set_show_hero_id(entry.at("hero"));
        *person.player.mutable_pos() = person.places.at(0);
    }

    std::int32_t sceneId = 0;
    ProtoPosition arrivalPosition;
    std::vector<Person> people;
};

People::People(const std::string& file) : inside(std::make_unique<Inside>()) {
    readJsonFile(file, [this](const json& town) {
        inside->sceneId = town.at("scene");
        inside->arrivalPosition = readPosition(town.at("arrival"));
        forEachEntry(town.at("people"), [this](const json& entry) { inside->addPerson(entry); });
    });
}

People::People(People&&) noexcept = default;
People::~People() = default;

std::int32_t People::sceneId() const {
    return inside->sceneId;
}

std::vector<Message> People::arrivalMessages() const {
    protocol::Proto50135001 ownArrival;
    ownArrival.set_scene_id(inside->sceneId);
    *ownArrival.mutable_pos() = inside->arrivalPosition;
    protocol::Proto80135004 otherPeople;
    otherPeople.set_scene_id(inside->sceneId);
    for (const Person& person : inside->people) *otherPeople.add_players() = person.player;
    return {makeMessage(50135001, ownArrival), makeMessage(80135004, otherPeople)};
}

std::vector<Message> People::advanceTime(double seconds) {
    std::vector<Message> messages;
    for (Person& person : inside->people) {
        person.remainingSeconds -= seconds;
        if (person.remainingSeconds > 0) continue;
        person.remainingSeconds = person.secondsPerPlace;
        ++person.finishedStays;
        if (person.places.size() > 1) {
            *person.player.mutable_pos() = person.places[person.finishedStays % person.places.size()];
            protocol::Proto80135002 movement;
            movement.set_id(person.player.id());
            *movement.mutable_pos() = person.player.pos();
            messages.push_back(makeMessage(80135002, movement));
        }
        if (person.chatLines.empty()) continue;
        const std::string& chatText = person.chatLines[(person.finishedStays - 1) % person.chatLines.size()];
        if (chatText.empty()) continue;
        protocol::Proto80105002 chat;
        chat.mutable_show()->set_id(person.player.id());
        chat.mutable_show()->set_name(person.player.name());
        chat.set_wcontent(chatText);
        messages.push_back(makeMessage(80105002, chat));
    }
    return messages;
}

}  // namespace standin
