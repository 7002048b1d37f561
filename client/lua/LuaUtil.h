#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {
class Value;
namespace script {
class Function;
class Table;
}  // namespace script
}  // namespace engine

namespace client {

class LuaMsgList;
class MsgPacket;

/// Functions that the client offers to the scripts, and functions with which it stores its own files.
class LuaUtil : public engine::Permanent {
public:
    // Functions for files. Any thread may call them, but scripts can't. Text files get a byte-order mark.

    /// Creates the folder of this file, with all its parent folders.
    static void createDirectory(const std::string& filePath);
    /// `path` is relative to the local resource folder, unless isFullPath is true.
    static bool checkLocalFileExists(const std::string& path, bool isFullPath);

    /// Stores a file. The old one stays until the new one is complete. If that fails, this logs a warning and
    /// returns false: the caller must not record the file as stored.
    static bool saveFileToLocale(const std::string& path, std::string_view bytes);
    /// If checkCreate is true and the file already exists, it stays as it is, and this returns true.
    static bool saveFileToLocale(const std::string& path, std::string_view text, bool checkCreate);
    static bool saveFileToLocale(const std::string& path, const std::vector<std::string>& lines);

    static void deleteFile(const std::string& path);
    /// The file's text, or std::nullopt if there is no such file.
    static std::optional<std::string> ReadLocalFile(const std::string& path);

    /// Converts a size in bytes, or in bits if isBit is true, to megabytes with two decimals: "1.50".
    static std::string toSizeM(std::int64_t size, bool isBit);

    // Functions for messages of the game servers. Scripts encode and decode the bodies themselves. From here
    // on, all functions are for the main thread only.

    /// Registers a handler: each packet with the number `msgid` calls luaFun(ltable, packet). `ltable` needs
    /// a "classname". For each number, tables with the same "classname" have only one handler: a new function
    /// replaces the old one. Does nothing if the number already has this function, even with another table.
    /// If disVn is true, the client's C++ listeners don't get the packet.
    static void addLuaMsg(std::int32_t msgid, const engine::script::Table& ltable,
                          const engine::script::Function& luaFun, bool disVn);
    /// Registers a handler by the name of its function, which is looked up in the table for each packet. Does
    /// nothing if the number already has a handler with this name.
    static void addLuaMsg(std::int32_t msgid, const engine::script::Table& ltable, const std::string& funName,
                          bool disVn);
    /// The handlers for this message number, or null if there have never been any.
    static LuaMsgList* getLusMsgOperate(std::int32_t msgid);

    /// Sends the message that is stored in the class ProtolBuffer. `socketType` is the number of a
    /// connection. Numbers below 2 mean the game server. If the connection to the game server breaks
    /// meanwhile, a message with a body is sent again after the reconnect.
    static void sendSocket(std::int32_t socketType);
    /// Decodes a message as it came from a server; null if there are no bytes.
    static std::shared_ptr<MsgPacket> decodeProtoBufByteArray(std::string_view bytes);

    /// Both functions bring the player back to the login. Only relogin() also logs him out of the SDK.
    static void relogin();
    static void reconnectLoginOut();

    /// The event "LuaUtil_OnRequestServerListBack" reports the arrival of the list.
    static void requestAllServerList();
    /// The latest server list; std::nullopt before the first one. After requestAllServerList(), it is still
    /// encrypted if the centre server encrypts its answers.
    static const std::optional<std::string>& getServerListStr() { return _serverListStr; }
    static void setServerListStr(std::string text) { _serverListStr = std::move(text); }
    /// Tells the player that the server list can't be loaded.
    static void openLoadTips();

    /// Requests the address of the picture that replaces this role's portrait. completeFun gets an empty
    /// Value if there is none, and isn't called if the request fails. If the server refuses, the player sees
    /// why.
    static void GetCustomHeadIcon(const std::string& roleId,
                                  const engine::Callback<void(const engine::Value& address)>& completeFun);

    /// Only stores that the player was asked to review the game. There is no window yet that asks him.
    static void ShowReviewView();

    /// Runs the command with this number, see LuaCommand. Does nothing if there is no such command.
    static engine::Value setValue(std::int32_t code, const engine::Value& value);

private:
    static void OnRequestServerListBack(const std::string& text, const engine::Value& param);

    static inline std::optional<std::string> _serverListStr;
};

}  // namespace client
