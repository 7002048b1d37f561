#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Colour.h"
#include "engine/timeline/ClipBehaviour.h"
#include "engine/ui/Widget.h"

namespace client {

/// A coloured layer over the whole cut-scene, shown as long as the clip plays.
class OverlayBehaviour : public engine::ClipBehaviour {
public:
    void onFrame(const engine::ClipTime& clip) final;
    void onStopped(const engine::ClipTime& clip) override;

protected:
    /// `widgetName` is the name of the widget that this clip shows. The story window passes the widget to
    /// TimeLineUtil::SetComponents().
    explicit OverlayBehaviour(const char* widgetName) : widgetName(widgetName) {}

    virtual void updateColour(engine::Widget& widget, const engine::ClipTime& clip) = 0;

    engine::Handle<engine::Widget> trackBinding;

private:
    const char* widgetName;
};

/// Fades the cut-scene to black.
class ShowBlackBehaviour final : public OverlayBehaviour {
public:
    ShowBlackBehaviour() : OverlayBehaviour("blackBg") {}

    float startAplha = 0;
    float blendTime = 0;  ///< seconds until the cut-scene is black

protected:
    void updateColour(engine::Widget& widget, const engine::ClipTime& clip) override;
};

/// Covers the cut-scene with a pulsing red layer, for example when somebody is hurt.
class ShowRedBehaviour final : public OverlayBehaviour {
public:
    ShowRedBehaviour() : OverlayBehaviour("hitedBg") {}

protected:
    void updateColour(engine::Widget& widget, const engine::ClipTime& clip) override;

private:
    float blendAplha = 0.5f;
    double startTime = 0;  ///< time of the clip at which the opacity began to rise or to fall
    bool isAdd = true;
    bool m_FirstFrameHappened = false;
};

/// Shows a white flash. In the first half of the clip, the cut-scene gets dark. Then it turns white, and the
/// white fades away.
class ShowWhiteBehaviour final : public OverlayBehaviour {
public:
    ShowWhiteBehaviour() : OverlayBehaviour("whiteBg") {}

    void onStopped(const engine::ClipTime& clip) override;

protected:
    void updateColour(engine::Widget& widget, const engine::ClipTime& clip) override;

private:
    static constexpr engine::Colour startColor{0.07f, 0.07f, 0.07f, 0.5f};
};

}  // namespace client
