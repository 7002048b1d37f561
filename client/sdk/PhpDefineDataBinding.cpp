#include "client/sdk/PhpDefineData.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

void bindPhpDefineData(const engine::script::Module& module) {
    module.bindClass<PhpDefineData>("PhpDefineData")
        .method<&PhpDefineData::initDefaultData>("initDefaultData")
        .method<&PhpDefineData::decodeFromServer>("decodeFromServer")
        .field<&PhpDefineData::bPhpDataInit>("bPhpDataInit")
        .field<&PhpDefineData::bResPathInit>("bResPathInit")
        .field<&PhpDefineData::bTishenServer>("bTishenServer")
        .field<&PhpDefineData::tishenServerAesPw>("tishenServerAesPw")
        .getter<&PhpDefineData::color>("color")
        .method<&PhpDefineData::setColorStr>("setColorStr")
        .field<&PhpDefineData::hue>("hue")
        .field<&PhpDefineData::saturation>("saturation")
        .field<&PhpDefineData::bright>("bright")
        .field<&PhpDefineData::no_func_open_tips>("no_func_open_tips")
        .field<&PhpDefineData::game_name_bg>("game_name_bg")
        .field<&PhpDefineData::login_bg>("login_bg")
        .field<&PhpDefineData::sdk_login_bg>("sdk_login_bg")
        .field<&PhpDefineData::loading_screens>("loading_screens")
        .field<&PhpDefineData::config_replace>("config_replace")
        .field<&PhpDefineData::recharge_style>("recharge_style")
        .field<&PhpDefineData::recharge_items>("recharge_items")
        .method<&PhpDefineData::getRechargeItemsStr>("getRechargeItemsStr");
}

}  // namespace client
