#include "client/ui/models/UIDrawGraph.h"
#include "client/ui/models/UIModelTexture.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

void bindUIDrawGraph(const engine::script::Module& module) {
    module.bindClass<UIDrawGraph, DisplayObject>("UIDrawGraph")
        .constructors<UIDrawGraph(DisplayObject::SceneObject)>()
        .method<&UIDrawGraph::setMaterial>("setMaterial")
        .method<&UIDrawGraph::addVector3>("addVector3")
        .method<&UIDrawGraph::addTriangles>("addTriangles")
        .method<&UIDrawGraph::refreshDraw>("refreshDraw")
        .method<&UIDrawGraph::setDrawData>("setDrawData")
        .method<&UIDrawGraph::setRenderQueue>("setRenderQueue")
        .method<&UIDrawGraph::dispose>("dispose")
        .field<&UIDrawGraph::vertices>("vertices")
        .field<&UIDrawGraph::triangles>("triangles")
        .field<&UIDrawGraph::materialName>("materialName");
}

void bindUIModelDraw(const engine::script::Module& module) {
    module.bindClass<UIModelDraw>("UIModelDraw")
        .constructors<UIModelDraw(DisplayObject::SceneObject)>()
        .getter<&UIModelDraw::camIndex>("camIndex")
        .method<&UIModelDraw::setShader>("setShader")
        .method<&UIModelDraw::setImgDepth>("setImgDepth")
        .method<&UIModelDraw::setImgPos>("setImgPos")
        .method<&UIModelDraw::dispose>("dispose");
}

void bindUIModelTexture(const engine::script::Module& module) {
    using engine::Vector2;
    using engine::Vector3;
    using SceneObject = DisplayObject::SceneObject;
    using InitWithModel = void (UIModelTexture::*)(const Vector2&, const Vector2&, std::int32_t,
                                                   const Vector3&, const Vector2&, float);
    using InitWithoutModel =
        void (UIModelTexture::*)(const SceneObject&, const Vector2&, const Vector2&, std::int32_t);
    module.bindClass<UIModelTexture>("UIModelTexture")
        .constructors<UIModelTexture(SceneObject)>()
        .method<&UIModelTexture::setShader>("setShader")
        .method<&UIModelTexture::setCamColor>("setCamColor")
        .method<&UIModelTexture::setCamOffset>("setCamOffset")
        .method<static_cast<InitWithModel>(&UIModelTexture::init),
                static_cast<InitWithoutModel>(&UIModelTexture::init)>("init")
        .method<&UIModelTexture::resetRenderTextureSize>("resetRenderTextureSize")
        .method<&UIModelTexture::setCamView>("setCamView")
        .method<&UIModelTexture::setCamPos>("setCamPos")
        .method<&UIModelTexture::setImgDepth>("setImgDepth")
        .method<&UIModelTexture::setImgSize>("setImgSize")
        .method<&UIModelTexture::setImgPos>("setImgPos")
        .method<&UIModelTexture::setUrl>("setUrl")
        .method<&UIModelTexture::addLuaLoadedCallBack>("addLuaLoadedCallBack")
        .method<&UIModelTexture::setModelAngle>("setModelAngle")
        .method<[](UIModelTexture& texture, float x, float y, const std::optional<float>& z) {
            z ? texture.setModelOffset(x, y, *z) : texture.setModelOffset(x, y);
        }>("setModelOffset")
        .method<&UIModelTexture::setEffectPos>("setEffectPos")
        .method<&UIModelTexture::setAction>("setAction")
        .method<&UIModelTexture::setRotEnable>("setRotEnable")
        .method<&UIModelTexture::setEffectActive>("setEffectActive")
        .getter<&UIModelTexture::uiEffect>("uiEffect")
        .getter<&UIModelTexture::root>("root")
        .method<&UIModelTexture::dispose>("dispose");
}

}  // namespace client
