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
auto LuaWindow::attempt(std::string_view what, const Function& function) const -> decltype(function()) {
    try {
        return function();
    } catch (const engine::Error&) {
        engine::log::exception(fmt::format("{} of the window {}", what, _winName));
        return decltype(function())();
    }
}

template <class T>
T LuaWindow::read(const char* field, T missing) const {
    if (!_table) return missing;
    return attempt(field, [&] { return std::optional(_table.parse<T>(field)); }).value_or(missing);
}

template <class T>
T LuaWindow::optional(const char* field, T missing) const {
    const bool hasField = _table && !_table.get<engine::Value>(field).isNull();
    return hasField ? read<T>(field, missing) : missing;
}

template <class Argument>
void LuaWindow::callHook(const char* function, const Argument& argument) const {
    const Table table = _table;  // a copy, because the call may close the window
    attempt(function, [&] { table.call(function, argument); });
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
        z = optional<float>("pz", is3D ? 0.0f : static_cast<float>(-500 * zIndex - 200));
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
    contentPanel->place(_depth, read<bool>("panelAutoRenderQ", false) ? Panel::QueueMode::automatic
                                                                      : Panel::QueueMode::startAt);

    const std::int32_t step = read<std::int32_t>("offsetDepth", 0);
    const std::int32_t siblingDepthStep = read<std::int32_t>("offsetDepth2", 0);
    const bool keepsHighRenderQueues = read<bool>("haveHigherRenderQ", false);
    std::map<std::int32_t, std::int32_t> counts;  // the number of panels so far, by nesting level
    for (Panel& panel : contentPanel->object().collect<Panel>(engine::Take::liveAndHidden)) {
        if (contentPanel == &panel) continue;
        const std::int32_t level = nestingLevel(panel, *contentPanel);
        auto known = counts.find(level);
        if (known == counts.end()) known = counts.find(level - 1);
        const std::int32_t count = counts[level] = known == counts.end() ? 0 : known->second + 1;
        if (keepsHighRenderQueues && panel.startingQueue > transparentRenderQueue) continue;
        panel.place(_depth + step * level + siblingDepthStep * count);
    }
}

void LuaWindow::setAllChildLayer(const engine::SceneObject& content) {
    for (engine::Transform& part : content.collect<engine::Transform>())
        if (part.object().layer() != engine::layer::uiModel) part.object().layer(content.layer());
}

void LuaWindow::visible(bool value) {
    if (!_table) return;
    if (const SceneObject object = root()) object->shown(value);
    _visible = value;
    callHook("setEnable", value);
}

std::vector<PreLoadData> LuaWindow::getPreLoadList() const {
    return attempt("getPreLoadList", [&] {
        std::vector<PreLoadData> list;
        const auto wanted = _table.call<Table>("getPreLoadList");
        for (std::size_t i = 1; i <= wanted.length(); ++i) {
            const auto entry = wanted.at<Table>(i);
            const auto resName = entry.parse<std::string>("resName");
            if (std::ranges::find(list, resName, &PreLoadData::resName) == list.end())
                list.push_back({entry.parse<std::int32_t>("type"), resName});
        }
        return list;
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
