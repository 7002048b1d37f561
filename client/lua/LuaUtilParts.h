#pragma once

#include "client/lua/LuaUtil.h"
#include "engine/script/BoundClass.h"

namespace client {

/// To the scripts LuaUtil is one large class. Each folder lists what it adds to it.
using LuaUtilBinding = engine::script::BoundClass<LuaUtil>;

void bindActors(LuaUtilBinding& luaUtil);
void bindCamera(LuaUtilBinding& luaUtil);
void bindResources(LuaUtilBinding& luaUtil);
void bindScenes(LuaUtilBinding& luaUtil);
void bindSounds(LuaUtilBinding& luaUtil);
void bindUiItems(LuaUtilBinding& luaUtil);
void bindVideos(LuaUtilBinding& luaUtil);

}  // namespace client
