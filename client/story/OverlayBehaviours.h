#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Colour.h"
#include "engine/timeline/ClipBehaviour.h"
#include "engine/ui/Widget.h"

namespace client {

/// Something flat over the whole plot window, which is there as long as the clip plays.
class OverlayBehaviour : public engine::ClipBehaviour {
public:
    void onProcess(const engine::ClipTime& clip) final;
    void onStopped(const engine::ClipTime& clip) override;

protected:
    /// With the name by which the window lends it.
    explicit OverlayBehaviour(const char* layer) : layer(layer) {}

    virtual void show(engine::Widget& widget, const engine::ClipTime& clip) = 0;

    engine::Handle<engine::Widget> trackBinding;

private:
    const char* layer;
};

/// It becomes dark.
class ShowBlackBehaviour final : public OverlayBehaviour {
public:
    ShowBlackBehaviour() : OverlayBehaviour("blackBg") {}

    float startAplha = 0;
    float blendTime = 0;  ///< seconds until it is black

protected:
    void show(engine::Widget& widget, const engine::ClipTime& clip) override;
};

/// Red that pulses: somebody suffers.
class ShowRedBehaviour final : public OverlayBehaviour {
public:
    ShowRedBehaviour() : OverlayBehaviour("hitedBg") {}

protected:
    void show(engine::Widget& widget, const engine::ClipTime& clip) override;

private:
    float blendAplha = 0.5f;
    double startTime = 0;  ///< of this half of a pulse, in the clip
    bool isAdd = true;
    bool m_FirstFrameHappened = false;
};

/// A flash: for half of the clip it darkens, then all is white and clears up again.
class ShowWhiteBehaviour final : public OverlayBehaviour {
public:
    ShowWhiteBehaviour() : OverlayBehaviour("whiteBg") {}

    void onStopped(const engine::ClipTime& clip) override;

protected:
    void show(engine::Widget& widget, const engine::ClipTime& clip) override;

private:
    static constexpr engine::Colour startColor{0.07f, 0.07f, 0.07f, 0.5f};
};

}  // namespace client
