#pragma once

#include "engine/core/Shared.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace client {

class BaseProxy;

/// The core's message proxies by name. Main thread only.
class ProxyManager : public engine::Permanent {
public:
    /// Called once the content is up to date. Another call changes nothing.
    static void initProxy();
    /// Null when there is none of that name.
    static std::shared_ptr<BaseProxy> getProxy(std::string_view name);
    static void disposeProxy();

private:
    static inline std::map<std::string, std::shared_ptr<BaseProxy>, std::less<>> proxyDic;
};

}  // namespace client
