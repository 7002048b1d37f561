#pragma once

#include "client/story/TypedTextBehaviour.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>

namespace client {

/// One line of talk in the box of the plot window, or a description of the scene. "PLOT_CONTENT_UPDATE" tells
/// who says what: "1001&Anna&Hello!".
class DialogueBehaviour final : public TypedTextBehaviour {
public:
    enum ContentType : std::int32_t { Scene = 0, Hero = 1, Fight = 2 };

    std::int32_t type = Hero;
    std::int32_t heroId = 0;  ///< who speaks; below 1 when it is none of the heroes
    std::string heroName;     ///< empty: the hero's own
    engine::Colour effectColor{0, 0, 0, 1};

    void onProcess(const engine::ClipTime& clip) override;

protected:
    engine::Handle<engine::Label> open() override;
    float typingSpeed() const override;
    void onWritten(engine::Label& label) override;

private:
    std::string speaker() const;

    // Where the text begins. Fixed for the whole line: the window moves its box only when a line begins.
    engine::Vector3 place;
};

}  // namespace client
