#pragma once

#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/login/LoginWindows.h"
#include "client/start/BuildSceneUtil.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/render/Camera.h"
#include "tests/client/lua/ScriptsTest.h"

#include <string>

namespace client {

/// The scene of the client with its window manager, on a screen of 1280 x 720.delete (the sentence ends in
/// the next line)
class WindowsTest : public ScriptsTest {
protected:
    WindowsTest() {
        engine::SceneObject::make("Main Camera").add<engine::Camera>();
        engine::SceneObject::make("pool");
        BuildSceneUtil::buildScene();
        windows.init();
        registerLoginWindows();
        MsgUtil::addEventListener(EventNames::TOP_WINDOW_CHANGE,
                                  [this](const engine::Value& name) { topWindowName = name.text(); });
    }

    /// Starts scripts that define windows. A test can change the properties of these windows in the Lua table
    /// `settings`. `heard` lists the window functions that were called.
    void startWindowScripts(const std::string& additionalCode = "") {
        startScripts(R"(
            heard, settings, win = "", {}, {}
            local function note(...) heard = heard .. table.concat({...}, " ") .. "; " end

            function setWindowTable(name)
                local usual = {
                    offsetDepth = 10, offsetDepth2 = 1, panelAutoRenderQ = false, haveHigherRenderQ = false,
                    layer = 4500, isModel = true, showBlackMask = true, setHasBlackMask = true, isFullSizeWin = false,
                    delayOtherVisible = false, isMainMenu = false, neverHide = false, hideOther = true, delayVisible = 0,
                    setDepth = function() end,
                    setBlackMaskFun = function(self, show) self.mask = show end,
                }
                for setting, value in pairs(settings[name] or {}) do usual[setting] = value end
                win[name] = usual
                WindowMananger.getInstance():setWinTable(name, win[name])
            end
            function c_addWinData(name, data) note("data", name, tostring(data)) end
            function openWin(name, table, container)
                table.windowObj = UICreate.createHolon(container)
                table.windowObj.name = name
                table.content = UICreate.createHolon(table.windowObj)
                table.contentPanel = table.content:add "Panel"
                if table.build then table:build() end
                note("open", name)
            end
            function closeWin(table) note("close", table.windowObj and table.windowObj.name or "nothing") end
        )" + additionalCode);
    }
    std::string takeScriptCalls() {
        const std::string calls = runScript("return heard");
        runScript("heard = ''");
        return calls;
    }
    /// Runs this piece of a script, and returns its result as a text.
    std::string runScript(const std::string& code) {
        luaManager.lua()->runCode("function given() " + code + " end", "test");
        return call<engine::Value>("given").text();
    }

    WindowMananger& windows = WindowMananger::getInstance();
    std::string topWindowName;
};

}  // namespace client
