#pragma once

#include <concepts>
#include <memory>
#include <utility>

namespace engine {

/// Base of the objects that C++ code and scripts share: controls, actors, data records. No code destroys
/// them: each lives until the last shared_ptr to it is gone. They are always made by make().
class Shared : public std::enable_shared_from_this<Shared> {
public:
    virtual ~Shared() = default;
    Shared(const Shared&) = delete;
    Shared& operator=(const Shared&) = delete;

protected:
    Shared() = default;

    /// Called right after the constructor. Here the object may make callbacks to itself and call virtual
    /// functions, which a constructor can't do. An override first calls that of its base class.
    virtual void onConstructed() {}

private:
    template <std::derived_from<Shared> T, class... Args>
    friend std::shared_ptr<T> make(Args&&... args);
};

/// Makes a Shared object: calls the constructor with these arguments, then onConstructed().
template <std::derived_from<Shared> T, class... Args>
std::shared_ptr<T> make(Args&&... args) {
    auto object = std::make_shared<T>(std::forward<Args>(args)...);
    static_cast<Shared&>(*object).onConstructed();
    return object;
}

/// Base of classes that have only one object, which lives as long as the process, like the managers. So
/// callbacks may keep a plain pointer to it.
class Permanent {
public:
    Permanent() = default;
    Permanent(const Permanent&) = delete;
    Permanent& operator=(const Permanent&) = delete;
};

}  // namespace engine
