#pragma once

#include "engine/core/Shared.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace client {

class BaseProxy;

/// Owns the proxies, which handle messages from the game servers in C++, and finds them by their names. Main
/// thread only.
class ProxyManager : public engine::Permanent {
public:
    /// Creates all proxies. Called when the downloaded content is up to date. Further calls change nothing.
    static void initProxy();
    /// Returns null if there is no proxy with that name.
    static std::shared_ptr<BaseProxy> getProxy(std::string_view name);
    static void disposeProxy();

private:
    static inline std::map<std::string, std::shared_ptr<BaseProxy>, std::less<>> proxyDic;
};

}  // namespace client
