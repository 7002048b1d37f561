#include "engine/assets/Bundle.h"
#include "engine/assets/SceneLoading.h"
#include "engine/script/EngineBindings.h"
#include "engine/script/List.h"

namespace engine {

void bindTexture(const script::Module& module) {
    module.bindClass<Texture, Tracked>("Texture")
        .getter<[](const Texture& texture) { return texture.name(); }>("name")
        .getter<&Texture::width>("width")
        .getter<&Texture::height>("height")
        .method<[](Texture& texture) { texture.destroy(); }>("destroy");
}

/// Lets scripts make a texture from PNG or JPEG bytes: `engine.PictureTexture(bytes)`.
void bindPictureTexture(const script::Module& module) {
    module.function<&Texture::fromBytes>("PictureTexture");
}

void bindBundle(const script::Module& module) {
    module.bindClass<Bundle, Tracked>("Bundle")
        .method<&Bundle::names>("names")
        .method<&Bundle::all>("all")
        .method<static_cast<Handle<Asset> (Bundle::*)(std::string_view)>(&Bundle::find)>("find")
        .method<&Bundle::unload>("unload");
}

void bindProgress(const script::Module& module) {
    module.bindClass<SceneLoading>("Progress")
        .getter<[](const SceneLoading& loading) { return loading.isDone(); }>("isDone")
        .getter<&SceneLoading::hasFailed>("hasFailed")
        .getter<&SceneLoading::progress>("progress")
        .field<&SceneLoading::priority>("priority");
}

}  // namespace engine
