#pragma once

#include "engine/core/Error.h"

#include <future>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// "192.0.2.1" or "2001:db8::1".
struct IpAddress {
    enum class Family { ipv4, ipv6 };
    Family family;
    std::string text;

    /// None unless the whole text is an address.
    static std::optional<IpAddress> parse(const std::string& text);

    /// It leads to this machine itself, which needs no network.
    bool isLoopback() const { return text == "::1" || text.starts_with("127."); }

    bool operator==(const IpAddress&) const = default;
};

/// What the machine's network looks like. Any thread may ask.
namespace network {

/// The name is unknown, or nobody could be asked.
class LookupError : public Error {
public:
    using Error::Error;
};

/// All addresses of a host in the order to try them; none when the name exists without one. The text of an
/// address gives that address. Waits for the answer, which can take seconds.
std::vector<IpAddress> lookUp(const std::string& host);
/// The same without waiting, for half a minute where the name servers are silent. Whoever drops the future
/// ignores the answer.
std::future<std::vector<IpAddress>> beginLookUp(const std::string& host);

enum class Reachability { none = 0, carrier = 1, local = 2 };  ///< local is wireless or by cable

/// Whether there is a way out at all; nobody is asked, so a server may still be out of reach.
Reachability reachability();
/// The same for one host, as there is always a way to this machine itself.
Reachability reachability(const std::string& host);
/// Answers this from now on, whatever the machine has; none asks the machine again. For tests.
void pretendReachability(std::optional<Reachability> answer);

struct Interface {
    std::string name;
    std::vector<IpAddress> addresses;
};

/// In the system's order, this machine's own loopback included.
std::vector<Interface> interfaces();

/// Ends every web request and download and waits for their threads. For the end of the process, before
/// anything goes that the functions of downloads use.
void stop();

}  // namespace network
}  // namespace engine
