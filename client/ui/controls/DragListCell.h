#pragma once

#include "client/ui/controls/DisplayObject.h"
#include "engine/core/Value.h"

namespace client {

/// One cell of a DragList. A subclass builds its controls in buildShowItem(), and fills them in doSetData(),
/// since a cell that has left the view comes back with other data.
class DragListCell : public DisplayObject {
public:
    using DisplayObject::DisplayObject;

    void setData(const engine::Value& data) {
        if (!(data == _data)) doSetData(data);
        updateSelected();
    }
    /// Called by setData(), and when another entry may have been chosen.
    virtual void updateSelected() {}
    /// Called when the cell was pressed and the list wasn't dragged.
    virtual void onCellClick() {}

protected:
    virtual void doSetData(const engine::Value& data) { _data = data; }

    engine::Value _data;
};

}  // namespace client
