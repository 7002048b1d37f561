#pragma once

#include "client/config/views/LuaConfigUtil.h"
#include "engine/core/Shared.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

namespace client {

/// A row of a table that is defined in the scripts. For each such table, a class derives from ConfigRow and
/// lists the columns that the C++ code needs. Such a class is called a view:
///
///     /// A piece of furniture.
///     class FurnitureConfigData : public engine::Shared, protected ConfigRow {
///     public:
///         explicit FurnitureConfigData(std::int32_t id) : ConfigRow("tb_furniture", id) {}
///
///         Column<std::string> name{this, "name"};
///         Column<engine::Vector3> position{this, "position"};
///         Column<std::vector<std::string>> sounds{this, "sounds"};
///         Column<std::int32_t> minLv{this, "level", 1};  ///< the first element of the list "level"
///         Column<float> width{this, "width", [](TableCell& cell) { return cell.as<float>() / 100; }};
///         ListColumn<std::int32_t> getPrice{this, "prices"};
///     };
///
/// The first call of `chair->width()` reads the value from the scripts, and later calls return the cached
/// value. `chair->getPrice(2)` does the same with the second price. If reading fails, the call throws, and
/// the next call tries again.
class ConfigRow {
public:
    ConfigRow(std::string_view table, const ConfigPathStep& id) : idText(id.text), path(table, id) {
        if (id.kind == ConfigPathStep::Kind::text) path = {table, idText};
    }
    ConfigRow(const ConfigRow&) = delete;
    ConfigRow& operator=(const ConfigRow&) = delete;

private:
    friend class TableCell;
    const std::string idText;  ///< the id if it is a text, because `path` doesn't copy it
    ConfigPath path;
};

/// A cell of a table: the value of one column in one row, or one element of that value if it is a list.
class TableCell {
public:
    explicit TableCell(const ConfigPath& path) : path(path) {}
    TableCell(const ConfigRow& row, const ConfigPathStep& column) : path(row.path / column) {}

    /// Converts the value to the type T. A bool is true if the value is 1. A Vector3 is read from a list of
    /// three numbers, and a Rotation from a list of three angles.
    template <class T>
    T as() const;
    std::int32_t length() const { return LuaConfigUtil::getConfigLen(path); }
    /// An element of a list. `index` counts from 1.
    TableCell operator[](std::int32_t index) const { return TableCell(path / index); }

    bool exists() { return pathExists(path); }
    bool rowExists() { return pathExists(path.rowPath()); }
    /// False if exists() or rowExists() was called before the scripts were loaded. The column is then read
    /// again at the next call.
    bool canBeCached() const { return isExistenceKnown; }

    /// The text in this cell, or the id of the row if the cell is empty.
    std::string nameOrId() const;

private:
    bool pathExists(const ConfigPath& searchedPath);

    ConfigPath path;
    bool isExistenceKnown = true;
};

template <class T>
T readCell(TableCell& cell) {
    return cell.as<T>();
}
/// For a column that not every row has. If it is missing, the value is 0, false or empty.
template <class T>
T readIfExists(TableCell& cell) {
    return cell.exists() ? cell.as<T>() : T();
}
inline float readIntAsFloat(TableCell& cell) {
    return static_cast<float>(cell.as<std::int32_t>());
}
/// Reads the name of a file or folder. If the cell is empty, the name is the row's id.
inline std::string readNameOrId(TableCell& cell) {
    return cell.nameOrId();
}

/// A column of a row, see ConfigRow.
template <class T>
class Column {
public:
    using ReadFunction = T (*)(TableCell& cell);

    Column(const ConfigRow* row, const char* name, ReadFunction read = &readCell<T>)
        : Column(row, name, {}, read) {}
    Column(const ConfigRow* row, const char* name, std::optional<std::int32_t> elementIndex,
           ReadFunction read = &readCell<T>)
        : row(row), name(name), read(read), elementIndex(elementIndex) {}

    const T& operator()() const {
        if (!isCached) [[unlikely]]
            readAndCache();
        return value;
    }

private:
    void readAndCache() const {
        const TableCell columnCell(*row, name);
        TableCell cell = elementIndex ? columnCell[*elementIndex] : columnCell;
        value = read(cell);
        isCached = cell.canBeCached();
    }

    const ConfigRow* row;
    const char* name;
    ReadFunction read;
    std::optional<std::int32_t> elementIndex;
    mutable bool isCached = false;
    mutable T value{};
};

/// A column that contains a list, for example with one value for each action of a skill. `step` is the index
/// in that list, counted from 1.
template <class T>
class ListColumn {
public:
    ListColumn(const ConfigRow* row, const char* name, typename Column<T>::ReadFunction read = &readCell<T>)
        : row(row), name(name), read(read) {}

    const T& operator()(std::int32_t step) const {
        return elements.try_emplace(step, row, name, step, read).first->second();
    }

private:
    const ConfigRow* row;
    const char* name;
    typename Column<T>::ReadFunction read;
    mutable std::unordered_map<std::int32_t, Column<T>> elements;
};

/// The views of a table that have been created so far, by the ids of their rows. They are never removed.
template <class View, class Id = std::int32_t>
using RowViews = std::unordered_map<Id, std::shared_ptr<View>>;

/// Returns the view of the row `id`. The first call creates it, even if the table has no such row.
template <class View, class Id>
std::shared_ptr<View> findOrCreateRowView(RowViews<View, Id>& views, const Id& id) {
    const auto existingView = views.find(id);
    return existingView != views.end() ? existingView->second
                                       : views.emplace(id, engine::make<View>(id)).first->second;
}

template <class T>
struct IsList : std::false_type {};
template <class T>
struct IsList<std::vector<T>> : std::true_type {};

template <class T>
T TableCell::as() const {
    if constexpr (std::is_same_v<T, std::int32_t>) {
        return LuaConfigUtil::getConfigInt(path);
    } else if constexpr (std::is_same_v<T, std::int64_t>) {
        return LuaConfigUtil::getConfigLong(path);
    } else if constexpr (std::is_same_v<T, float>) {
        return LuaConfigUtil::getConfigFloat(path);
    } else if constexpr (std::is_same_v<T, std::string>) {
        return LuaConfigUtil::getConfigString(path);
    } else if constexpr (std::is_same_v<T, bool>) {
        return LuaConfigUtil::getConfigInt(path) == 1;
    } else if constexpr (std::is_same_v<T, engine::Vector3>) {
        return {(*this)[1].as<float>(), (*this)[2].as<float>(), (*this)[3].as<float>()};
    } else if constexpr (std::is_same_v<T, engine::Rotation>) {
        return engine::Rotation::fromEuler(as<engine::Vector3>());
    } else {
        static_assert(IsList<T>(), "No cell holds this type, so the column needs a function that reads it");
        T list;
        const std::int32_t count = length();
        for (std::int32_t i = 1; i <= count; ++i) list.push_back((*this)[i].as<typename T::value_type>());
        return list;
    }
}

}  // namespace client
