#include "engine/net/Network.h"

#include "engine/net/Download.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstring>
#include <memory>
#include <thread>
#include <utility>

namespace engine {
namespace {

std::optional<IpAddress> toAddress(const sockaddr* address) {
    if (!address || (address->sa_family != AF_INET && address->sa_family != AF_INET6)) return {};
    const bool isIpv4 = address->sa_family == AF_INET;
    char text[NI_MAXHOST];
    const socklen_t length = isIpv4 ? sizeof(sockaddr_in) : sizeof(sockaddr_in6);
    if (getnameinfo(address, length, text, sizeof(text), nullptr, 0, NI_NUMERICHOST) != 0) return {};
    return IpAddress{isIpv4 ? IpAddress::Family::ipv4 : IpAddress::Family::ipv6, text};
}

using AddressList = std::unique_ptr<addrinfo, decltype(&freeaddrinfo)>;
using InterfaceList = std::unique_ptr<ifaddrs, decltype(&freeifaddrs)>;

InterfaceList listInterfaces() {
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0) throw Error("can't list the network interfaces: {}", std::strerror(errno));
    return {list, &freeifaddrs};
}

bool isMobileInterface(std::string_view name) {
    constexpr std::string_view prefixes[] = {"rmnet", "ccmni", "wwan", "ppp"};
    // In a mobile network with IPv6 only, IPv4 goes through a second interface, like "v4-rmnet_data0".
    if (name.starts_with("v4-")) name.remove_prefix(3);
    return std::ranges::any_of(prefixes, [&](auto prefix) { return name.starts_with(prefix); });
}

constexpr int noSimulatedReachability = -1;
std::atomic<int> simulatedReachability = noSimulatedReachability;

}  // namespace

std::optional<IpAddress> IpAddress::parse(const std::string& text) {
    for (const Family family : {Family::ipv4, Family::ipv6}) {
        unsigned char ignored[sizeof(in6_addr)];
        if (inet_pton(family == Family::ipv4 ? AF_INET : AF_INET6, text.c_str(), ignored) == 1)
            return IpAddress{family, text};
    }
    return {};
}

namespace network {

std::vector<IpAddress> lookUpHost(const std::string& host) {
    if (const auto address = IpAddress::parse(host)) return {*address};
    addrinfo hints{};
    // Without this, the system returns each address several times, once for every kind of socket.
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* addressInfo = nullptr;
    const int result = getaddrinfo(host.c_str(), nullptr, &hints, &addressInfo);
    if (result == EAI_NODATA) return {};
    if (result != 0) throw HostLookupError("can't find the host \"{}\": {}", host, gai_strerror(result));
    const AddressList addressInfoOwner(addressInfo, &freeaddrinfo);
    std::vector<IpAddress> addresses;
    for (const addrinfo* entry = addressInfo; entry; entry = entry->ai_next)
        if (const auto address = toAddress(entry->ai_addr)) addresses.push_back(*address);
    return addresses;
}

std::future<std::vector<IpAddress>> beginHostLookup(const std::string& host) {
    std::packaged_task<std::vector<IpAddress>()> lookupTask([host] { return lookUpHost(host); });
    auto futureAddresses = lookupTask.get_future();
    if (IpAddress::parse(host))
        lookupTask();
    else
        std::thread(std::move(lookupTask)).detach();  // a lookup can't be cancelled, only ignored
    return futureAddresses;
}

Reachability reachability() {
    if (const int simulatedResult = simulatedReachability; simulatedResult != noSimulatedReachability)
        return static_cast<Reachability>(simulatedResult);
    Reachability best = Reachability::none;
    const InterfaceList list = listInterfaces();
    for (const ifaddrs* entry = list.get(); entry; entry = entry->ifa_next) {
        constexpr unsigned runningFlags = IFF_UP | IFF_RUNNING;
        if ((entry->ifa_flags & runningFlags) != runningFlags || entry->ifa_flags & IFF_LOOPBACK) continue;
        if (!toAddress(entry->ifa_addr)) continue;
        if (!isMobileInterface(entry->ifa_name)) return Reachability::local;
        best = Reachability::carrier;
    }
    return best;
}

Reachability reachability(const std::string& host) {
    const Reachability networkReachability = reachability();
    if (networkReachability != Reachability::none) return networkReachability;
    const auto address = IpAddress::parse(host);
    return address && address->isLoopback() ? Reachability::local : Reachability::none;
}

void simulateReachability(std::optional<Reachability> simulatedResult) {
    simulatedReachability = simulatedResult ? static_cast<int>(*simulatedResult) : noSimulatedReachability;
}

std::vector<Interface> interfaces() {
    std::vector<Interface> allInterfaces;
    const InterfaceList list = listInterfaces();
    // The system lists every interface first, and then its addresses one by one.
    for (const ifaddrs* entry = list.get(); entry; entry = entry->ifa_next) {
        auto existingInterface = std::ranges::find(allInterfaces, entry->ifa_name, &Interface::name);
        if (existingInterface == allInterfaces.end())
            existingInterface = allInterfaces.insert(existingInterface, {entry->ifa_name, {}});
        if (const auto address = toAddress(entry->ifa_addr)) existingInterface->addresses.push_back(*address);
    }
    return allInterfaces;
}

void stopTransfers() {
    Download::stopAll();
}

}  // namespace network
}  // namespace engine
