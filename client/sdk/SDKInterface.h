#pragma once

#include "client/sdk/SDKPlatform.h"
#include "engine/core/Handle.h"
#include "engine/core/Json.h"
#include "engine/core/Value.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace client {

class LoadRequest;

/// The only connection between the client's C++ code and the platform's SDK on the phone's Java side.
///
/// To the SDK: the client calls methods of the Android activity by name and doesn't wait for an answer. On
/// other systems, and if the distribution channel has no SDK, nothing is called. A failed call throws a
/// JavaError, except where the game can do without the call.
///
/// From the SDK: the Java side sends texts to functions of the scene object "SDKInterface", which exists
/// until the process ends. Main thread only.
class SDKInterface final : public engine::Component {
public:
    /// The text of "sdkConfig.txt", the file with the settings of the distribution channel. Empty if there is
    /// no such file.
    static const std::string& SdkConfig() { return sdkConfig; }
    static void SdkConfig(const std::string& settings);

    /// Creates the only object of this class. Later calls do nothing.
    static void Create();
    /// Null before Create() was called.
    static const engine::Handle<SDKInterface>& Instance() { return instance; }

    /// Calls a method of the Java side. The log only gets its name, because the arguments may contain tokens.
    static void CallSDKInterface(const std::string& methodName, const std::vector<engine::Value>& param = {});
    static void CallChannelFunc(const std::string& funcName) { CallSDKInterface(funcName); }

    static void Init() { CallSDKInterface("Init"); }
    /// The SDK asks the player whether to leave the game.
    static void Exit();

    // The account. Logins and logouts are answered by messages, see SDKMessageHandle.

    static void Login(const std::optional<std::string>& platform = {});
    static void LoginOut() { CallSDKInterface("LoginOut"); }
    static void comPelLoginOut() { CallSDKInterface("loginout"); }
    /// After the login, this passes the account data from the centre server to the SDK.
    void OnLoginResponse(const std::string& access_token, const std::string& user_id,
                         const std::string& unique_id);
    void initUserInfo(const std::string& json) { CallSDKInterface("initUserInfo", {json}); }

    // Windows of the SDK.

    static void ShowCenter() { CallSDKInterface("ShowCenter"); }
    void OpenUserCenter();
    void ShowService();
    static void OpenPrivacyPolicy() { callIfSdkHasMethod("OpenPrivacyPolicy"); }
    void showShareDialog() { callIfSdkHasMethod("showShareDialog"); }
    static void PopupDialog(const std::string& title, const std::string& content) {
        CallSDKInterface("PopupDialog", {title + " " + content});
    }

    // Features of the phone.

    /// The Java side answers with a call of ScreenHight().
    static void GetDeviceNotchHigh() { CallSDKInterface("GetScreenHight"); }
    /// Lets the player pick a picture, which then arrives as the event "SELECT_FILE".
    static void OpenAlbum() { callIfSdkHasMethod("OpenAlbum"); }
    static void copyToClipboard(const std::string& text) { CallSDKInterface("setClipboard", {text}); }
    static void ShieldPush(bool isShield);
    static void NightPushEnable(bool on) { callIfSdkHasMethod("NightPushEnable", {on}); }
    /// Does nothing, because no distribution channel has an app store to open yet.
    static void TurnToAppStore() {}

    static void onBeginSpeaking() { CallSDKInterface("onBeginSpeaking"); }
    static void onStopSpeaking() { CallSDKInterface("onStopSpeaking"); }
    /// The latest recording of the player's voice, compressed with gzip. Empty if there is no recording.
    static std::optional<engine::Bytes> GetAudioByte();

    // Purchases. The scripts name the goods, the centre server creates an order, and the SDK lets the player
    // pay for it. Without an SDK, the centre server treats the order as paid.

    void PointOut(std::int32_t goldNum, float money, std::int32_t money_type = 1, std::int32_t conf_id = 1,
                  const std::string& goodsName = "星辰");
    /// Requests an order from the centre server. The SDK gets `extParam` together with the order.
    void GetOrderId(const std::string& extParam, const engine::Json::Members& data);
    static void PointOut(const std::string& param) { CallSDKInterface("Pay", {param}); }
    void SendRechargeCallbackToSDK(const std::string& order_id, float money, const std::string& good_name,
                                   std::int32_t amount, std::int32_t balance);
    /// Notifies the centre server that an order was paid. `msg` is an address with a query. The game may have
    /// restarted since the purchase began, so writeServerSignToLog() stores in a file which game server the
    /// purchase belongs to.
    void SendMsgToPhp(const std::string& msg);
    static void writeServerSignToLog();
    static void RemoveServerLog();

    // Reports about the role. The texts of the first four come from RoleReport.h.

    static void UpdatePlayerInfo();
    static void CreateRole(const std::string& roleInfo);
    static void UpdateLevel(std::int32_t level);
    static void ServerLogin();
    void RenewRoleName(const std::string& newRoleName) { CallSDKInterface("RenewRoleName", {newRoleName}); }

    static void onEnterGame() { callIfSdkHasMethod("EnterGame"); }
    static void onNewbieGuide() { callIfSdkHasMethod("NewbieGuide"); }
    static void onVipLevelUp(std::int32_t lv) { callIfSdkHasMethod("VipLevelUp", {lv}); }
    static void onGoldArrive(std::int32_t gold) { callIfSdkHasMethod("GoldArrive", {gold}); }

    static void SubmitGiftCode(const std::string& giftCode);
    static void SubmitUserOnlineTime(std::int64_t userOnlineTime, std::int64_t totalOnlineTime);
    static void AcceptTaskMission(const std::string& taskID) {
        CallSDKInterface("AcceptTaskMission", {taskID});
    }
    static void SubmitTaskMission(const std::string& taskID) {
        CallSDKInterface("SubmitTaskMission", {taskID});
    }
    static void UseItem(const std::string& amounts, std::int64_t itemID);
    static void BuyItem(const std::string& amounts, std::int64_t itemID);
    static void GetGold(const std::string& amounts) { CallSDKInterface("GetGold", {amounts}); }

    /// Sends an analytics event, see C_GameReported.
    static void submitOrdinaryEventsData(const std::string& eventType,
                                         const std::optional<std::string>& jsonInfo);

    // The Java side calls these functions by their names. Its texts may arrive late, twice or damaged.

    void OnMessage(const std::string& msg);
    /// Receives the width of the display's notch in pixels. The SDK calls it a height.
    void ScreenHight(const std::string& notchHigh);
    /// Receives a record of the device, and sends it on to the centre server if its "location" is a
    /// ReportType up to SDK_LOGIN_COMPLETE.
    void SendPhoneData(const std::string& param);
    void OnOpenAlbum(const std::string& str);
    void acceptADVID(const std::string& msg);

    /// True if there is a platform SDK. It shows its own login, and reports when the player has logged out.
    static bool IsNeedSDKBackShowLogin() { return SDKPlatform::CUR_PLATFORM != nosdk; }

    // Each of these lists is for one special behaviour of the client, and contains the values of
    // ServerConfig::market that need it. So far, all lists are empty.
    static inline std::vector<std::int32_t> aSSetRate, needLoginOut, needCenterMarket, vekDontUpdateLevel;
    static bool IsASRate() { return isCurrentMarketIn(aSSetRate); }
    static bool IsNeedLoginOut() { return isCurrentMarketIn(needLoginOut); }
    static bool IsNeedShowCenter() { return isCurrentMarketIn(needCenterMarket); }

    static inline bool IsCreateRole = false;   ///< true for a new role until the SDK is notified of it
    static inline std::string CreateRoleTime;  ///< when the role was created, in Unix seconds
    static inline std::string zorUrl;          ///< the latest address that SendMsgToPhp() has requested

    // Only scripts read these.
    static inline std::string sdkConfigVersion;  ///< "ShowVersion" from "sdkConfig.txt"
    static inline bool IsDontNeedEffect = false;
    static inline std::string openId;
    std::string message;
    std::string advChnnelID;  ///< id of the advertisement through which the player found the game

protected:
    /// Handles the back key. After a press, the key is ignored for a short time, because Android can report
    /// one press several times.
    void onFixedStep() override;

private:
    static void callIfSdkHasMethod(const std::string& methodName,
                                   const std::vector<engine::Value>& param = {});
    static bool isCurrentMarketIn(const std::vector<std::int32_t>& markets);

    void loadServerComplete(const std::string& text, const engine::Value& paramObj);
    void loadServerError(const std::string& text, const engine::Value& paramObj);
    static void testEditorRecharge(const std::string& orderId);
    void SendComplete(LoadRequest& request, const engine::Value& paramObj);
    static std::string serverLogPath();

    static inline engine::Handle<SDKInterface> instance;
    static inline std::string sdkConfig;
    static inline bool canCallJava = false;

    std::int32_t ignoredBackKeySteps =
        0;  // for how many further calls of onFixedStep() the back key is ignored
};

}  // namespace client
