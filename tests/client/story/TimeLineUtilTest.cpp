#include "client/GameClasses.h"
#include "client/core/MsgUtil.h"
#include "client/story/SimpleClip.h"
#include "client/story/TimeLineUtil.h"
#include "client/ui/controls/Image.h"
#include "client/ui/windows/MainWinDefine.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Sprite.h"
#include "tests/client/config/TableScripts.h"
#include "tests/client/lua/ScriptsTest.h"
#include "tests/client/resource/MakeTestBundle.h"

#include <fmt/format.h>

#include <chrono>
#include <functional>
#include <thread>

namespace client {
namespace {

using engine::SceneObject;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// A story with two lines of 16 characters. Each is shown for 3 seconds, and then the story ends.
constexpr const char* storyWithTwoLines = R"({"tracks": [
    {"name": "dialogue", "clips": [
        {"class": "SimpleClip", "duration": 3, "heroName": "Anna", "contentStr": "abcdefghijklmnop"},
        {"class": "SimpleClip", "duration": 3, "heroName": "Ben", "contentStr": "ABCDEFGHIJKLMNOP"}]},
    {"name": "end", "clips": [{"class": "SimpleClip", "start": 6, "duration": 1, "clipType": 7}]}]})";

/// `window` stands for the story window, in which the scripts show cut-scenes. It has all objects that a
/// story needs.
class StoryTest : public ScriptsTest {
protected:
    StoryTest() {
        static const bool areClassesRegistered = (registerGameClasses(), true);
        (void)areClassesRegistered;
        LoadRequest::TIME_OUT = 1e9f;
        for (const char* name : {"Thing", "pool"}) SceneObject::make(name);
        engine::Frame::getInstance().run();
        for (const char* event :
             {"Polt_Playable_LoadComplete", "Polt_Playable_PlayEnd", "PLOT_CONTENT_UPDATE"})
            MsgUtil::addEventListener(event, [this, event](const engine::Value& argument) {
                notifications.push_back(argument.asText() ? *argument.asText() : event);
            });
        openWindow();
    }
    ~StoryTest() override {
        story.dispose();
        MsgUtil::removeAllEventListener();
    }

    void openWindow() {
        story.Init();
        for (const char* name :
             {"upObject", "sceneObj", "dialogueObj", "heroGuideObj", "heroImgObj", "effectObj", "headBg"})
            story.SetComponents(name, SceneObject::make(name, *window));
        contentLbl = addWindowObject<engine::Label>("contentLbl");
        sceneDesLbl = addWindowObject<engine::Label>("sceneDesLbl");
        nameLbl = addWindowObject<engine::Label>("nameLbl");
        guideLbl = addWindowObject<engine::Label>("guideLbl");
        headNameLbl = addWindowObject<engine::Label>("headNameLbl");
        headIcon = addWindowObject<engine::Sprite>("headIcon2");
        addWindowObject<engine::Sprite>("guideLblBg");
    }
    template <class T>
    engine::Handle<T> addWindowObject(const char* name) {
        SceneObject& object = SceneObject::make(name, *window);
        story.SetComponents(name, object);
        return object.add<T>();
    }

    static void storeStory(const std::string& id, const std::string& timeline) {
        storeResource(UrlManager::fixFileSuffix("/timeline/" + id),
                      makeTestBundle({{id, "timeline", timeline}}));
    }
    /// Waits for the loader in real time. Game time stands still meanwhile.
    void waitForEvent() {
        while (notifications.empty()) {
            runFrame(0);
            std::this_thread::sleep_for(std::chrono::microseconds(500));
        }
    }
    void loadStory(const std::string& timeline) {
        storeStory("story", timeline);
        story.ChangePlayable("story");
        waitForEvent();
        ASSERT_THAT(notifications, ElementsAre("Polt_Playable_LoadComplete"));
        notifications.clear();
    }
    /// Plays a story until its first line is on the screen.
    void begin(const std::string& timeline = storyWithTwoLines) {
        loadStory(timeline);
        story.Play();
        runFrame(frameSeconds);
    }
    void continueStory(double seconds) {
        for (double elapsedSeconds = 0; elapsedSeconds < seconds - frameSeconds / 2;
             elapsedSeconds += frameSeconds)
            runFrame(frameSeconds);
    }

    static constexpr double frameSeconds = 1 / 64.0;
    TimeLineUtil& story = TimeLineUtil::getInstance();
    const engine::Handle<SceneObject> window = SceneObject::make("window");
    engine::Handle<engine::Label> contentLbl, sceneDesLbl, nameLbl, guideLbl, headNameLbl;
    engine::Handle<engine::Sprite> headIcon;
};

TEST_F(StoryTest, aDialogueLineIsTypedThenTheStoryWaitsForThePlayer) {
    begin();
    EXPECT_THAT(notifications, ElementsAre("0&Anna&abcdefghijklmnop"));
    EXPECT_EQ(nameLbl->text(), "Anna");
    EXPECT_EQ(contentLbl->text(), "");
    EXPECT_EQ(story.gameMode, 2);
    continueStory(0.5 - frameSeconds);
    EXPECT_EQ(contentLbl->text(), "abcdefgh");
    continueStory(0.5);
    EXPECT_EQ(contentLbl->text(), "abcdefghijklmnop");
    EXPECT_EQ(story.playState, 2);
    EXPECT_EQ(story.gameMode, 1);
    EXPECT_EQ(story.time(), 3);
    continueStory(5);
    EXPECT_EQ(story.time(), 3);

    story.Resume();
    continueStory(0.25);
    EXPECT_EQ(nameLbl->text(), "Ben");
    EXPECT_FALSE(contentLbl->text().empty());
    continueStory(1);
    notifications.clear();
    story.Resume();
    continueStory(0.1);
    EXPECT_THAT(notifications, ElementsAre("Polt_Playable_PlayEnd"));
    EXPECT_EQ(story.playState, 0);
    EXPECT_EQ(contentLbl->text(), "ABCDEFGHIJKLMNOP") << "the text disappeared before the window was closed";
}

TEST_F(StoryTest, afterASkipTheStoryShowsTheWholeDialogueLineAndWaits) {
    begin();
    continueStory(0.25);
    story.SkipTimeLine();
    EXPECT_EQ(contentLbl->text(), "abcdefghijklmnop");
    EXPECT_EQ(story.time(), 3);
    EXPECT_EQ(story.playState, 2);
    story.SkipTimeLine();
    EXPECT_EQ(story.time(), 3);
    continueStory(2);
    EXPECT_EQ(contentLbl->text(), "abcdefghijklmnop");
    story.Resume();
    continueStory(0.1);
    EXPECT_EQ(nameLbl->text(), "Ben");
    story.StopTimeLine();
    EXPECT_EQ(story.playState, 0);
    EXPECT_EQ(story.gameMode, 1);
    const std::string typedText = contentLbl->text();
    story.SkipTimeLine();
    story.PauseTimeLine();
    story.Resume();
    continueStory(2);
    EXPECT_EQ(story.playState, 0) << "a tap continued a story that had ended";
    EXPECT_EQ(story.time(), 0);
    EXPECT_EQ(contentLbl->text(), typedText);
    EXPECT_THAT(notifications,
                ElementsAre("0&Anna&abcdefghijklmnop", "0&Ben&ABCDEFGHIJKLMNOP", "Polt_Playable_PlayEnd"));
}

TEST_F(StoryTest, aTapBeforeTheFirstDialogueLineDoesntSkipIt) {
    for (const bool isPaused : {false, true}) {
        loadStory(storyWithTwoLines);
        story.Play();
        if (isPaused) story.PauseTimeLine();
        story.SkipTimeLine();
        continueStory(0.25);
        EXPECT_EQ(nameLbl->text(), "Anna");
        EXPECT_EQ(story.playState, 1);
        story.StopTimeLine();
        notifications.clear();
    }
}

TEST_F(StoryTest, noDialogueLineIsSkippedWhenTheNextOneIsOnAnotherTrack) {
    begin(R"({"tracks": [
        {"name": "sceneDes", "clips": [{"class": "SimpleClip", "type": 0, "start": 1, "duration": 2, "contentStr": "Night"}]},
        {"name": "dialogue", "clips": [{"class": "SimpleClip", "duration": 1, "tweenPlay": false, "contentStr": "Hello"}]},
        {"name": "pause", "kind": "shown", "clips": [{"start": 4, "duration": 1}]}]})");
    EXPECT_EQ(contentLbl->text(), "Hello");
    story.SkipTimeLine();
    story.SkipTimeLine();
    EXPECT_EQ(story.time(), 1);
    story.Resume();
    continueStory(0.125);
    EXPECT_EQ(sceneDesLbl->text(), "Ni");
    EXPECT_EQ(sceneDesLbl->effect(), engine::Label::Effect::outline);
    EXPECT_FALSE(window->find("dialogueObj")->isLive());
    story.SkipTimeLine();
    EXPECT_EQ(story.time(), 3);
    story.Resume();
    continueStory(0.5);
    story.PauseTimeLine();
    story.SkipTimeLine();  // no text is shown now, so this only resumes the story
    EXPECT_EQ(story.playState, 1);
    continueStory(0.5);
    EXPECT_NEAR(story.time(), 4, frameSeconds);
}

TEST_F(StoryTest, noDialogueLineIsSkippedBecauseOfRoundedTimes) {
    begin(R"({"tracks": [
        {"name": "dialogue", "clips": [
            {"class": "SimpleClip", "start": 0.3, "duration": 0.2, "contentStr": "two"},
            {"class": "SimpleClip", "start": 1.1666666666666665, "duration": 0.2, "contentStr": "four"},
            {"class": "SimpleClip", "start": 1.4999999999999998, "duration": 0.2, "contentStr": "six"}]},
        {"name": "sceneDes", "clips": [
            {"class": "SimpleClip", "type": 0, "start": 0.1, "duration": 0.2, "contentStr": "one"},
            {"class": "SimpleClip", "type": 0, "start": 0.5, "duration": 0.6666666666666666, "contentStr": "a long third one"},
            {"class": "SimpleClip", "type": 0, "start": 1.4, "duration": 0.1, "contentStr": "five"},
            {"class": "SimpleClip", "type": 0, "start": 1.7, "duration": 0.2, "contentStr": "seven"}]}]})");
    for (int line = 0; line < 7; ++line) {
        continueStory(2);
        story.Resume();
    }
    EXPECT_THAT(notifications, ElementsAre("0& &one", "0& &two", "0& &a long third one", "0& &four",
                                           "0& &five", "0& &six", "0& &seven"));
}

TEST_F(StoryTest, autoNextContinuesTheStoryAtTheChosenSpeed) {
    story.autoNext = true;
    const struct {
        float speed;
        double typingSeconds, readingSeconds;
    } cases[]{{1, 1, 1}, {2, 0.5, 1}, {3, 1 / 3.0, 0.5}, {4, 0.25, 0.25}};
    for (const auto& [speed, typingSeconds, readingSeconds] : cases) {
        story.speed = speed;
        begin();
        continueStory(typingSeconds - 5 * frameSeconds);
        EXPECT_LT(contentLbl->text().size(), 16U) << speed;
        continueStory(6 * frameSeconds);
        EXPECT_EQ(story.playState, 2) << speed;
        continueStory(readingSeconds - 8 * frameSeconds);
        EXPECT_EQ(story.playState, 2) << speed;
        continueStory(10 * frameSeconds);
        EXPECT_EQ(nameLbl->text(), "Ben") << speed;
        notifications.clear();
    }

    begin();
    continueStory(0.3);
    story.autoNext = false;  // the player switches it off before the line ends
    continueStory(2);
    EXPECT_EQ(nameLbl->text(), "Anna");
    story.autoNext = true;
    story.speed = 1;
    notifications.clear();
    begin();
    story.SkipTimeLine();
    continueStory(0.5);
    story.Resume();  // the player taps before autoNext continues the story
    continueStory(0.125);
    story.SkipTimeLine();
    continueStory(0.75);
    EXPECT_EQ(story.playState, 2)
        << "the second line ended too early, with the waiting time of the first one";
}

TEST_F(StoryTest, autoNextContinuesADialogueLineThatWasSkippedDuringAPause) {
    story.autoNext = true;
    const std::function<void()> waysToStopStory[]{
        [this] { continueStory(0.3); },  // this stops the story at the end of the clip
        [this] { story.PauseTimeLine(); }};
    for (const auto& stopStory : waysToStopStory) {
        begin(R"({"tracks": [{"name": "dialogue", "clips": [
            {"class": "SimpleClip", "duration": 0.2, "heroName": "Anna", "contentStr": "abcdefghijklmnop"},
            {"class": "SimpleClip", "duration": 3, "heroName": "Ben", "contentStr": "you"}]}]})");
        stopStory();
        story.SkipTimeLine();
        EXPECT_EQ(contentLbl->text(), "abcdefghijklmnop");
        continueStory(0.9);
        EXPECT_EQ(nameLbl->text(), "Anna");
        continueStory(0.2);
        EXPECT_EQ(nameLbl->text(), "Ben");
        notifications.clear();
    }
}

TEST_F(StoryTest, aPauseWhileADialogueLineIsTypedLosesNoText) {
    begin();
    continueStory(0.25);
    story.PauseTimeLine();
    EXPECT_EQ(story.playState, 1);
    const double pausedTime = story.time();
    continueStory(0.25 - frameSeconds);
    EXPECT_EQ(story.time(), pausedTime);
    EXPECT_EQ(contentLbl->text(), "abcdefgh");
    story.Resume();
    EXPECT_EQ(story.playState, 1);
    continueStory(0.5);
    EXPECT_EQ(contentLbl->text(), "abcdefghijklmnop");
    EXPECT_EQ(story.time(), 3);
    EXPECT_EQ(story.playState, 2);
    story.Resume();
    continueStory(0.1);
    EXPECT_EQ(nameLbl->text(), "Ben");
    story.PauseTimeLine();
    clock.timeScale(0);
    continueStory(5);
    EXPECT_LT(contentLbl->text().size(), 3U);
    clock.timeScale(1);
}

TEST_F(StoryTest, aDialogueLineThatWasPausedStillWaitsAtItsEnd) {
    story.autoNext = true;
    begin(R"({"tracks": [{"name": "dialogue", "clips": [
        {"class": "SimpleClip", "duration": 3, "tweenPlay": false, "contentStr": "Hello"},
        {"class": "SimpleClip", "duration": 3, "contentStr": "you"}]}]})");
    continueStory(1);
    story.PauseTimeLine();
    EXPECT_EQ(story.gameMode, 1);
    continueStory(3);
    EXPECT_EQ(story.playState, 2);
    story.Resume();
    continueStory(1.9);
    EXPECT_EQ(story.gameMode, 2);
    continueStory(0.6);
    EXPECT_EQ(story.time(), 3);
    continueStory(1);
    EXPECT_EQ(contentLbl->text(), "you");
}

TEST_F(StoryTest, aLongFrameDoesntSkipAShortDialogueLine) {
    for (const bool hasTypewriterEffect : {true, false}) {
        begin(fmt::format(R"({{"tracks": [{{"name": "dialogue", "clips": [
            {{"class": "SimpleClip", "start": 1, "duration": 0.01, "tweenPlay": {0}, "heroName": "A", "contentStr": "one"}},
            {{"class": "SimpleClip", "duration": 0.01, "tweenPlay": {0}, "heroName": "B", "contentStr": "two"}}]}},
            {{"name": "end", "clips": [{{"class": "SimpleClip", "start": 1.02, "duration": 0.01, "clipType": 7}}]}}]}})",
                          hasTypewriterEffect));
        runFrame(30);
        EXPECT_EQ(nameLbl->text(), "A");
        continueStory(0.5);
        EXPECT_EQ(contentLbl->text(), "one");
        story.Resume();
        runFrame(30);
        EXPECT_EQ(nameLbl->text(), "B");
        continueStory(0.5);
        EXPECT_EQ(contentLbl->text(), "two");
        story.Resume();
        runFrame(30);
        EXPECT_THAT(notifications, ElementsAre("0&A&one", "0&B&two", "Polt_Playable_PlayEnd"));
        notifications.clear();
    }
}

TEST_F(StoryTest, loggingOutDuringAStoryRemovesItCompletely) {
    for (const double secondsBeforeLogout : {0.0, 0.3, 2.0}) {
        story.autoNext = true;
        begin();
        story.getHeroImg(7);
        continueStory(secondsBeforeLogout);
        const auto previousLabel = contentLbl;
        const std::string typedText = previousLabel->text();
        story.dispose();
        EXPECT_EQ(story.playState, 0);
        EXPECT_EQ(story.gameMode, 1);
        EXPECT_FALSE(story.object("contentLbl"));
        EXPECT_FALSE(window->find("heroImgObj/heroImg_7"));
        continueStory(2);
        EXPECT_EQ(previousLabel->text(), typedText);

        openWindow();
        notifications.clear();
        begin();
        story.PauseTimeLine();
        story.Resume();
        continueStory(0.5);
        EXPECT_FALSE(contentLbl->text().empty());
        story.dispose();
        openWindow();
        notifications.clear();
    }
    begin();
    window->destroy();
    story.dispose();
    EXPECT_EQ(story.gameMode, 1);
}

TEST_F(StoryTest, aStoryThatCantBeLoadedSendsItsEndEvent) {
    storeStory("broken", R"({"tracks": 5})");
    storeStory("double", R"({"tracks": [{"name": "a", "clips": []}, {"name": "a", "clips": []}]})");
    for (const char* id : {"missing", "broken", "double", "missing"}) {
        story.ChangePlayable(id);
        EXPECT_THAT(notifications, IsEmpty()) << "the end event was sent before ChangePlayable() returned";
        waitForEvent();
        EXPECT_THAT(notifications, ElementsAre("Polt_Playable_PlayEnd")) << id;
        EXPECT_THAT(loggedText, HasSubstr(id));
        notifications.clear();
    }
    const std::string missingPath = UrlManager::fixFileSuffix("/timeline/missing");
    for (int i = 0; i < 3; ++i) {
        bool hasFailed = false;
        loader.LoadPlayable(missingPath, successCallback(""),
                            {.errorFun = [&](LoadRequest&) { hasFailed = true; }});
        while (!hasFailed) runFrame(0);
    }
    ASSERT_TRUE(loader.comparedErrorMap(missingPath));
    story.ChangePlayable("missing");
    EXPECT_THAT(notifications, IsEmpty());
    waitForEvent();
    EXPECT_THAT(notifications, ElementsAre("Polt_Playable_PlayEnd"));
}

TEST_F(StoryTest, aStoryEndsEvenIfAScriptFailsInItsEndEvent) {
    MsgUtil::addEventListener("Polt_Playable_PlayEnd",
                              [](const engine::Value&) { throw engine::ArgumentError("no window"); });
    begin();
    story.StopTimeLine();
    EXPECT_THAT(loggedText, HasSubstr("no window"));
    EXPECT_EQ(story.playState, 0);
    EXPECT_EQ(story.gameMode, 1);
}

TEST_F(StoryTest, onlyTheLastRequestedStoryIsPlayed) {
    const std::string otherStory = R"({"tracks": [{"name": "dialogue", "clips": [
        {"class": "SimpleClip", "duration": 1, "heroName": "Other", "contentStr": "x"}]}]})";
    begin();
    continueStory(0.25);
    notifications.clear();
    storeStory("other", otherStory);
    story.ChangePlayable("missing");
    story.ChangePlayable("story");
    story.ChangePlayable("other");
    story.ChangePlayable("other");
    waitForEvent();
    for (int i = 0; i < 50; ++i) runFrame(0);
    EXPECT_THAT(notifications, ElementsAre("Polt_Playable_LoadComplete"));
    EXPECT_EQ(story.playState, 0);
    story.Play();
    continueStory(0.1);
    EXPECT_EQ(nameLbl->text(), "Other");
    EXPECT_EQ(contentLbl->text(), "x");
    const auto countUsers = [this](const char* id) {
        const auto file =
            loader.getResource(UrlManager::fixFileSuffix(std::string("/timeline/") + id), "test");
        return file ? file->getRefNum() - 1 : 0;
    };
    EXPECT_EQ(countUsers("story"), 0);
    EXPECT_EQ(countUsers("other"), 1);

    notifications.clear();
    story.ChangePlayable("story");
    story.dispose();
    for (int i = 0; i < 50; ++i) runFrame(0);
    EXPECT_THAT(notifications, IsEmpty());
    EXPECT_EQ(countUsers("other"), 0);
}

TEST_F(StoryTest, tracksAndClipsAreFoundByTheirNames) {
    loadStory(R"({"tracks": [
        {"name": "dialogue1", "clips": [
            {"name": "a", "class": "SimpleClip", "duration": 1, "contentStr": "0"},
            {"name": "b_x", "class": "SimpleClip", "duration": 1, "contentStr": "1"},
            {"name": "c", "class": "SimpleClip", "duration": 1, "contentStr": "2"},
            {"name": "b_x", "class": "SimpleClip", "duration": 1, "contentStr": "3"}]},
        {"name": "voice", "kind": "audio", "clips": [{"name": "hello", "duration": 1}]}]})");
    for (const auto& [name, text] : {std::pair{"dialogue1_0", "0"}, {"b_x", "1"}, {"dialogue1_1", "2"}})
        EXPECT_EQ(story.GetClip<SimpleClip>("dialogue1", name)->contentStr, text);
    EXPECT_TRUE(story.GetClip<engine::AudioClipAsset>("voice", "hello"));
    EXPECT_FALSE(story.GetClip<SimpleClip>("voice", "hello"));
    EXPECT_TRUE(story.GetTrack<engine::TimelineTrack>("voice"));
    loggedText.clear();
    EXPECT_FALSE(story.GetClip<SimpleClip>("dialogue1", "a"));
    EXPECT_THAT(loggedText,
                HasSubstr("GetClip Error，Track Dont contain clip，trackName：dialogue1，clipName：a"));
    story.SetBinding("nowhere", *window);
    EXPECT_THAT(loggedText, HasSubstr("nowhere"));
}

TEST(StoryText, storyTextIsSplitIntoCharactersAndWholeTags) {
    const struct {
        std::string text;
        std::vector<std::string> pieces;
    } cases[]{{"a[ff0000]b[-]", {"a", "[ff0000]", "b", "[-]"}},
              {"x[y", {"x", "y"}},
              {"你é😀", {"你", "é", "😀"}},
              {"[[b]c", {"[[b]", "c"}},
              {"[b][/i]", {"[b]", "/", "i", "]"}},
              {"", {}}};
    for (const auto& [text, pieces] : cases) EXPECT_EQ(TimeLineUtil::genRichTxtStr(text), pieces) << text;
}

TEST_F(StoryTest, aLongDialogueLineStaysInItsBoxAndFadesInCompletely) {
    MainWinDefine::V_height = 721;
    contentLbl->overflow(engine::Label::Overflow::resizeHeight);
    contentLbl->width(100);
    std::string text;
    for (int i = 0; i < 40; ++i) text += "word ";
    begin(
        R"({"tracks": [{"name": "dialogue", "clips": [{"class": "SimpleClip", "duration": 30, "conFadeIn": true, "contentStr": ")" +
        text + R"("}]}]})");
    EXPECT_EQ(contentLbl->transform().localPosition(), engine::Vector3(-315, -260, 0));
    EXPECT_NEAR(contentLbl->alpha(), 0.2f, 0.01);
    runFrame(0.25);
    EXPECT_NEAR(contentLbl->alpha(), 0.6f, 0.03);
    runFrame(0.75);
    EXPECT_EQ(contentLbl->alpha(), 1);
    MainWinDefine::V_height = 961;  // the player unfolds his phone
    continueStory(12);
    ASSERT_GT(contentLbl->height(), 100);
    EXPECT_EQ(contentLbl->transform().localPosition().y,
              -260 + static_cast<float>(contentLbl->height()) - 3 * 24);
}

TEST_F(StoryTest, theStoryGuidesTextHasItsOwnTypingSpeed) {
    begin(R"({"tracks": [{"name": "dialogue", "clips": [
        {"class": "SimpleClip", "clipType": 10, "duration": 5, "heroHeadId": 0, "textSpeed": 2,
         "heroHeadStartPos": [100, 50, 0], "txtBgSize": [300.7, 80], "contentStr": "abcdefghijklmnop"},
        {"class": "SimpleClip", "clipType": 11, "duration": 1}]}]})");
    EXPECT_TRUE(window->find("heroGuideObj")->isLive());
    EXPECT_EQ(headIcon->spriteName(), "ui_plot_maikef");
    EXPECT_EQ(window->find("headBg")->transform().localPosition(), engine::Vector3(100, 43, 0));
    EXPECT_EQ(window->find("guideLblBg")->get<engine::Sprite>()->width(), 300);
    EXPECT_EQ(story.gameMode, 1);
    continueStory(0.25 - frameSeconds);
    EXPECT_EQ(guideLbl->text(), "abcdefgh");
    continueStory(0.25);
    EXPECT_EQ(story.playState, 2);
    EXPECT_THAT(notifications, IsEmpty());
    story.Resume();
    continueStory(0.1);
    EXPECT_FALSE(window->find("heroGuideObj")->isLive());
}

TEST_F(StoryTest, storyEffectsHaveAPositionInTheDrawingOrder) {
    window->add<engine::Panel>();
    story.getHitEffect("fire");
    runFrame(frameSeconds);
    const auto effectSprite = window->find("effectObj/eftRenderSp")->get<engine::Sprite>();
    EXPECT_TRUE(effectSprite->drawCall());
    EXPECT_EQ(effectSprite->transform().localToWorldMatrix()[0], engine::Vector4())
        << "the sprite that marks the drawing order is visible";
}

TEST_F(StoryTest, scriptsCanPlayAStory) {
    storeStory("opening", R"({"tracks": [{"name": "dialogue", "clips": [
        {"class": "SimpleClip", "duration": 1, "heroId": 3001, "contentStr": "Hi"}]},
        {"name": "end", "clips": [{"class": "SimpleClip", "start": 1, "duration": 1, "clipType": 7}]}]})");
    story.dispose();
    startScripts(std::string(tableReadingScript) + R"(
        tables.tb_hero_clothes = {[3001] = {name = "Mira"}}
        function tell()
            local story = TimeLineUtil.getInstance()
            local window = engine.SceneObject.make "plot"
            story:Init()
            for _, name in ipairs {"sceneObj", "dialogueObj", "contentLbl", "sceneDesLbl", "nameLbl"} do
                local object = UICreate.createHolon(window)
                if name:find "Lbl" then object:add "Label" end
                story:SetComponents(name, object)
            end
            story:SetComponents("skip", UICreate.createLabel(window, "skip", 0, 0, 100, 30, 20))
            local listener = {onLoaded = function() story:Play() end}
            MsgUtil.addEventListener("Polt_Playable_LoadComplete", listener, listener.onLoaded)
            story:ChangePlayable "opening"
            return story.bindUICompDic:get "skip".text .. #story.bindCompDic
        end
        function tap()
            local story = TimeLineUtil.getInstance()
            if story.playState == 2 then story:Resume() else story:SkipTimeLine() end
        end
    )");
    EXPECT_EQ(call<std::string>("tell"), "skip5");
    waitForEvent();
    continueStory(0.05);
    EXPECT_THAT(notifications, ElementsAre("Polt_Playable_LoadComplete", "1001001&Mira&Hi"));
    call("tap");
    call("tap");
    continueStory(0.05);
    EXPECT_EQ(notifications.back(), "Polt_Playable_PlayEnd");
}

}  // namespace
}  // namespace client
