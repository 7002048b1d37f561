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

/// What the core offers to the scripts, and the files that it keeps for itself.
class LuaUtil : public engine::Permanent {
public:
    // Files, for the core alone, from any thread. Text files begin with a byte-order mark.

    /// The folder that holds this file, with its parents.
    static void createDirectory(const std::string& filePath);
    /// `path` is below the local resource root unless it is a full one.
    static bool checkLocalFileExists(const std::string& path, bool isFullPath);

    /// Everything that stores a file comes through here. The old file stays until the new one is complete. A
    /// failure is a warning in the log and the answer false: what is not on the disk must not be recorded as
    /// stored.
    static bool saveFileToLocale(const std::string& path, std::string_view bytes);
    /// With checkCreate a file that is there already stays as it is; that counts as success.
    static bool saveFileToLocale(const std::string& path, std::string_view text, bool checkCreate);
    static bool saveFileToLocale(const std::string& path, const std::vector<std::string>& lines);

    static void deleteFile(const std::string& path);
    /// None when there is no such file.
    static std::optional<std::string> ReadLocalFile(const std::string& path);

    /// Megabytes with two decimals: "1.50". With isBit the count is of bits.
    static std::string toSizeM(std::int64_t size, bool isBit);

    // Messages of the game servers. Scripts encode and decode the bodies themselves. Main thread only, like
    // all that follows.

    /// From now on each packet of that number calls luaFun(ltable, packet). A script class, which is a table
    /// with a "classname", has one handler for a number: a new function takes the place of its old one. With
    /// disVn the core doesn't hear of the packet.
    static void addLuaMsg(std::int32_t msgid, const engine::script::Table& ltable,
                          const engine::script::Function& luaFun, bool disVn);
    /// The same for a function of the table that is looked up at each packet. A name is taken once for a
    /// number.
    static void addLuaMsg(std::int32_t msgid, const engine::script::Table& ltable, const std::string& funName,
                          bool disVn);
    /// Null when nobody ever registered for that number.
    static LuaMsgList* getLusMsgOperate(std::int32_t msgid);

    /// Sends what lies in ProtolBuffer; below 2 on the main socket. What a broken line didn't take is sent
    /// again after the next login.
    static void sendSocket(std::int32_t socketType);
    /// Reads a frame as it came from a server; null for an empty one.
    static std::shared_ptr<MsgPacket> decodeProtoBufByteArray(std::string_view bytes);

    /// Back to the login: at the player's wish, and after a reconnect that failed.
    static void relogin();
    static void reconnectLoginOut();

    /// Asks the centre server for all servers. The answer is the event "LuaUtil_OnRequestServerListBack".
    static void requestAllServerList();
    /// The latest list as the centre server gave it; none before the first.
    static const std::optional<std::string>& getServerListStr() { return _serverListStr; }
    static void setServerListStr(std::string text) { _serverListStr = std::move(text); }
    /// Tells that there is none.
    static void openLoadTips();

    /// The address of the picture that this role shows in place of its portrait, or none. A refusal is told
    /// to the player, and then nothing is called.
    static void GetCustomHeadIcon(const std::string& roleId,
                                  const engine::Callback<void(const engine::Value& address)>& completeFun);

    /// Remembers that the player has been asked for a review. Nobody is asked yet.
    static void ShowReviewView();

    /// Commands by number, in the tables that LuaCommands.cpp names. One that doesn't exist does nothing.
    static engine::Value setValue(std::int32_t code, const engine::Value& value);

private:
    static void OnRequestServerListBack(const std::string& text, const engine::Value& param);

    static inline std::optional<std::string> _serverListStr;
};

}  // namespace client
