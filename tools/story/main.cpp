#include "client/story/SimpleClip.h"
#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "tools/figure/Words.h"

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

// Makes the timeline of a story from a text that reads like a play. Each line begins when the previous one
// has ended. An indented line begins together with the last line that isn't indented, or the given number of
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
constexpr double moment = 0.1;  // duration of sudden changes, like a new background

Json toJsonList(std::initializer_list<float> numbers) {
    Json list{Json::List()};
    for (const float number : numbers) list.add(number);
    return list;
}

class StoryTimeline {
public:
    void read(std::string_view line) {
        Words words(line);
        if (words.isEmpty()) return;
        const bool isSimultaneous = line.starts_with(' ');
        std::string_view what = words.next();
        start = isSimultaneous ? begun : over;
        if (isSimultaneous && what.starts_with('+')) {
            start += engine::readNumber<double>(what.substr(1));
            what = words.next();
        }
        if (!isSimultaneous) begun = start;
        const auto instruction = instructions.find(what);
        if (instruction == instructions.end())
            throw engine::FormatError("there is no instruction \"{}\"", what);
        (this->*instruction->second)(words);
    }

    Json finished() {
        if (std::ranges::find(tracks, "end", &std::pair<std::string, Json>::first) == tracks.end())
            throw engine::FormatError("the story needs a line \"end\"");
        if (backdrop >= 0) town();
        // The story window always needs these three tracks, which show and hide its parts.
        constexpr std::array<std::string_view, 3> shown{"backdrop", "words", "button"};
        for (const std::string_view name : shown)
            if (std::ranges::find(tracks, name, &std::pair<std::string, Json>::first) == tracks.end())
                tracks.emplace_back(name, Json(Json::List()));
        Json all{Json::List()};
        for (const auto& [name, clips] : tracks) {
            Json track{Json::Members()};
            track.set("name", name);
            if (std::ranges::find(shown, name) != shown.end()) track.set("kind", "shown");
            track.set("clips", clips);
            all.add(std::move(track));
        }
        Json timeline{Json::Members()};
        return timeline.set("tracks", std::move(all));
    }

private:
    struct Hero {
        int row;
        float x, y, scale;
        bool isVisible = false;
    };

    // Each of these functions carries out one instruction of the story's text, like "say". The clips that it
    // adds to the timeline begin at `start`.

    void hero(Words& words) {
        const std::string name(words.next());
        const int row = static_cast<int>(words.number());
        const float x = words.number(), y = words.number();
        heroes.emplace_back(name, Hero{row, x, y, words.number()});
    }
    void tell(Words& words) { write("sceneDes", text(words).set("type", 0)); }
    void say(Words& words) {
        const Hero& speaker = named(words.next());
        for (auto& [name, other] : heroes)
            if (&other == &speaker || other.isVisible) show(other, &other == &speaker);
        write("dialogue", text(words).set("heroId", speaker.row));
    }
    void guide(Words& words) {
        const int row = named(words.next()).row;
        Json form = text(words);
        for (const auto& [name, value] : speechBubbleLayout.members()) form.set(name, value);
        add("dialogueGuide", dialogueLineSeconds, heroGuide, form.set("heroHeadId", row).set("fontSize", 20));
        addVisibleTime("button", start, dialogueLineSeconds + moment);
        start += dialogueLineSeconds;
        add("effects", moment, hideHeroGuide);
    }
    void bubble(Words& words) {
        const auto next = [&words] { return words.number(); };
        for (const char* name : {"heroHeadStartPos", "txtBgPos", "txtBgSize", "txtPos"}) {
            const float x = next(), y = next();
            speechBubbleLayout.set(
                name, std::string_view(name) == "txtBgSize" ? toJsonList({x, y}) : toJsonList({x, y, 0}));
        }
        speechBubbleLayout.set("txtWidth", static_cast<int>(next()));
    }
    void leave(Words&) {
        Json rows{Json::List()};
        for (auto& [name, hero] : heroes)
            if (std::exchange(hero.isVisible, false)) rows.add(hero.row);
        add("heroes", moment, hideHero, Json().set("hideHeroIds", std::move(rows)));
    }
    void black(Words& words) {
        const float seconds = words.number();
        add("effects", seconds, showBlack, Json().set("blackBlendTime", seconds * 0.7f));
    }
    void white(Words& words) { add("effects", words.number(), showWhite); }
    void red(Words& words) { add("effects", words.number(), showRed); }
    void shake(Words& words) {
        const float seconds = words.number();
        add("effects", seconds, cameraShake, Json().set("shakeLevel", words.number()));
    }
    void hit(Words& words) {
        const float seconds = words.number();
        Json form;
        form.set("hitedType", words.next() == "fire" ? 1 : 0).set("hitedEffX", words.number());
        add("effects", seconds, heroHited, form.set("hitedEffY", words.number()));
    }
    void place(Words& words) {
        add("backgrounds", moment, changeBg, Json().set("bgID", words.next()));
        if (backdrop < 0) backdrop = start;
    }
    /// Adds a text that the player reads. The clip of the text box is a little longer than that of the text,
    /// so that the box stays visible while the timeline is stopped.
    void write(const std::string& track, Json line) {
        add(track, dialogueLineSeconds, dialogue, std::move(line));
        addVisibleTime("words", start, dialogueLineSeconds + moment / 2);
    }
    void town(Words&) { town(); }
    void town() {
        addVisibleTime("backdrop", backdrop, start - backdrop);
        backdrop = -1;
    }
    void end(Words&) { add("end", moment, playend); }

    /// Shows a hero. If he isn't visible yet, he comes in from the side.
    void show(Hero& hero, bool speaks) {
        Json form;
        form.set("showHeroId", hero.row).set("heroScale", hero.scale).set("showInversion", hero.x < 0);
        form.set("showDepth", speaks ? 4 : 3);
        const Json place = toJsonList({hero.x, hero.y, 0});
        if (std::exchange(hero.isVisible, true)) {
            form.set("showStartPos", place);
        } else {
            form.set("showStartPos", toJsonList({hero.x * 1.5f, hero.y, 0}));
            form.set("showTweenPos", true).set("showEndPos", place);
            form.set("showFadeIn", true).set("showStartAplha", 0).set("showFadeInTime", 0.25f);
        }
        add("heroes", dialogueLineSeconds, showHero, std::move(form));
    }

    Hero& named(std::string_view name) {
        const auto found = std::ranges::find(heroes, name, &std::pair<std::string, Hero>::first);
        if (found == heroes.end()) throw engine::FormatError("there is no hero {}", name);
        return found->second;
    }
    static Json text(Words& words) {
        std::string whole;
        while (!words.isEmpty()) whole += (whole.empty() ? "" : " ") + std::string(words.next());
        return Json().set("contentStr", whole).set("fontSize", 26);
    }

    void add(const std::string& track, double seconds, client::SimpleClip::ClipType type, Json values = {}) {
        values.set("start", start)
            .set("duration", seconds)
            .set("class", "SimpleClip")
            .set("clipType", int{type});
        addClip(track, std::move(values));
        over = std::max(over, start + seconds);
    }
    void addVisibleTime(const std::string& track, double from, double seconds) {
        Json clip{Json::Members()};
        clip.set("start", from).set("duration", seconds);
        addClip(track, std::move(clip));
    }
    void addClip(const std::string& track, Json clip) {
        auto found = std::ranges::find(tracks, track, &std::pair<std::string, Json>::first);
        if (found == tracks.end()) found = tracks.insert(found, {track, Json(Json::List())});
        found->second.add(std::move(clip));
    }

    const std::map<std::string, void (StoryTimeline::*)(Words&), std::less<>> instructions{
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
    double start = 0, begun = 0, over = 0;
    double backdrop = -1;  ///< when the background appeared; -1 if there is none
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
    int number = 0;
    try {
        StoryTimeline story;
        const std::string text = engine::files::readText(arguments[1]);
        for (const std::string_view line : engine::text::split(text, "\n")) {
            ++number;
            story.read(line);
        }
        engine::files::write(arguments[2], story.finished().write());
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s:%d: %s\n", arguments[1], number, error.what());
        return 1;
    }
}
