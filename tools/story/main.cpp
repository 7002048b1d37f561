#include "client/story/SimpleClip.h"
#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "tools/figure/WordReader.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <exception>
#include <functional>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Makes the timeline of a story from a text that reads like a play. Each line begins when all lines above it
// have ended. An indented line begins together with the last line that isn't indented, or the given number of
// seconds later:
//
//     hero  alma 100101 300 10 0.7   ID of his row in "tb_hero_clothes", position and size of his
//                                    portrait, which is mirrored if he stands on the left side
//     tell  The sun has set.         a text without a speaker
//     say   alma Who is there?       a hero appears when he first speaks; the others are darkened
//     white 1.2                      a white flash of 1.2 seconds; there are also black, red, and
//                                    shake, which needs its strength, too
//         +0.5 place 10002           a background, which stays until the line "town"
//         +0.5 leave                 all heroes disappear
//     hit   0.8 fire 0 40            an effect of 0.8 seconds, fire or claws, and its position
//     guide alma Press this!         a text in a bubble, and a button that continues the story
//     bubble -470 40  -250 48 360 88  -410 64 320
//                                    layout of later bubbles: position of the hero's head, middle and
//                                    size of the bubble, position and width of the text
//     end

namespace {

using engine::Json;

using enum client::SimpleClip::ClipType;

// Duration of a dialogue line in the timeline. At the end of the line, the client stops the timeline until
// the player has read it.
constexpr double dialogueLineSeconds = 2;
constexpr double suddenChangeSeconds = 0.1;  // duration of sudden changes, like a new background

Json toJsonList(std::initializer_list<float> numbers) {
    Json list{Json::List()};
    for (const float number : numbers) list.add(number);
    return list;
}

class StoryTimeline {
public:
    void read(std::string_view line) {
        WordReader words(line);
        if (words.isEmpty()) return;
        const bool isSimultaneous = line.starts_with(' ');
        std::string_view keyword = words.next();
        lineStart = isSimultaneous ? blockStart : timelineEnd;
        if (isSimultaneous && keyword.starts_with('+')) {
            lineStart += engine::readNumber<double>(keyword.substr(1));
            keyword = words.next();
        }
        if (!isSimultaneous) blockStart = lineStart;
        const auto instruction = instructions.find(keyword);
        if (instruction == instructions.end())
            throw engine::FormatError("there is no instruction \"{}\"", keyword);
        (this->*instruction->second)(words);
    }

    Json makeTimeline() {
        if (std::ranges::find(tracks, "end", &std::pair<std::string, Json>::first) == tracks.end())
            throw engine::FormatError("the story needs a line \"end\"");
        if (backdropStart >= 0) town();
        // The story window always needs these three tracks, which show and hide its parts.
        constexpr std::array<std::string_view, 3> visibilityTracks{"backdrop", "words", "button"};
        for (const std::string_view name : visibilityTracks)
            if (std::ranges::find(tracks, name, &std::pair<std::string, Json>::first) == tracks.end())
                tracks.emplace_back(name, Json(Json::List()));
        Json trackList{Json::List()};
        for (const auto& [name, clips] : tracks) {
            Json track{Json::Members()};
            track.set("name", name);
            if (std::ranges::find(visibilityTracks, name) != visibilityTracks.end())
                track.set("kind", "shown");
            track.set("clips", clips);
            trackList.add(std::move(track));
        }
        Json timeline{Json::Members()};
        return timeline.set("tracks", std::move(trackList));
    }

private:
    struct Hero {
        int clothesId;
        float x, y, scale;
        bool isVisible = false;
    };

    // Each of these functions carries out one instruction of the story's text, like "say". The clips that it
    // adds to the timeline begin at `lineStart`, except for that of town().

    void hero(WordReader& words) {
        const std::string name(words.next());
        const int clothesId = static_cast<int>(words.nextNumber());
        const float x = words.nextNumber(), y = words.nextNumber();
        heroes.emplace_back(name, Hero{clothesId, x, y, words.nextNumber()});
    }
    void tell(WordReader& words) { addTextClip("sceneDes", readTextClip(words).set("type", 0)); }
    void say(WordReader& words) {
        const Hero& speaker = findHero(words.next());
        for (auto& [name, storyHero] : heroes)
            if (&storyHero == &speaker || storyHero.isVisible) addHeroClip(storyHero, &storyHero == &speaker);
        addTextClip("dialogue", readTextClip(words).set("heroId", speaker.clothesId));
    }
    void guide(WordReader& words) {
        const int clothesId = findHero(words.next()).clothesId;
        Json clipValues = readTextClip(words);
        for (const auto& [name, value] : speechBubbleLayout.members()) clipValues.set(name, value);
        addTypedClip("dialogueGuide", dialogueLineSeconds, heroGuide,
                     clipValues.set("heroHeadId", clothesId).set("fontSize", 20));
        addVisibleTime("button", lineStart, dialogueLineSeconds + suddenChangeSeconds);
        lineStart += dialogueLineSeconds;
        addTypedClip("effects", suddenChangeSeconds, hideHeroGuide);
    }
    void bubble(WordReader& words) {
        const auto nextNumber = [&words] { return words.nextNumber(); };
        for (const char* name : {"heroHeadStartPos", "txtBgPos", "txtBgSize", "txtPos"}) {
            const float x = nextNumber(), y = nextNumber();
            speechBubbleLayout.set(
                name, std::string_view(name) == "txtBgSize" ? toJsonList({x, y}) : toJsonList({x, y, 0}));
        }
        speechBubbleLayout.set("txtWidth", static_cast<int>(nextNumber()));
    }
    void leave(WordReader&) {
        Json hiddenHeroIds{Json::List()};
        for (auto& [name, storyHero] : heroes)
            if (std::exchange(storyHero.isVisible, false)) hiddenHeroIds.add(storyHero.clothesId);
        addTypedClip("heroes", suddenChangeSeconds, hideHero,
                     Json().set("hideHeroIds", std::move(hiddenHeroIds)));
    }
    void black(WordReader& words) {
        const float seconds = words.nextNumber();
        addTypedClip("effects", seconds, showBlack, Json().set("blackBlendTime", seconds * 0.7f));
    }
    void white(WordReader& words) { addTypedClip("effects", words.nextNumber(), showWhite); }
    void red(WordReader& words) { addTypedClip("effects", words.nextNumber(), showRed); }
    void shake(WordReader& words) {
        const float seconds = words.nextNumber();
        addTypedClip("effects", seconds, cameraShake, Json().set("shakeLevel", words.nextNumber()));
    }
    void hit(WordReader& words) {
        const float seconds = words.nextNumber();
        Json clipValues;
        clipValues.set("hitedType", words.next() == "fire" ? 1 : 0).set("hitedEffX", words.nextNumber());
        addTypedClip("effects", seconds, heroHited, clipValues.set("hitedEffY", words.nextNumber()));
    }
    void place(WordReader& words) {
        addTypedClip("backgrounds", suddenChangeSeconds, changeBg, Json().set("bgID", words.next()));
        if (backdropStart < 0) backdropStart = lineStart;
    }
    /// Adds a text that the player reads. The clip of the text box is a little longer than that of the text,
    /// so that the box stays visible while the timeline is stopped.
    void addTextClip(const std::string& track, Json textClip) {
        addTypedClip(track, dialogueLineSeconds, dialogue, std::move(textClip));
        addVisibleTime("words", lineStart, dialogueLineSeconds + suddenChangeSeconds / 2);
    }
    void town(WordReader&) { town(); }
    void town() {
        addVisibleTime("backdrop", backdropStart, lineStart - backdropStart);
        backdropStart = -1;
    }
    void end(WordReader&) { addTypedClip("end", suddenChangeSeconds, playend); }

    /// Shows a hero. If he isn't visible yet, he comes in from the side.
    void addHeroClip(Hero& hero, bool speaks) {
        Json clipValues;
        clipValues.set("showHeroId", hero.clothesId)
            .set("heroScale", hero.scale)
            .set("showInversion", hero.x < 0);
        clipValues.set("showDepth", speaks ? 4 : 3);
        const Json position = toJsonList({hero.x, hero.y, 0});
        if (std::exchange(hero.isVisible, true)) {
            clipValues.set("showStartPos", position);
        } else {
            clipValues.set("showStartPos", toJsonList({hero.x * 1.5f, hero.y, 0}));
            clipValues.set("showTweenPos", true).set("showEndPos", position);
            clipValues.set("showFadeIn", true).set("showStartAplha", 0).set("showFadeInTime", 0.25f);
        }
        addTypedClip("heroes", dialogueLineSeconds, showHero, std::move(clipValues));
    }

    Hero& findHero(std::string_view name) {
        const auto found = std::ranges::find(heroes, name, &std::pair<std::string, Hero>::first);
        if (found == heroes.end()) throw engine::FormatError("there is no hero {}", name);
        return found->second;
    }
    static Json readTextClip(WordReader& words) {
        std::string text;
        while (!words.isEmpty()) text += (text.empty() ? "" : " ") + std::string(words.next());
        return Json().set("contentStr", text).set("fontSize", 26);
    }

    void addTypedClip(const std::string& track, double seconds, client::SimpleClip::ClipType type,
                      Json values = {}) {
        values.set("start", lineStart)
            .set("duration", seconds)
            .set("class", "SimpleClip")
            .set("clipType", int{type});
        addClip(track, std::move(values));
        timelineEnd = std::max(timelineEnd, lineStart + seconds);
    }
    void addVisibleTime(const std::string& track, double startSeconds, double seconds) {
        Json clip{Json::Members()};
        clip.set("start", startSeconds).set("duration", seconds);
        addClip(track, std::move(clip));
    }
    void addClip(const std::string& track, Json clip) {
        auto found = std::ranges::find(tracks, track, &std::pair<std::string, Json>::first);
        if (found == tracks.end()) found = tracks.insert(found, {track, Json(Json::List())});
        found->second.add(std::move(clip));
    }

    const std::map<std::string, void (StoryTimeline::*)(WordReader&), std::less<>> instructions{
        {"hero", &StoryTimeline::hero},   {"bubble", &StoryTimeline::bubble},
        {"tell", &StoryTimeline::tell},   {"say", &StoryTimeline::say},
        {"guide", &StoryTimeline::guide}, {"leave", &StoryTimeline::leave},
        {"black", &StoryTimeline::black}, {"white", &StoryTimeline::white},
        {"red", &StoryTimeline::red},     {"shake", &StoryTimeline::shake},
        {"hit", &StoryTimeline::hit},     {"place", &StoryTimeline::place},
        {"town", &StoryTimeline::town},   {"end", &StoryTimeline::end}};

    std::vector<std::pair<std::string, Hero>> heroes;
    std::vector<std::pair<std::string, Json>> tracks;
    Json speechBubbleLayout{Json::Members()};
    // Times in the timeline, in seconds: the start of the current line of the text, the start of the last
    // line that isn't indented, and the end of all lines so far.
    double lineStart = 0, blockStart = 0, timelineEnd = 0;
    double backdropStart = -1;  ///< when the background appeared; -1 if there is none
};

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs(
            "usage: buildstory STORY.txt STORY.timeline.json\n"
            "Makes the timeline that the client plays from the text of a story.\n",
            stderr);
        return 2;
    }
    int lineNumber = 0;
    try {
        StoryTimeline timeline;
        const std::string text = engine::files::readText(arguments[1]);
        for (const std::string_view line : engine::text::split(text, "\n")) {
            ++lineNumber;
            timeline.read(line);
        }
        engine::files::write(arguments[2], timeline.makeTimeline().write());
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s:%d: %s\n", arguments[1], lineNumber, error.what());
        return 1;
    }
}
