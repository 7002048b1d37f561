#include "client/core/GlobalVar.h"
#include "client/data/PlayerData.h"
#include "client/media/AudioDefine.h"
#include "client/scene/Scene3DManager.h"
#include "engine/core/Random.h"
#include "tests/client/media/SoundsTest.h"

#include <functional>

namespace client {
namespace {

using testing::AllOf;
using testing::Ge;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Le;
using testing::Not;

/// A sound that repeats until it is stopped: its name, and its columns in the table "tb_music".
std::pair<std::string, std::string> makeLoopingSound(const std::string& name, int playerId,
                                                     const std::string& moreColumns = "") {
    return {name, fmt::format("player_id = {}, loop = 1, {}", playerId, moreColumns)};
}

void changeSetting(const char* name, int value) {
    PlayerData::getInstance().setSettingValue(name, value);
}

TEST_F(SoundsTest, eachGroupOfSoundsLimitsHowManyPlaySimultaneously) {
    const std::pair<int, std::string> expectedSounds[]{
        {0, "g"}, {1, "g"},     {3, "a b c d e"}, {4, "g"},
        {5, "g"}, {6, "a b c"}, {8, "g"},         {7, "a b c d e f g"},
        {9, "g"}, {10, ""},     {-1, ""},
    };
    const std::string names = "abcdefg";
    std::vector<std::pair<std::string, std::string>> rows;
    for (const char name : names) storeTone({name});
    for (const auto& [playerId, sounds] : expectedSounds)
        for (const char name : names)
            rows.push_back(makeLoopingSound(fmt::format("{}_{}", name, playerId + 1), playerId,
                                            fmt::format("fileName = '{}'", name)));
    defineSounds(rows);
    for (const auto& [playerId, sounds] : expectedSounds) {
        for (const char name : names) AudioManager::play(fmt::format("{}_{}", name, playerId + 1));
        waitForSounds();
        EXPECT_EQ(heardSounds(), sounds) << "player_id " << playerId;
        AudioManager::removeAllSound();
        EXPECT_EQ(heardSounds(), "");
    }
}

TEST_F(SoundsTest, theSoundTableDefinesWhenAndHowOftenASoundPlays) {
    defineSounds({{"once", ""},
                  {"late", "delay_time = 30"},
                  {"music", "player_id = 1, kind = 1, loop = 1"},
                  {"never", "play_rate = -1"}});
    playSound("music");
    playSound("once");
    playSound("late");
    playSound("never");
    EXPECT_EQ(heardSounds(), "music once");
    runFramesFor(1.05);
    EXPECT_EQ(heardSounds(), "late music");
    runFramesFor(1);
    EXPECT_EQ(heardSounds(), "music");

    loggedText.clear();
    AudioManager::play("unknown");
    AudioManager::play("");
    tick();
    EXPECT_EQ(loggedText, "no tb_music:unknown\n");
    AudioManager::stop("music");
    EXPECT_EQ(heardSounds(), "");
}

TEST_F(SoundsTest, aUniqueSoundNeverPlaysTwiceAtTheSameTime) {
    defineSounds({{"alone", "unique = 1"}, {"many", ""}});
    for (const char* id : {"alone", "alone", "many", "many"}) playSound(id);
    EXPECT_NEAR(measureLoudness()["alone"], 1, 0.05);
    EXPECT_NEAR(measureLoudness()["many"], 2, 0.1);
    runFramesFor(1.1);
    playSound("alone");
    EXPECT_EQ(heardSounds(), "alone");
}

TEST_F(SoundsTest, musicThatHasFadedOutCanBePlayedAgain) {
    defineSounds({makeLoopingSound("town", 1, "unique = 1")});
    playSound("town");
    for (const double seconds : {0.5, 5.0}) {
        AudioManager::allMusicDownTo(0, AudioDefine::BG_PLAYER);  // happens when a scene without music opens
        runFramesFor(seconds);
        playSound("town");
        runFramesFor(5);
        EXPECT_NEAR(measureLoudness()["town"], 1, 0.05)
            << "seconds between fading out and playing again: " << seconds;
    }
}

TEST_F(SoundsTest, thePlayRateIsTheChanceThatASoundPlays) {
    AudioVo sound;
    const auto countPlaysIn1000Tries = [&sound](std::int32_t rate) {
        sound.play_rate = rate;
        int playCount = 0;
        for (int i = 0; i < 1000; ++i) playCount += sound.canPlay();
        return playCount;
    };
    engine::random::seed(5);
    EXPECT_THAT(countPlaysIn1000Tries(0), AllOf(Ge(1), Le(30)));
    EXPECT_THAT(countPlaysIn1000Tries(50), AllOf(Ge(440), Le(580)));
    EXPECT_EQ(countPlaysIn1000Tries(99), 1000);
    EXPECT_EQ(countPlaysIn1000Tries(100), 1000);
}

TEST_F(SoundsTest, eachKindOfSoundHasItsOwnVolumeSetting) {
    defineSounds({{"music", "kind = 1, loop = 1"},
                  {"click", "kind = 2, loop = 1"},
                  {"words", "kind = 5, loop = 1"},
                  {"skill", "kind = 6, loop = 1"}});
    changeSetting(SettingDefine::MUSIC_VOLUME, 50);
    changeSetting(SettingDefine::SOUND_VOLUME, 20);
    for (const char* id : {"music", "click", "words", "skill"}) playSound(id);
    auto levels = measureLoudness();
    EXPECT_NEAR(levels["music"], 0.5, 0.03);
    EXPECT_NEAR(levels["click"], 0.2, 0.03);
    EXPECT_NEAR(levels["words"], 1, 0.05);
    EXPECT_NEAR(levels["skill"], 0.2, 0.03);

    changeSetting(SettingDefine::IS_PLAY_MUSIC, 0);
    changeSetting(SettingDefine::IS_PLAY_SOUND, 0);
    AudioManager::resetMosicVolumn(AudioDefine::EFFECT_PLAYER);
    measureLoudness();
    EXPECT_EQ(heardSounds(), "click skill words") << "sounds that are already playing must continue";
    AudioManager::stop(AudioDefine::EFFECT_PLAYER);
    for (const char* id : {"music", "click", "words", "skill"}) playSound(id);
    EXPECT_EQ(heardSounds(), "skill words");
}

TEST_F(SoundsTest, oldMusicFadesOutAndNewMusicFadesIn) {
    defineSounds({makeLoopingSound("town", 1), makeLoopingSound("hall", 1)});
    const auto runFadeSteps = [this](int steps) {
        for (int i = 0; i < steps; ++i) runFrame(0.101);
    };
    playSound("town");
    AudioManager::allMusicDownTo(0, AudioDefine::BG_PLAYER, true);
    runFadeSteps(10);
    EXPECT_NEAR(measureLoudness()["town"], 0.5, 0.03);
    runFadeSteps(10);
    EXPECT_EQ(heardSounds(), "");
    EXPECT_FALSE(AudioManager::isPlaying(AudioDefine::BG_PLAYER, "town"));

    // ThingUtil::initSceneSound() makes these three calls. The music fades in even if its file loads slowly.
    for (const char* music : {"hall", "town"}) {
        AudioManager::play(music);
        AudioManager::allMusicDownTo(0, AudioDefine::BG_PLAYER, false, false);
        AudioManager::allMusicDownTo(1, AudioDefine::BG_PLAYER);
        waitForSounds();
        EXPECT_LT(measureLoudness()[music], 0.1);
        runFadeSteps(10);
        EXPECT_NEAR(measureLoudness()[music], 0.5, 0.06);
        runFadeSteps(10);
        EXPECT_NEAR(measureLoudness()[music], 1, 0.03);
    }

    // The fade of the old music doesn't affect the new one.
    AudioManager::allMusicDownTo(0, AudioDefine::BG_PLAYER, true);
    playSound("hall");
    runFadeSteps(30);
    EXPECT_EQ(heardSounds(), "hall");
}

TEST_F(SoundsTest, musicThatFadesInWhileMutedIsAudibleAfterwards) {
    defineSounds({makeLoopingSound("town", 1)});
    AudioManager::muteAllMusic();  // as if a video played while the scene opens
    playSound("town");
    AudioManager::allMusicDownTo(0, AudioDefine::BG_PLAYER, false, false);
    AudioManager::allMusicDownTo(1, AudioDefine::BG_PLAYER);
    runFramesFor(3);
    EXPECT_EQ(heardSounds(), "");
    AudioManager::playAllMusic();
    EXPECT_EQ(heardSounds(), "town");
}

TEST_F(SoundsTest, musicThatLoadsAfterItsSceneWasClosedStaysSilent) {
    defineSounds({makeLoopingSound("town", 1)});
    AudioManager::play("town");
    AudioManager::allMusicDownTo(0, AudioDefine::BG_PLAYER, false, false);
    AudioManager::allMusicDownTo(1, AudioDefine::BG_PLAYER);
    AudioManager::allMusicDownTo(0, AudioDefine::BG_PLAYER);  // the next scene has no music
    waitForSounds();
    runFramesFor(3);
    AudioManager::playAllMusic();  // happens at the end of a voice message
    EXPECT_EQ(heardSounds(), "");
}

TEST_F(SoundsTest, skillSoundsPauseAndResumeWithTheFight) {
    defineSounds({makeLoopingSound("hit", 7), makeLoopingSound("shout", 7), makeLoopingSound("town", 1)});
    for (const char* id : {"hit", "town"}) playSound(id);
    clock.timeScale(0);
    AudioManager::updateAudioPause(AudioDefine::SKILL_PLAYER, true);
    AudioManager::play("shout");
    runFramesUntil([&] { return loader.hasResource("/audio/shout.ab"); });
    runFramesFor(1);
    EXPECT_EQ(heardSounds(), "town");
    clock.timeScale(1);
    AudioManager::updateAudioPause(AudioDefine::SKILL_PLAYER, false);
    EXPECT_EQ(heardSounds(), "hit shout town");
    AudioManager::updateAudioPause(AudioDefine::SKILL_PLAYER, true, false, "hit");
    EXPECT_EQ(heardSounds(), "shout town");
}

TEST_F(SoundsTest, damagedSoundsDontBlockOtherSounds) {
    defineSounds({makeLoopingSound("good", 3), makeLoopingSound("bad", 3), makeLoopingSound("empty", 3),
                  makeLoopingSound("skill", 7), makeLoopingSound("place", 2)});
    for (const char* name : {"bad", "skill", "place"})
        storeResource(fmt::format("/audio/{}.ab", name), "no bundle");
    storeResource("/audio/empty.ab", makeTestBundle({{"text", "text", "no sound"}}));
    for (int i = 0; i < 8; ++i)
        for (const char* id : {"bad", "empty", "skill", "place"}) playSound(id);
    runFramesFor(0.1);
    playSound("good");
    EXPECT_EQ(heardSounds(), "good");
    // One AudioItem is left for player_id 3 and one for player_id 7, but none for the sound in the scene.
    EXPECT_EQ(engine::Scenes::getInstance().collect<AudioItem>().size(), 2u);
    EXPECT_FALSE(engine::Scenes::getInstance().find("place"));
}

TEST_F(SoundsTest, musicStartsLaterIfItsFileIsMissingAtFirst) {
    defineSounds({makeLoopingSound("town", 1, "kind = 1, fileName = 'late'")});
    AudioManager::play("town");
    // Waits until the first try to load the music has failed.
    runFramesUntil([&] { return loader.comparedErrorMap("/audio/late.ab", 1); });
    runFramesFor(1);
    storeTone("late");
    runFramesFor(11);
    waitForSounds();
    EXPECT_EQ(heardSounds(), "late");
}

TEST_F(SoundsTest, onlyTheMusicThatWasRequestedLastIsPlayed) {
    defineSounds({makeLoopingSound("first", 1), makeLoopingSound("second", 1)});
    AudioManager::play("first");
    // Waits until the file is loaded, but not until AudioManager is notified.
    runFramesUntil([&] { return loader.hasResource("/audio/first.ab"); });
    playSound("second");
    EXPECT_EQ(heardSounds(), "second");
    EXPECT_EQ(loader.getResource("/audio/first.ab", "test")->getRefNum(), 1)
        << "AudioManager still uses the file of the first sound";
}

TEST_F(SoundsTest, removingAllSoundsRemovesTheirComponentsFromTheCamera) {
    defineSounds({makeLoopingSound("a", 3), makeLoopingSound("b", 7), makeLoopingSound("c", 1)});
    for (int i = 0; i < 3; ++i) {
        for (const char* id : {"a", "b", "c"}) playSound(id);
        EXPECT_EQ(heardSounds(), "a b c");
        AudioManager::removeAllSound();
        EXPECT_TRUE(cameraObject.getAll<AudioItem>().empty());
        EXPECT_TRUE(cameraObject.getAll<engine::AudioSource>().empty());
    }
}

TEST_F(SoundsTest, aSoundInTheSceneIsQuieterFromFarAway) {
    const auto columnsForSoundAt = [](int x, const char* moreColumns) {
        return fmt::format("player_id = 2, px = {}, minDistance = 1, maxDistance = 11, {}", x, moreColumns);
    };
    defineSounds({{"near", columnsForSoundAt(1, "")},
                  {"middle", columnsForSoundAt(6, "")},
                  {"far", columnsForSoundAt(20, "")},
                  {"river", columnsForSoundAt(1, "loop = 1")}});
    for (const char* id : {"near", "middle", "far", "river"}) playSound(id);
    const auto levels = measureLoudness();
    EXPECT_GT(levels.at("near"), levels.at("middle") * 1.5f);
    EXPECT_FALSE(levels.contains("far"));
    EXPECT_TRUE(engine::Scenes::getInstance().find("near"));
    runFramesFor(1.2);
    for (const char* id : {"near", "middle", "far"})
        EXPECT_FALSE(engine::Scenes::getInstance().find(id)) << id;
    EXPECT_EQ(heardSounds(), "river");
}

TEST_F(SoundsTest, changingTheSceneStopsItsSoundsButNotTheMusic) {
    defineSounds({makeLoopingSound("river", 2, "minDistance = 1, maxDistance = 11"),
                  makeLoopingSound("mill", 6), makeLoopingSound("music", 1)});
    playSound("music");
    Scene3DManager& scenes = Scene3DManager::instance();
    const auto openScene = [&](int id) { scenes.OpenSceneBySceneId(id, {}, false, 0); };
    const std::function<void()> sceneChanges[]{
        [&] { openScene(1); }, [&] { openScene(2); },
        [&] { openScene(1); }, [&] { scenes.destorySceneBySceneId(0); },
        [&] { openScene(2); }, [&] { scenes.destoryAllScene(); }};
    for (const auto& changeScene : sceneChanges) {
        for (const char* id : {"river", "mill"}) playSound(id);
        EXPECT_EQ(heardSounds(), "mill music river");
        changeScene();
        EXPECT_EQ(heardSounds(), "music");
    }
    EXPECT_FALSE(engine::Scenes::getInstance().find("river"));
}

TEST_F(SoundsTest, theLoginMusicPlaysWithoutASoundTable) {
    storeTone("10000");
    AudioManager::play("LOGIN_WIN_BG");  // ignored, because AudioManager::init() hasn't been called yet
    waitForSounds();
    EXPECT_EQ(heardSounds(), "");
    AudioManager::init();
    playSound("LOGIN_WIN_BG");
    runFramesFor(2);
    EXPECT_EQ(heardSounds(), "10000");
}

TEST_F(SoundsTest, aThousandSoundsStartedInOneFrameAllEnd) {
    defineSounds({{"hit", "player_id = 7"}, {"coin", ""}});
    for (int i = 0; i < 1000; ++i)
        for (const char* id : {"hit", "coin"}) AudioManager::play(id);
    waitForSounds();
    EXPECT_THAT(heardSounds(), HasSubstr("hit"));
    runFramesFor(1.2);
    EXPECT_EQ(heardSounds(), "");
    for (const AudioItem& item : cameraObject.getAll<AudioItem>()) ASSERT_FALSE(item.isBusy());
}

TEST_F(SoundsTest, soundsCanPlayAgainAfterTheirLoadsWereCancelled) {
    defineSounds({{"hit", "player_id = 3"}, {"music", "player_id = 1"}, {"bell", "player_id = 6"}});
    for (int i = 0; i < 6; ++i)
        for (const char* id : {"hit", "bell"}) AudioManager::play(id);
    loader.clearAllLoading();
    runFrame(0.1);
    for (const char* id : {"hit", "music", "bell"}) playSound(id);
    EXPECT_EQ(heardSounds(), "bell hit music");
}

TEST_F(SoundsTest, musicContinuesToFadeOutWhileTheGameIsPaused) {
    defineSounds({{"music", "player_id = 1, loop = 1"}});
    playSound("music");
    clock.timeScale(0);
    AudioManager::allMusicDownTo(0, 1);
    for (int i = 0; i < 30; ++i) {
        tick(0.11);
        engine::Frame::getInstance().run();
        FrameTimerManager::getInstance().frameHandle(false);
    }
    EXPECT_EQ(heardSounds(), "");
    clock.timeScale(1);
}

}  // namespace
}  // namespace client
