#include "engine/net/Network.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

using AddressFamily = IpAddress::Family;
using testing::Contains;
using testing::ElementsAre;

TEST(Network, lookUpResolvesHostNamesAndKeepsIpAddresses) {
    EXPECT_THAT(network::lookUpHost("192.0.2.1"), ElementsAre(IpAddress{AddressFamily::ipv4, "192.0.2.1"}));
    EXPECT_THAT(network::lookUpHost("64:ff9b::c000:0201"),
                ElementsAre(IpAddress{AddressFamily::ipv6, "64:ff9b::c000:0201"}));
    EXPECT_THAT(network::lookUpHost("localhost"), Contains(IpAddress{AddressFamily::ipv4, "127.0.0.1"}));
    // These names are refused without asking a server, so this also works without a network.
    for (const char* host : {"", "no..name", "a b"})
        EXPECT_THROW(network::lookUpHost(host), network::HostLookupError) << host;
    for (const char* text : {"", "localhost", "1.2.3", "1.2.3.4.5", "1.2.3.4 ", ":::"})
        EXPECT_EQ(IpAddress::parse(text), std::nullopt) << text;
}

TEST(Network, networkInterfacesAreListedWithTheirAddresses) {
    const auto interfaces = network::interfaces();
    const auto loopback = std::ranges::find(interfaces, "lo", &network::Interface::name);
    ASSERT_NE(loopback, interfaces.end());
    EXPECT_THAT(loopback->addresses, Contains(IpAddress{AddressFamily::ipv4, "127.0.0.1"}));
}

TEST(Network, aSimulatedReachabilityReplacesTheRealOne) {
    const auto realReachability = network::reachability();
    for (const auto simulated :
         {network::Reachability::carrier, network::Reachability::none, network::Reachability::local}) {
        network::simulateReachability(simulated);
        EXPECT_EQ(network::reachability(), simulated);
    }
    network::simulateReachability({});
    EXPECT_EQ(network::reachability(), realReachability);
}

TEST(Network, loopbackAddressesAreReachableWithoutANetwork) {
    network::simulateReachability(network::Reachability::none);
    for (const char* host : {"127.0.0.1", "127.8.8.8", "::1"})
        EXPECT_EQ(network::reachability(host), network::Reachability::local) << host;
    for (const char* host : {"192.0.2.1", "127.example", "::2", ""})
        EXPECT_EQ(network::reachability(host), network::Reachability::none) << host;
    network::simulateReachability({});
}

}  // namespace
}  // namespace engine
