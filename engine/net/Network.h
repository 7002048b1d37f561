#pragma once

#include "engine/core/Error.h"

#include <future>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// An IP address as text, like "192.0.2.1" or "2001:db8::1".
struct IpAddress {
    enum class Family { ipv4, ipv6 };
    Family family;
    std::string text;

    /// Returns the address if the whole text is one, otherwise no value.
    static std::optional<IpAddress> parse(const std::string& text);

    /// Whether this is an address with which every machine reaches itself, even without a network.
    bool isLoopback() const { return text == "::1" || text.starts_with("127."); }

    bool operator==(const IpAddress&) const = default;
};

/// Functions for host names and for the network connections of this machine. Any thread may call them.
namespace network {

/// Thrown if the host name is unknown, or if no name server has answered.
class HostLookupError : public Error {
public:
    using Error::Error;
};

/// Returns all addresses of a host, in the order in which to try them. The list is empty if the name exists
/// but has no address. `host` may also be an address itself. Waits for the answer, which can take seconds.
std::vector<IpAddress> lookUpHost(const std::string& host);
/// Like lookUpHost(), but without waiting. If no name server answers, the future fails after about half a
/// minute. It may be destroyed earlier if the addresses aren't needed any more.
std::future<std::vector<IpAddress>> beginHostLookup(const std::string& host);

/// `carrier` is the mobile network, `local` is WLAN or cable.
enum class Reachability { none = 0, carrier = 1, local = 2 };

/// How this machine is connected to a network. This doesn't contact any server, so a server may still be out
/// of reach.
Reachability reachability();
/// How this machine can reach one host. Loopback addresses, like "127.0.0.1", can always be reached.
Reachability reachability(const std::string& host);
/// For tests: reachability() returns this result from now on. Without a value, it returns the real state.
void simulateReachability(std::optional<Reachability> simulatedResult);

struct Interface {
    std::string name;
    std::vector<IpAddress> addresses;
};

/// All network interfaces in the system's order, the loopback interface included.
std::vector<Interface> interfaces();

/// Ends all web requests and downloads, and waits for their threads. Call this at the end of the process,
/// before objects are destroyed that the callbacks of downloads use.
void stopTransfers();

}  // namespace network
}  // namespace engine
