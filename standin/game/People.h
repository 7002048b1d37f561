#pragma once

#include "standin/game/Wire.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace standin {

/// Who is in the town while players come and go. A text says who they are, where they walk and what they say;
/// sample/people.json explains it.
class People {
public:
    /// A file that makes no sense throws a std::exception.
    explicit People(const std::string& file);
    People(People&&) noexcept;
    ~People();

    std::int32_t scene() const;
    /// For who comes there: where he stands himself, and who else is there.
    std::vector<Message> welcome() const;
    /// What they have said and done in these seconds.
    std::vector<Message> live(double seconds);

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};

}  // namespace standin
