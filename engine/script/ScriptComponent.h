#pragma once

#include "engine/scene/Component.h"
#include "engine/script/Reference.h"

namespace engine::script {

/// Calls functions of a Lua table in every frame of a scene object, and when the object is destroyed. The
/// table may have any of these methods: onStarted, onUpdate, onLateUpdate and onDestroyed.
///
///     local sway = {time = 0}
///     function sway:onUpdate()
///         self.time = self.time + engine.Clock.getInstance().frameTime
///         lamp.transform.localEuler = Vector3(0, 0, 5 * math.sin(self.time))
///     end
///     lamp:add("ScriptComponent").table = sway
class ScriptComponent final : public Component {
public:
    Table table;

protected:
    void onStarted() override { table.call("onStarted"); }
    void onUpdate() override { table.call("onUpdate"); }
    void onLateUpdate() override { table.call("onLateUpdate"); }
    void onDestroyed() override { table.call("onDestroyed"); }
};

}  // namespace engine::script
