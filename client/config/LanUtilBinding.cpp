#include "client/config/LanUtil.h"
#include "engine/script/List.h"

namespace client {

void bindLanUtil(const engine::script::Module& module) {
    using Text = const std::string&;
    module.bindClass<LanUtil>("LanUtil")
        .function<static_cast<std::string (*)(std::int32_t)>(&LanUtil::getValue),
                  static_cast<std::string (*)(Text)>(&LanUtil::getValue)>("getValue")
        .function<static_cast<std::string (*)(const std::vector<std::string>&)>(&LanUtil::formateStr),
                  static_cast<std::string (*)(Text, const engine::OrderedMap<std::string, engine::Value>&)>(
                      &LanUtil::formateStr),
                  static_cast<std::string (*)(Text, const engine::OrderedMap<std::string, std::string>&)>(
                      &LanUtil::formateStr),
                  static_cast<std::string (*)(Text, const engine::ValueList&)>(&LanUtil::formateStr)>(
            "formateStr")
        .function<&LanUtil::StringProfile>("StringProfile")
        .function<&LanUtil::replaceStr>("replaceStr")
        .function<&LanUtil::getStrLen>("getStrLen")
        .function<&LanUtil::isNumber>("isNumber")
        .function<&LanUtil::decodeSdkString>("decodeSdkString")
        .function<&LanUtil::copyToClipboard>("copyToClipboard")
        .function<[](Text str, std::optional<std::int32_t> type) {
            return LanUtil::getFilterStr(str, type.value_or(0));
        }>("getFilterStr")
        .function<&LanUtil::isIncludeInvalidWord>("isIncludeInvalidWord")
        .function<&LanUtil::isIncludeInvalidName>("isIncludeInvalidName")
        .function<&LanUtil::printStackTrace>("printStackTrace")
        .function<&LanUtil::returnLoadResByUrl>("returnLoadResByUrl")
        .function<&LanUtil::systemGcCollect>("systemGcCollect")
        .function<&LanUtil::luaGcCollect>("luaGcCollect");
}

}  // namespace client
