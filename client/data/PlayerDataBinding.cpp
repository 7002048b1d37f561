#include "client/data/ConstructionData.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/data/VecData.h"
#include "client/data/VipData.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindPlayerData(const engine::script::Module& module) {
    module.bindClass<PlayerData>("PlayerData")
        .function<&PlayerData::getInstance>("getInstance")
        .method<&PlayerData::dispose>("dispose")
        .getter<&PlayerData::data>("data")
        .getter<&PlayerData::vipData>("vipData")
        .getter<&PlayerData::constructionData>("constructionData")
        .readOnlyField<&PlayerData::funcOpenData>("funcOpenData")
        .readOnlyField<&PlayerData::phpData>("phpData")
        .method<&PlayerData::getSettingValue>("getSettingValue")
        .method<&PlayerData::setSettingValue>("setSettingValue")
        .field<&PlayerData::uiShowState>("uiShowState")
        .property<std::int64_t, &PlayerData::selectedId, &PlayerData::selectedId>("selectedId")
        .field<&PlayerData::openServerDays>("openServerDays")
        .field<&PlayerData::isKuaFuOpen>("isKuaFuOpen")
        .field<&PlayerData::pid>("pid")
        .field<&PlayerData::login_token>("login_token")
        .field<&PlayerData::appkey>("appkey")
        .field<&PlayerData::appsecret>("appsecret")
        .field<&PlayerData::appid>("appid")
        .field<&PlayerData::appcid>("appcid")
        .field<&PlayerData::push_token>("push_token")
        .field<&PlayerData::gid>("gid")
        .field<&PlayerData::age>("age")
        .field<&PlayerData::isVerify>("isVerify")
        .field<&PlayerData::kuafuServer>("kuafuServer")
        .field<&PlayerData::kuafuPort>("kuafuPort")
        .field<&PlayerData::kuafuSession>("kuafuSession")
        .field<&PlayerData::kuafuAccount>("kuafuAccount")
        .field<&PlayerData::serverData>("serverData");

    const engine::script::Module playerDataModule(module, "PlayerData");
    playerDataModule.bindClass<VipData>("VipData")
        .function<&VipData::getVipLv>("getVipLv")
        .field<&VipData::viplv>("viplv")
        .field<&VipData::vipType>("vipType");
}

void bindVecData(const engine::script::Module& module) {
    module.bindClass<VecData>("VecData")
        .constructors<VecData(float, float, float, float)>()
        .field<&VecData::sx>("sx")
        .field<&VecData::sy>("sy")
        .field<&VecData::sz>("sz")
        .field<&VecData::sw>("sw");
}

}  // namespace client
