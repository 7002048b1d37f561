#pragma once

#include "standin/game/Wire.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace standin {

/// The people who are always in the town, besides the players. A file says who they are, where they walk and
/// what they say; sample/people.json explains it.
class People {
public:
    /// Throws a std::exception if something in the file is wrong.
    explicit People(const std::string& file);
    People(People&&) noexcept;
    ~People();

    std::int32_t sceneId() const;
    /// The messages for a player who arrives in the town: his own position, and the other people there.
    std::vector<Message> arrivalMessages() const;
    /// Lets this many seconds pass. Returns messages about what the people have said and done in that time.
    std::vector<Message> advanceTime(double seconds);

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};

}  // namespace standin
