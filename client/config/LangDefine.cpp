#include "client/config/LangDefine.h"

#include "client/core/GlobalVar.h"

namespace client {
namespace {

struct Text {
    std::int32_t textId;
    const char* text;
    const char* appStoreText = nullptr;  ///< the text in builds for an app store, if it differs there
};

constexpr const char* enteringGameText = "正在进入游戏，请耐心等待。。。。";

// {1} is the percentage in the texts 12 and 15, and a size or an error number in other texts.
// "[00FF00]...[-]" colours a part of a text.
constexpr Text texts[] = {
    {1, "确认"},
    {2, "取消"},
    {3, "需要下载[00FF00]{1}[-]资源，是否继续？"},
    {4, "连接服务器失败"},
    {5, "重连"},
    {6, "您与服务器断开连接了，请点击【重连】 尝试一次"},
    {7, "发现新版本,是否更新新版本?"},
    {8, "取消"},
    {9, "取消"},
    {10, "取消"},
    {11, "取消"},
    {12, "资源更新...{1}%", enteringGameText},
    {13, "检查资源更新...", enteringGameText},
    {14, "更新出了问题, 请检查网络连接, 或者寻求客服帮助",
     "您已断开连接，请检查您的网络是否正常，并尝试重新连接"},
    {15, "解压资源{1}%(不消耗流量)", enteringGameText},
    {16, "获取服务器列表失败，请检查网络连接, 或者寻求客服帮助"},
    {17, "发现新版本,更新需要消耗流量，建议在wifi下更新资源,是否下载更新新版本?"},
    {18, "正在下载程序文件"},
    {19, "下载程序文件完成，正在准备安装."},
    {20, "程序文件更新失败，请重启游戏再次尝试"},
    {21, "提示"},
    {30, "加载中"},
    {31, "加载中."},
    {32, "加载中.."},
    {33, "加载中..."},
    {34,
     "抵制不良游戏，拒绝盗版游戏。注意自我保护，谨防受骗上当。适度游戏益脑，沉迷游戏伤身。合理安排时间，享受"
     "健康生活。"},
    {35, "本游戏改编自示例故事，作者：示例作者，版权所有：示例版权方"},
    {36,
     "审批文号：示例审批文号　出版物号：示例出版物号\n"
     "出版单位：示例出版社　运营单位：示例运营方　著作权人：示例版权方　软著登记号：示例登记号\n"
     "抵制不良游戏，拒绝盗版游戏。注意自我保护，谨防受骗上当。适度游戏益脑，沉迷游戏伤身。合理安排时间，享受"
     "健康生活。"},
    {37, "正在解析资源，不消耗流量"},
    {38, "循环文本2"},
    {39, "循环文本3"},
    {40, "循环文本4"},
    {41, "循环文本5"},
    {42,
     "游戏需要下载[ff0000]{1}[-]"
     "资源，检测到您没有使用wifi网络，建议您回到wifi环境边玩边下更畅快，当然不下也可以先进入游戏体验哦！"},
    {43, "以后再说"},
    {44, "后台下载"},
    {45, "您已经切换到非wifi网络，游戏中需要下载资源，建议您回到wifi环境，是否继续下载？"},
    {46, "当前服务器注册爆满人，是否请求新的推荐服？"},
    {47, "错误号:{1}，会话不合法，请重新登录"},
    {48, "错误号:{1}，会话超时，请重新登录"},
    {49, "推荐服"},
    {50, "清理游戏缓存完毕，点击确认以重启游戏"},
    {51, "是否清理游戏缓存？清理后需要重启游戏重新下载缓存资源"},
    {52, "加载版本号出错，请检查网络是否正常"},
    {53, "检测到有新版本需要更新，请重启后进行热更新"},
    {54, "手机存储空间不足，请清理后重试"},
    {55, "无法写入手机存储，请检查存储权限后重试"},
};

}  // namespace

std::string LangDefine::getValue(std::int32_t textId) {
    if (dic.empty()) initDic();
    const auto found = dic.find(textId);
    return found == dic.end() ? std::string() : found->second;
}

void LangDefine::initDic() {
    for (const Text& entry : texts)
        dic[entry.textId] = entry.appStoreText && GlobalVar::IsAppStore() ? entry.appStoreText : entry.text;
}

}  // namespace client
