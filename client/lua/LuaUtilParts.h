#pragma once

#include "client/lua/LuaUtil.h"
#include "engine/script/BoundClass.h"

namespace client {

/// Scripts see LuaUtil as one large class. Each of these functions adds the members of one subsystem.
using LuaUtilBinding = engine::script::BoundClass<LuaUtil>;

void bindActors(LuaUtilBinding& luaUtil);
void bindCamera(LuaUtilBinding& luaUtil);
void bindResources(LuaUtilBinding& luaUtil);
void bindScenes(LuaUtilBinding& luaUtil);
void bindSounds(LuaUtilBinding& luaUtil);
void bindUiItems(LuaUtilBinding& luaUtil);
void bindVideos(LuaUtilBinding& luaUtil);

}  // namespace client
