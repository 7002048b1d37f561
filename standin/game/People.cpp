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
    std::vector<std::string> words;
    double rests = 0;  ///< seconds that the person stays at each place
    double waits = 0;
    std::size_t steps = 0;
};

ProtoPosition readPosition(const json& numbers) {
    ProtoPosition place;
    place.set_x(numbers.at(0));
    place.set_y(numbers.at(1));
    place.set_z(numbers.at(2));
    return place;
}

template <class Body>
Message message(std::int32_t number, const Body& body) {
    return {number, body.SerializeAsString()};
}

}  // namespace

struct People::Inside {
    void add(const json& entry) {
        Person& person = people.emplace_back();
        for (const json& place : entry.at("places")) person.places.push_back(readPosition(place));
        person.words = entry.value("says", person.words);
        person.rests = person.waits = entry.value("rests", 10.0);
        if (person.rests < 1) throw std::runtime_error("\"rests\" must be at least 1 second");
        person.player.set_id(personIdOffset + static_cast<std::int64_t>(people.size()));
        person.player.set_name(entry.at("name"));
        person.player.set_show_hero_id(entry.at("hero"));
        *person.player.mutable_pos() = person.places.at(0);
    }

    std::int32_t scene = 0;
    ProtoPosition arrival;
    std::vector<Person> people;
};

People::People(const std::string& file) : inside(std::make_unique<Inside>()) {
    readJsonFile(file, [this](const json& town) {
        inside->scene = town.at("scene");
        inside->arrival = readPosition(town.at("arrival"));
        forEachEntry(town.at("people"), [this](const json& entry) { inside->add(entry); });
    });
}

People::People(People&&) noexcept = default;
People::~People() = default;

std::int32_t People::scene() const {
    return inside->scene;
}

std::vector<Message> People::arrivalMessages() const {
    protocol::Proto50135001 own;
    own.set_scene_id(inside->scene);
    *own.mutable_pos() = inside->arrival;
    protocol::Proto80135004 others;
    others.set_scene_id(inside->scene);
    for (const Person& person : inside->people) *others.add_players() = person.player;
    return {message(50135001, own), message(80135004, others)};
}

std::vector<Message> People::live(double seconds) {
    std::vector<Message> messages;
    for (Person& person : inside->people) {
        person.waits -= seconds;
        if (person.waits > 0) continue;
        person.waits = person.rests;
        ++person.steps;
        if (person.places.size() > 1) {
            *person.player.mutable_pos() = person.places[person.steps % person.places.size()];
            protocol::Proto80135002 way;
            way.set_id(person.player.id());
            *way.mutable_pos() = person.player.pos();
            messages.push_back(message(80135002, way));
        }
        if (person.words.empty()) continue;
        const std::string& words = person.words[(person.steps - 1) % person.words.size()];
        if (words.empty()) continue;
        protocol::Proto80105002 chat;
        chat.mutable_show()->set_id(person.player.id());
        chat.mutable_show()->set_name(person.player.name());
        chat.set_wcontent(words);
        messages.push_back(message(80105002, chat));
    }
    return messages;
}

}  // namespace standin
