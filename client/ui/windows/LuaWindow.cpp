#include "client/ui/windows/LuaWindow.h"

#include "client/lua/LuaManager.h"
#include "client/ui/windows/Window.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/core/Log.h"
#include "engine/script/Object.h"
#include "engine/ui/Panel.h"

#include <algorithm>
#include <map>
#include <optional>

namespace client {
namespace {

using engine::Panel;

constexpr std::int32_t transparentRenderQueue = 3000;

}  // namespace

template <class Function>
auto LuaWindow::attempt(std::string_view description, const Function& function) const
    -> decltype(function()) {
    try {
        return function();
    } catch (const engine::Error&) {
        engine::log::exception(fmt::format("{} of the window {}", description, _winName));
        return decltype(function())();
    }
}

template <class T>
T LuaWindow::readField(const char* field, T defaultValue) const {
    if (!_table) return defaultValue;
    return attempt(field, [&] { return std::optional(_table.parse<T>(field)); }).value_or(defaultValue);
}

template <class T>
T LuaWindow::readOptionalField(const char* field, T defaultValue) const {
    const bool hasField = _table && !_table.get<engine::Value>(field).isNull();
    return hasField ? readField<T>(field, defaultValue) : defaultValue;
}

template <class Argument>
void LuaWindow::callHook(const char* functionName, const Argument& argument) const {
    const Table table = _table;  // a copy, because the call may close the window
    attempt(functionName, [&] { table.call(functionName, argument); });
}

LuaWindow::SceneObject LuaWindow::root() const {
    return attempt("the object", [&] {
        const auto windowObj = _table.get<SceneObject>("windowObj");
        return windowObj ? windowObj : _table.get<SceneObject>("content");
    });
}

void LuaWindow::updateWindowDepth(std::int32_t depth, std::int32_t zIndex) {
    _depth = depth;
    if (!_table) return;
    float z = 0;
    attempt("the panels", [&] {
        updatePanelDepth();
        const SceneObject windowObj = _table.get<SceneObject>("windowObj");
        if (!windowObj) return;
        const bool is3D = is3DWin();
        z = readOptionalField<float>("pz", is3D ? 0.0f : static_cast<float>(-500 * zIndex - 200));
        windowObj->transform().localPosition({0, 0, z});
        const SceneObject content = _table.get<SceneObject>("content");
        if (is3D || !content) return;
        windowObj->layer(engine::layer::ui);
        content->layer(engine::layer::ui);
        setAllChildLayer(*content);
    });
    const Table table = _table;
    attempt("setDepth", [&] { table.call("setDepth", depth, z); });
}

void LuaWindow::updatePanelDepth() const {
    const auto contentPanel = _table.get<engine::Handle<Panel>>("contentPanel");
    if (!contentPanel) return;
    contentPanel->setDepthAndQueue(_depth, readField<bool>("panelAutoRenderQ", false)
                                               ? Panel::QueueMode::automatic
                                               : Panel::QueueMode::startAt);

    const std::int32_t levelDepthStep = readField<std::int32_t>("offsetDepth", 0);
    const std::int32_t siblingDepthStep = readField<std::int32_t>("offsetDepth2", 0);
    const bool keepsHighRenderQueues = readField<bool>("haveHigherRenderQ", false);
    std::map<std::int32_t, std::int32_t> panelCountByLevel;  // the number of panels so far, by nesting level
    for (Panel& panel : contentPanel->object().collect<Panel>(engine::SearchScope::liveAndHidden)) {
        if (contentPanel == &panel) continue;
        const std::int32_t level = nestingLevel(panel, *contentPanel);
        auto previousCount = panelCountByLevel.find(level);
        if (previousCount == panelCountByLevel.end()) previousCount = panelCountByLevel.find(level - 1);
        const std::int32_t count = panelCountByLevel[level] =
            previousCount == panelCountByLevel.end() ? 0 : previousCount->second + 1;
        if (keepsHighRenderQueues && panel.startingQueue > transparentRenderQueue) continue;
        panel.setDepthAndQueue(_depth + levelDepthStep * level + siblingDepthStep * count);
    }
}

void LuaWindow::setAllChildLayer(const engine::SceneObject& content) {
    for (engine::Transform& transform : content.collect<engine::Transform>())
        if (transform.object().layer() != engine::layer::uiModel) transform.object().layer(content.layer());
}

void LuaWindow::visible(bool value) {
    if (!_table) return;
    if (const SceneObject object = root()) object->shown(value);
    _visible = value;
    callHook("setEnable", value);
}

std::vector<PreLoadData> LuaWindow::getPreLoadList() const {
    return attempt("getPreLoadList", [&] {
        std::vector<PreLoadData> files;
        const auto fileEntries = _table.call<Table>("getPreLoadList");
        for (std::size_t i = 1; i <= fileEntries.length(); ++i) {
            const auto entry = fileEntries.at<Table>(i);
            const auto resName = entry.parse<std::string>("resName");
            if (std::ranges::find(files, resName, &PreLoadData::resName) == files.end())
                files.push_back({entry.parse<std::int32_t>("type"), resName});
        }
        return files;
    });
}

void LuaWindow::dispose() {
    if (!_table) return;
    const SceneObject object = root();
    const Table table = std::exchange(_table, {});
    if (object) WindowMananger::returnToPool(object->transform());
    attempt("closeWin", [&] { LuaManager::getInstance().getFuntion("closeWin").call(table); });
    engine::destroy(object);
}

}  // namespace client
