#pragma once

#include "standin/game/Wire.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace standin {

/// The people who are always in the town. A file says who they are, where they walk and what they say;
/// sample/people.json explains it.
class People {
public:
    /// A file that makes no sense throws a std::exception.
    explicit People(const std::string& file);
    People(People&&) noexcept;
    ~People();

    std::int32_t scene() const;
    /// The messages for a player who arrives: where he stands, and who else is there.
    std::vector<Message> welcome() const;
    /// Lets this time pass, and returns messages about what people have said and done in it.
    std::vector<Message> live(double seconds);

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};

}  // namespace standin
