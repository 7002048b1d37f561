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

/// The one door between the core and the platform's SDK, which lives on the phone's Java side: login,
/// payment, reports, share, album and voice.
///
/// Outwards the core calls methods of the host activity by name and waits for no answer. Off Android, and
/// where the channel settings name no SDK, nothing is called. A failing call throws a JavaError, except where
/// the game can do without it.
///
/// Inwards the Java side sends texts to functions of the scene object "SDKInterface", which lives until the
/// end. Main thread only.
class SDKInterface final : public engine::Component {
public:
    /// The text of "sdkConfig.txt"; empty without one. It also decides whether the Java side may be called.
    static const std::string& SdkConfig() { return sdkConfig; }
    static void SdkConfig(const std::string& settings);

    /// Builds the bridge, the first time that it is called.
    static void Create();
    /// None before Create().
    static const engine::Handle<SDKInterface>& Instance() { return instance; }

    /// The log gets the name alone, since arguments may hold tokens.
    static void CallSDKInterface(const std::string& methodName, const std::vector<engine::Value>& param = {});
    static void CallChannelFunc(const std::string& funcName) { CallSDKInterface(funcName); }

    static void Init() { CallSDKInterface("Init"); }
    /// The SDK asks the player whether to leave the game.
    static void Exit();

    // The account. Logins and logouts are answered by messages, see SDKMessageHandle.

    static void Login(const std::optional<std::string>& platform = {});
    static void LoginOut() { CallSDKInterface("LoginOut"); }
    static void comPelLoginOut() { CallSDKInterface("loginout"); }
    /// Hands the centre server's answer to the login on to the SDK.
    void OnLoginResponse(const std::string& access_token, const std::string& user_id,
                         const std::string& unique_id);
    void initUserInfo(const std::string& json) { CallSDKInterface("initUserInfo", {json}); }

    // Windows of the SDK.

    static void ShowCenter() { CallSDKInterface("ShowCenter"); }
    void OpenUserCenter();
    void ShowService();
    static void OpenPrivacyPolicy() { callIfPossible("OpenPrivacyPolicy"); }
    void showShareDialog() { callIfPossible("showShareDialog"); }
    static void PopupDialog(const std::string& title, const std::string& content) {
        CallSDKInterface("PopupDialog", {title + " " + content});
    }

    // The phone.

    /// Answered by ScreenHight().
    static void GetDeviceNotchHigh() { CallSDKInterface("GetScreenHight"); }
    /// The picked picture comes as the event "SELECT_FILE".
    static void OpenAlbum() { callIfPossible("OpenAlbum"); }
    static void copyToClipboard(const std::string& text) { CallSDKInterface("setClipboard", {text}); }
    static void ShieldPush(bool isShield);
    static void NightPushEnable(bool val) { callIfPossible("NightPushEnable", {val}); }
    /// No channel has a store to open yet.
    static void TurnToAppStore() {}

    static void onBeginSpeaking() { CallSDKInterface("onBeginSpeaking"); }
    static void onStopSpeaking() { CallSDKInterface("onStopSpeaking"); }
    /// What the player said, packed with gzip; none when there is nothing.
    static std::optional<engine::Bytes> GetAudioByte();

    // A purchase: the scripts name the goods, the centre server makes an order of them, and the SDK has it
    // paid. Without an SDK the centre server takes it as paid.

    void PointOut(std::int32_t goldNum, float money, std::int32_t money_type = 1, std::int32_t conf_id = 1,
                  const std::string& goodsName = "星辰");
    /// The SDK gets `extParam` together with the order.
    void GetOrderId(const std::string& extParam, const engine::Json::Members& data);
    static void PointOut(const std::string& param) { CallSDKInterface("Pay", {param}); }
    void SendRechargeCallbackToSDK(const std::string& order_id, float money, const std::string& good_name,
                                   std::int32_t amount, std::int32_t balance);
    /// Reports to the centre server that an order has been paid later. `msg` is an address with a query. The
    /// file of writeServerSignToLog() says on which game server the purchase began.
    void SendMsgToPhp(const std::string& msg);
    static void writeServerSignToLog();
    static void RemoveServerLog();

    // Reports about the role. Texts with blanks between the values, in the order that each channel wants.

    static void UpdatePlayerInfo();
    static void CreateRole(const std::string& roleInfo);
    static void UpdateLevel(std::int32_t level);
    static void ServerLogin();
    void RenewRoleName(const std::string& newRoleName) { CallSDKInterface("RenewRoleName", {newRoleName}); }

    static void onEnterGame() { callIfPossible("EnterGame"); }
    static void onNewbieGuide() { callIfPossible("NewbieGuide"); }
    static void onVipLevelUp(std::int32_t lv) { callIfPossible("VipLevelUp", {lv}); }
    static void onGoldArrive(std::int32_t gold) { callIfPossible("GoldArrive", {gold}); }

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

    /// An event of the operators' statistics, see C_GameReported.
    static void submitOrdinaryEventsData(const std::string& eventType,
                                         const std::optional<std::string>& jsonInfo);

    // What the Java side calls, by these names. Its texts may come late, twice or broken.

    void OnMessage(const std::string& msg);
    /// The height of the notch in pixels.
    void ScreenHight(const std::string& notchHigh);
    /// A record for the centre server.
    void SendPhoneData(const std::string& param);
    void OnOpenAlbum(const std::string& str);
    void acceptADVID(const std::string& msg);

    /// True with a platform SDK. It shows its own login, and reports when the player has left the account.
    static bool IsNeedSDKBackShowLogin() { return SDKPlatform::CUR_PLATFORM != nosdk; }

    // Markets that are treated differently. There are none so far.
    static inline std::vector<std::int32_t> aSSetRate, needLoginOut, needCenterMarket, vekDontUpdateLevel;
    static bool IsASRate() { return isMarketIn(aSSetRate); }
    static bool IsNeedLoginOut() { return isMarketIn(needLoginOut); }
    static bool IsNeedShowCenter() { return isMarketIn(needCenterMarket); }

    static inline bool IsCreateRole = false;   ///< the role is new, and this isn't reported yet
    static inline std::string CreateRoleTime;  ///< Unix time in seconds, as far as it is known
    static inline std::string zorUrl;          ///< the last address of SendMsgToPhp()

    // Only scripts read these.
    static inline std::string sdkConfigVersion;  ///< "ShowVersion" of the channel settings
    static inline bool IsDontNeedEffect = false;
    static inline std::string openId;
    std::string message;
    std::string advChnnelID;  ///< of the advertisement that brought the player

protected:
    /// Handles the back key. Android can report one press several times.
    void onFixedStep() override;

private:
    static void callIfPossible(const std::string& methodName, const std::vector<engine::Value>& param = {});
    static bool isMarketIn(const std::vector<std::int32_t>& markets);

    void loadServerComplete(const std::string& text, const engine::Value& paramObj);
    void loadServerError(const std::string& text, const engine::Value& paramObj);
    static void testEditorRecharge(const std::string& orderId);
    void SendComplete(LoadRequest& lr, const engine::Value& paramObj);
    static std::string serverLogPath();

    static inline engine::Handle<SDKInterface> instance;
    static inline std::string sdkConfig;
    static inline bool canCallJava = false;

    std::int32_t count = 0;  // fixed steps for which the back key isn't looked at
};

}  // namespace client
