#pragma once

#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/Window.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <vector>

namespace client {

class OperateAlerItem;

/// Shows toasts in two stacks, one in the middle of the screen and one near its lower edge. New toasts appear
/// one after another and push the earlier ones up.
class OperateAlertWindow final : public Window {
public:
    OperateAlertWindow();

    /// `data` is the MsgStruct of a new toast. The window needn't be built yet.
    void setShowData(const engine::Value& data) override;

protected:
    void buildShowItem() override;

private:
    using Item = std::shared_ptr<OperateAlerItem>;

    struct ToastStack {
        float minInterval;  ///< minimum time between two toasts, in seconds
        std::deque<std::shared_ptr<MsgStruct>> waitingToasts = {};
        std::vector<Item> visibleItems = {};  ///< visible toasts, the newest first
        double lastTime = -1;                 ///< real time at which the newest toast appeared
    };

    void onEnterFrame(float elapsed);
    void updateStack(ToastStack& stack, std::int32_t startX, std::int32_t startY);
    Item getOneItem();

    ToastStack bottomToasts{.minInterval = 0.4f};
    ToastStack bottomLeftToasts{.minInterval = 0.1f};
    std::vector<Item> pools;  ///< hidden items that later toasts reuse
};

}  // namespace client
