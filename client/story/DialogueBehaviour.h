#pragma once

#include "client/story/TypedTextBehaviour.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>

namespace client {

/// Shows one line of dialogue in the story window, or a description of the scene. When it begins, the event
/// "PLOT_CONTENT_UPDATE" is raised with the speaker's id and name and the text: "1001&Anna&Hello!".
class DialogueBehaviour final : public TypedTextBehaviour {
public:
    enum ContentType : std::int32_t { Scene = 0, Hero = 1, Fight = 2 };

    std::int32_t type = Hero;
    std::int32_t heroId = 0;  ///< the hero who speaks; below 1 if the speaker isn't a hero
    std::string heroName;     ///< name of the speaker; if empty, the name of the hero `heroId` is shown
    engine::Colour effectColor{0, 0, 0, 1};

    void onFrame(const engine::ClipTime& clip) override;

protected:
    engine::Handle<engine::Label> prepareLabel() override;
    float typingSpeed() const override;
    void onTextChanged(engine::Label& label) override;

private:
    std::string speakerName() const;

    // The position of the text in the story window, computed when the clip begins.
    engine::Vector3 textPosition;
};

}  // namespace client
