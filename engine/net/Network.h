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

    /// Whether this is an address of this machine itself, which can be reached without a network.
    bool isLoopback() const { return text == "::1" || text.starts_with("127."); }

    bool operator==(const IpAddress&) const = default;
};

/// What the machine's network looks like. Any thread may ask.
namespace network {

/// The host name is unknown, or no name server could be asked.
class LookupError : public Error {
public:
    using Error::Error;
};

/// All addresses of a host, in the order in which to try them; empty if the name exists but has no address.
/// `host` may also be an address itself. Waits for the answer, which can take seconds.
std::vector<IpAddress> lookUp(const std::string& host);
/// The same without waiting. If no name server replies, the future fails after about half a minute. It may be
/// dropped when the answer isn't needed any more.
std::future<std::vector<IpAddress>> beginLookUp(const std::string& host);

/// carrier is the mobile network, local is WLAN or cable.
enum class Reachability { none = 0, carrier = 1, local = 2 };

/// How this machine is connected to a network. No server is asked, so one may still be out of reach.
Reachability reachability();
/// The same for one host. Loopback addresses, like "127.0.0.1", can always be reached.
Reachability reachability(const std::string& host);
/// For tests: from now on the machine counts as connected in this way. Without a value, its real connection
/// counts again.
void pretendReachability(std::optional<Reachability> answer);

struct Interface {
    std::string name;
    std::vector<IpAddress> addresses;
};

/// In the system's order, this machine's own loopback included.
std::vector<Interface> interfaces();

/// Ends every web request and download and waits for their threads. For the end of the process, before
/// anything is destroyed that the functions of downloads use.
void stop();

}  // namespace network
}  // namespace engine
