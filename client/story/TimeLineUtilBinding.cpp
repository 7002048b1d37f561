#include "client/story/TimeLineUtil.h"
#include "client/ui/controls/UIComponent.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

void bindTimeLineUtil(const engine::script::Module& module) {
    using Util = TimeLineUtil;
    module.bindClass<Util>("TimeLineUtil")
        .function<&Util::getInstance>("getInstance")
        .method<&Util::Init>("Init")
        .method<static_cast<void (Util::*)(const std::string&, const Util::ObjectHandle&)>(
                    &Util::SetComponents),
                static_cast<void (Util::*)(const std::string&, const std::shared_ptr<UIComponent>&)>(
                    &Util::SetComponents)>("SetComponents")
        .method<&Util::ChangePlayable>("ChangePlayable")
        .method<&Util::SetBinding>("SetBinding")
        .method<&Util::SetReferenceValue>("SetReferenceValue")
        .method<&Util::Play>("Play")
        .method<&Util::PauseTimeLine>("PauseTimeLine")
        .method<&Util::Resume>("Resume")
        .method<&Util::SkipTimeLine>("SkipTimeLine")
        .method<&Util::StopTimeLine>("StopTimeLine")
        .method<&Util::dispose>("dispose")
        .field<&Util::gameMode>("gameMode")
        .field<&Util::playState>("playState")
        .field<&Util::bindCompDic>("bindCompDic")
        .field<&Util::bindUICompDic>("bindUICompDic")
        .field<&Util::autoNext>("autoNext")
        .field<&Util::speed>("speed");
}

}  // namespace client
