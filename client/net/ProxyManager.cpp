#include "client/net/ProxyManager.h"

#include "client/media/ChatProxy.h"
#include "client/net/PlayerProxy.h"
#include "client/net/ServerProxy.h"

#include <utility>

namespace client {

void ProxyManager::initProxy() {
    if (!proxyDic.empty()) return;
    const std::shared_ptr<BaseProxy> proxies[] = {engine::make<ServerProxy>(), engine::make<ThingProxy>(),
                                                  engine::make<PlayerProxy>(), engine::make<ChatProxy>()};
    for (const auto& proxy : proxies) {
        proxy->init();
        proxyDic.emplace(proxy->name(), proxy);
    }
}

std::shared_ptr<BaseProxy> ProxyManager::getProxy(std::string_view name) {
    const auto found = proxyDic.find(name);
    return found == proxyDic.end() ? nullptr : found->second;
}

void ProxyManager::disposeProxy() {
    for (const auto& [name, proxy] : std::exchange(proxyDic, {})) proxy->dispose();
}

}  // namespace client
