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

/// Functions that the core offers to the scripts, and those with which it stores its own files.
class LuaUtil : public engine::Permanent {
public:
    // Files, for the core alone, from any thread. Text files begin with a byte-order mark.

    /// Makes the folder for this file, with its parents.
    static void createDirectory(const std::string& filePath);
    /// `path` is below the local resource root unless it is a full one.
    static bool checkLocalFileExists(const std::string& path, bool isFullPath);

    /// Stores a file. The old one stays until the new one is complete. If that fails, there is a warning in
    /// the log and the answer is false: the caller must not record the file as stored.
    static bool saveFileToLocale(const std::string& path, std::string_view bytes);
    /// With checkCreate a file that is there already stays as it is; that counts as success.
    static bool saveFileToLocale(const std::string& path, std::string_view text, bool checkCreate);
    static bool saveFileToLocale(const std::string& path, const std::vector<std::string>& lines);

    static void deleteFile(const std::string& path);
    /// None when there is no such file.
    static std::optional<std::string> ReadLocalFile(const std::string& path);

    /// Turns a number of bytes, or of bits with isBit, into megabytes with two decimals: "1.50".
    static std::string toSizeM(std::int64_t size, bool isBit);

    // Messages of the game servers. Scripts encode and decode the bodies themselves. Main thread only, like
    // all that follows.

    /// From now on each packet of that number calls luaFun(ltable, packet). A script class, which is a table
    /// with a "classname", has one handler for a number: a new function takes the place of its old one. With
    /// disVn the core's own listeners don't get the packet.
    static void addLuaMsg(std::int32_t msgid, const engine::script::Table& ltable,
                          const engine::script::Function& luaFun, bool disVn);
    /// The same for a function that is looked up in the table by its name at each packet. Ignored if the
    /// number already has a handler of that name.
    static void addLuaMsg(std::int32_t msgid, const engine::script::Table& ltable, const std::string& funName,
                          bool disVn);
    /// Null when nobody ever registered for that number.
    static LuaMsgList* getLusMsgOperate(std::int32_t msgid);

    /// Sends the message in ProtolBuffer. Below 2, socketType means the main socket. If sending fails there,
    /// the message is sent again after the reconnect.
    static void sendSocket(std::int32_t socketType);
    /// Decodes a message as it came from a server; null if there are no bytes.
    static std::shared_ptr<MsgPacket> decodeProtoBufByteArray(std::string_view bytes);

    /// Both lead back to the login: relogin() at the player's wish, with a logout from the SDK, and
    /// reconnectLoginOut() after the connection was lost.
    static void relogin();
    static void reconnectLoginOut();

    /// Asks the centre server for all servers. The answer is the event "LuaUtil_OnRequestServerListBack".
    static void requestAllServerList();
    /// The latest list as the centre server gave it; none before the first.
    static const std::optional<std::string>& getServerListStr() { return _serverListStr; }
    static void setServerListStr(std::string text) { _serverListStr = std::move(text); }
    /// Tells the player that the server list can't be loaded.
    static void openLoadTips();

    /// Asks for the address of the picture that this role shows in place of its portrait; none if it has
    /// none. If the server refuses, the player reads why, and completeFun isn't called.
    static void GetCustomHeadIcon(const std::string& roleId,
                                  const engine::Callback<void(const engine::Value& address)>& completeFun);

    /// Only stores that the player has been asked for a review. No window asks him yet.
    static void ShowReviewView();

    /// Runs the command of this number. LuaCommands.cpp names the tables. An unknown number does nothing.
    static engine::Value setValue(std::int32_t code, const engine::Value& value);

private:
    static void OnRequestServerListBack(const std::string& text, const engine::Value& param);

    static inline std::optional<std::string> _serverListStr;
};

}  // namespace client
