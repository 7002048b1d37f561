#include "client/core/TimeTransform.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindTimeTransform(const engine::script::Module& module) {
    module.bindClass<TimeTransform>("TimeTransform")
        .function<&TimeTransform::getInstance>("getInstance")
        .method<static_cast<std::string (TimeTransform::*)(std::int32_t, std::int32_t, const std::string&)
                                const>(&TimeTransform::secondFill),
                static_cast<std::string (TimeTransform::*)(
                    const std::string&, std::int32_t, const std::string&) const>(&TimeTransform::secondFill)>(
            "secondFill")
        .method<&TimeTransform::transSeconds6>("transSeconds6")
        .method<&TimeTransform::transSeconds9>("transSeconds9")
        .method<&TimeTransform::transSeconds4>("transSeconds4")
        .method<&TimeTransform::transSeconds1>("transSeconds1")
        .method<&TimeTransform::transSeconds15>("transSeconds15")
        .method<&TimeTransform::transSeconds17>("transSeconds17")
        .method<&TimeTransform::transSeconds3>("transSeconds3")
        .method<&TimeTransform::transSeconds12>("transSeconds12")
        .method<&TimeTransform::transSeconds11>("transSeconds11")
        .method<&TimeTransform::transTimeLeft>("transTimeLeft")
        .method<&TimeTransform::transSeconds2>("transSeconds2")
        .method<&TimeTransform::transSeconds14>("transSeconds14")
        .method<&TimeTransform::transSeconds16>("transSeconds16")
        .method<&TimeTransform::transSeconds8>("transSeconds8")
        .method<&TimeTransform::transSeconds13>("transSeconds13")
        .method<&TimeTransform::abortSeconds>("abortSeconds")
        .function<&TimeTransform::getFormatNormalTime>("getFormatNormalTime")
        .function<&TimeTransform::getFormatNormalTime2>("getFormatNormalTime2")
        .function<&TimeTransform::GetUnix>("GetUnix");
}

}  // namespace client
