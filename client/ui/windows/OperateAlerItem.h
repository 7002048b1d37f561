#pragma once

#include "client/ui/controls/DisplayObject.h"

#include <cstdint>
#include <memory>

namespace client {

class AtlasImage;
struct MsgStruct;
class TextField;

/// One visible toast. OperateAlertWindow reuses the object for later toasts.
class OperateAlerItem final : public DisplayObject {
public:
    using DisplayObject::DisplayObject;

    /// Shows a toast that rises to (startX, startY). `showTime` is the current real time.
    void setData(const MsgStruct& toast, std::int32_t startX, std::int32_t startY, double showTime);
    /// Moves and fades the toast by one step. `index` is the number of newer toasts.
    void update(std::int32_t index);
    bool isEnd() const;

protected:
    void buildShowItem() override;

private:
    void updateAlpha(float value);

    std::shared_ptr<TextField> txt;
    std::shared_ptr<AtlasImage> bgSp;
    std::int32_t startPosX = 0;
    std::int32_t _startPos = 0;  ///< the y coordinate at which the newest toast stops
    std::int32_t _curPos = 0;
    double _showTime = 0;
};

}  // namespace client
