#pragma once

namespace engine::script {
class Module;
}

namespace client {

// What scripts see of the client. Each class has its list beside it, in a file named after it:
// client/core/MsgUtilBinding.cpp. The routine registers the class in the module that is given;
// LuaBindings.cpp says when.

void bindAESClass(const engine::script::Module& module);
void bindCommonUtil(const engine::script::Module& module);
void bindConstParam(const engine::script::Module& module);
void bindContainerUtil(const engine::script::Module& module);
void bindEquation(const engine::script::Module& module);
void bindEventsDefine(const engine::script::Module& module);
void bindFormulaUtil(const engine::script::Module& module);
void bindGlobalVar(const engine::script::Module& module);
void bindLanUtil(const engine::script::Module& module);
void bindLoadFileType(const engine::script::Module& module);
void bindLogManager(const engine::script::Module& module);
void bindLuaUtil(const engine::script::Module& module);
void bindMainWinDefine(const engine::script::Module& module);
void bindMsgPacket(const engine::script::Module& module);
void bindMsgUtil(const engine::script::Module& module);
void bindPreLoadManager(const engine::script::Module& module);
void bindProtolBuffer(const engine::script::Module& module);
void bindSDKInfo(const engine::script::Module& module);
void bindSDKPlatform(const engine::script::Module& module);
void bindServerConfig(const engine::script::Module& module);
void bindTimeTransform(const engine::script::Module& module);
void bindTweenUtil(const engine::script::Module& module);
void bindUploadManager(const engine::script::Module& module);
void bindVariableParam(const engine::script::Module& module);
void bindWinParam(const engine::script::Module& module);
void bindWriteByteArray(const engine::script::Module& module);

}  // namespace client
