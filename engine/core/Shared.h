#pragma once

#include <concepts>
#include <memory>
#include <utility>

namespace engine {

/// Base of the objects that the core and the scripts share: controls, actors, data records. Nobody destroys
/// them: each lives as long as anybody holds its shared_ptr. Always made by make().
class Shared : public std::enable_shared_from_this<Shared> {
public:
    virtual ~Shared() = default;
    Shared(const Shared&) = delete;
    Shared& operator=(const Shared&) = delete;

protected:
    Shared() = default;

    /// Called right after the constructor. Here the object may make callbacks to itself and call virtual
    /// functions, which a constructor can't do. An override calls that of its base first.
    virtual void onMade() {}

private:
    template <std::derived_from<Shared> T, class... Args>
    friend std::shared_ptr<T> make(Args&&... args);
};

/// Makes a Shared object: calls the constructor with these arguments, then onMade().
template <std::derived_from<Shared> T, class... Args>
std::shared_ptr<T> make(Args&&... args) {
    auto made = std::make_shared<T>(std::forward<Args>(args)...);
    static_cast<Shared&>(*made).onMade();
    return made;
}

/// Marks a class whose one object lives as long as the process, like the managers, so that callbacks may keep
/// a plain pointer to it.
class Permanent {
public:
    Permanent() = default;
    Permanent(const Permanent&) = delete;
    Permanent& operator=(const Permanent&) = delete;
};

}  // namespace engine
