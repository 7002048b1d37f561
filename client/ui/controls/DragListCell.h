#pragma once

#include "client/ui/controls/DisplayObject.h"
#include "engine/core/Value.h"

namespace client {

/// One cell of a DragList. A subclass creates its controls in buildShowItem(), and fills them in doSetData(),
/// because the list reuses a hidden cell for another entry.
class DragListCell : public DisplayObject {
public:
    using DisplayObject::DisplayObject;

    void setData(const engine::Value& data) {
        if (!(data == _data)) doSetData(data);
        updateSelected();
    }
    /// Called by setData(), and when another entry may have been selected.
    virtual void updateSelected() {}
    /// Called when the player has pressed and released the cell without dragging the list.
    virtual void onCellClick() {}

protected:
    virtual void doSetData(const engine::Value& data) { _data = data; }

    engine::Value _data;
};

}  // namespace client
