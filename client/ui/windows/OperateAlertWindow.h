#pragma once

#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/Window.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <vector>

namespace client {

class OperateAlerItem;

/// Shows the toasts, in two stacks: one in the middle, one at the lower left. They come one after another and
/// push the earlier ones up.
class OperateAlertWindow final : public Window {
public:
    OperateAlertWindow();

    /// Takes a MsgStruct, also before the window is built.
    void setShowData(const engine::Value& data) override;

protected:
    void buildShowItem() override;

private:
    using Item = std::shared_ptr<OperateAlerItem>;

    struct Stack {
        float pause;  ///< seconds between two toasts, at least
        std::deque<std::shared_ptr<MsgStruct>> waiting = {};
        std::vector<Item> items = {};  ///< the newest first
        double lastTime = -1;          ///< real time at which the newest one came
    };

    void onEnterFrame(float elapsed);
    void play(Stack& stack, std::int32_t startX, std::int32_t startY);
    Item getOneItem();

    Stack bottom{.pause = 0.4f};
    Stack leftBottom{.pause = 0.1f};
    std::vector<Item> pools;  ///< hidden, for the next toasts
};

}  // namespace client
