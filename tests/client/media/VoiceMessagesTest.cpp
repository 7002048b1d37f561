#include "client/actor/ThingUtil.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/media/AudioClipCompressor.h"
#include "client/media/AudioDefine.h"
#include "client/media/ChatRecordSound.h"
#include "client/media/MuLawCodec.h"
#include "client/net/Connection.h"
#include "client/net/ConnectionManager.h"
#include "client/net/ProxyManager.h"
#include "client/proto/ProtobufNet.h"
#include "client/proto/messages/Proto50105008.h"
#include "engine/audio/Microphone.h"
#include "engine/core/Gzip.h"
#include "standin/game/Wire.h"
#include "tests/client/media/SoundsTest.h"

#include <limits>

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

enum class VoiceFormat : std::int32_t { speechRecogniserFile, microphone };

/// The content of a voice message, as the chat server sends it.
std::string makeVoiceMessageContent(VoiceFormat format, const std::string& voiceBytes) {
    std::string content;
    engine::appendNumber(content, static_cast<std::int32_t>(format));
    engine::appendNumber(content, static_cast<std::int32_t>(voiceBytes.size()));
    return content + voiceBytes;
}

void receiveVoiceMessage(const std::string& content, double lengthSeconds = 2, std::int32_t errorCode = 0) {
    Proto50105008 message;
    message.voice_id = 7;
    message.voice_length = lengthSeconds;
    message.content = content;
    Connection::handler(standin::encodeReply(50105008, errorCode, ProtobufNet::Serialize(message)));
}

/// Music plays in each test, and repeats without end. Each voice message consists of one tone.
class VoiceMessagesTest : public SoundsTest {
protected:
    VoiceMessagesTest() {
        storeTone("voice");
        defineSounds({{"music", "player_id = 1, kind = 1, loop = 1"},
                      {"click", "player_id = 4, loop = 1"},
                      {"speech", "player_id = 0, loop = 1"}});
        ProxyManager::initProxy();
        for (const char* event : {"CHAT_PLAY_SOUND", "VOICE_DONE"})
            MsgUtil::addEventListener(
                event, [this](const engine::Value& value) { notifications.push_back(value.text()); });
        playSound("music");
    }

    std::string makeVoiceWav(double seconds) const {
        return makeToneWav(toneFrequencies.at("voice"), seconds);
    }
    std::string makeToneMessage(double seconds) const {
        return makeVoiceMessageContent(VoiceFormat::speechRecogniserFile,
                                       engine::gzip(makeVoiceWav(seconds)));
    }
};

TEST_F(VoiceMessagesTest, otherSoundsAreMutedWhileAVoiceMessagePlays) {
    PlayerData::getInstance().setSettingValue(SettingDefine::VOICE_VOLUME, 50);
    receiveVoiceMessage(makeToneMessage(10), 2.9);
    EXPECT_THAT(notifications, ElementsAre("7_2"));
    playSound("click");  // muted, too, although it starts after the voice message
    EXPECT_EQ(heardSounds(), "voice");
    EXPECT_NEAR(measureLoudness()["voice"], 0.5, 0.05)
        << "the volume setting must apply to the first message, too";
    AudioManager::allMusicDownTo(0);
    runFramesFor(2.7);
    EXPECT_EQ(heardSounds(), "voice");
    runFramesFor(0.5);
    EXPECT_EQ(heardSounds(), "click music")
        << "other sounds must return a second after the message's stated length";
}

TEST_F(VoiceMessagesTest, otherSoundsReturnWhenTheVoiceMessageEnds) {
    for (const double statedLength : {1e300, std::numeric_limits<double>::infinity(), 3.0,
                                      std::numeric_limits<double>::quiet_NaN(), -5.0}) {
        const double voiceSeconds = statedLength > 0 ? 1.8 : 0.8;
        receiveVoiceMessage(makeToneMessage(voiceSeconds), statedLength);
        EXPECT_EQ(heardSounds(), "voice") << statedLength;
        runFramesFor(voiceSeconds - 0.1);
        EXPECT_EQ(heardSounds(), "") << statedLength;
        runFramesFor(0.15);
        EXPECT_EQ(heardSounds(), "music") << statedLength;
    }
    receiveVoiceMessage(makeToneMessage(70), 70);  // longer than anybody can record
    runFramesFor(61.1);
    EXPECT_EQ(heardSounds(), "music");
    EXPECT_THAT(notifications, ElementsAre("7_1", "7_1", "7_1", "7_0", "7_0", "7_60"));
}

TEST_F(VoiceMessagesTest, aVoiceMessageEndsAtTheNextMessageOrTheLogout) {
    receiveVoiceMessage(makeToneMessage(5), 1);
    runFramesFor(1.5);
    receiveVoiceMessage(makeToneMessage(5), 1);
    runFramesFor(1.5);
    EXPECT_EQ(heardSounds(), "voice");
    clock.timeScale(0);  // a paused fight
    receiveVoiceMessage(makeToneMessage(5), 1);
    runFramesFor(2.1);
    FrameTimerManager::getInstance().frameHandle(false);
    EXPECT_EQ(heardSounds(), "music");
    clock.timeScale(1);

    receiveVoiceMessage(makeToneMessage(5), 1);
    AudioManager::removeAllSound();
    playSound("music");
    EXPECT_EQ(heardSounds(), "music");
}

TEST_F(VoiceMessagesTest, stoppingAVoiceMessageUnmutesTheOtherSounds) {
    receiveVoiceMessage(makeToneMessage(5), 5);
    AudioManager::stop(AudioDefine::CHAT_PLAYER);
    EXPECT_EQ(heardSounds(), "music");

    receiveVoiceMessage(makeToneMessage(1), 1);
    // This sound replaces the voice message, because only one sound with player_id 0 can play at a time.
    playSound("speech");
    EXPECT_EQ(heardSounds(), "music speech");
    runFramesFor(2);
    EXPECT_EQ(heardSounds(), "music speech") << "the speech has ended together with the voice message";
}

TEST_F(VoiceMessagesTest, aSceneWithoutMusicStaysSilentAfterAVoiceMessage) {
    receiveVoiceMessage(makeToneMessage(1), 1);
    ThingUtil::instance().initSceneSound(1);
    runFramesFor(5);
    EXPECT_EQ(heardSounds(), "");
}

TEST_F(VoiceMessagesTest, aRecordedVoiceMessageCanBeSentAndPlayed) {
    engine::files::write(folder / "voice.wav", makeVoiceWav(2));
    engine::microphone::useFileAsMicrophone(folder / "voice.wav");
    luaManager.lua()->runCode(R"(
        recorder = ChatRecordSound.getInstance()
        recorder:startRecord()
        assert(recorder.isCanRecord == 1 and recorder.MicrophoneChannel == 1 and not recorder.soundByte)
    )",
                              "test");
    runFramesFor(1.5);
    luaManager.lua()->runCode(R"(
        recorder:stopRecord()
        assert(math.abs(recorder.voiceTime - 1.5) < 0.1)
        recorder:stopRecord()
        recorder:setVoiceWord(1, "not asked for")
        recorder:setVoiceWord(0, "hello")
        assert(recorder.voiceWord == "hello")
    )",
                              "test");
    EXPECT_THAT(notifications, ElementsAre("", ""))
        << "there must be one event for the voice and one for its words";

    const std::string recordedVoice = ChatRecordSound::getInstance()->soundByte().value();
    EXPECT_EQ(engine::gunzip(recordedVoice).size(), 30 * 8000u);
    receiveVoiceMessage(makeVoiceMessageContent(VoiceFormat::microphone, recordedVoice),
                        ChatRecordSound::getInstance()->voiceTime());
    EXPECT_EQ(heardSounds(), "voice");
    EXPECT_NEAR(measureLoudness()["voice"], 1, 0.1);

    luaManager.lua()->runCode(R"(
        recorder:startRecord()
        assert(recorder.voiceWord == "", "the next message has its own words")
        recorder:clear()
        assert(not recorder.soundByte)
    )",
                              "test");
}

TEST_F(VoiceMessagesTest, aVoiceRecordingEndsAfterThirtySeconds) {
    engine::files::write(folder / "voice.wav", makeVoiceWav(50));
    engine::microphone::useFileAsMicrophone(folder / "voice.wav");
    const auto recorder = ChatRecordSound::getInstance();
    recorder->startRecord();
    runFramesFor(45);
    recorder->stopRecord();
    EXPECT_FLOAT_EQ(recorder->voiceTime(), 30);
}

TEST_F(VoiceMessagesTest, theLogoutStopsARunningVoiceRecording) {
    engine::files::write(folder / "voice.wav", makeVoiceWav(2));
    engine::microphone::useFileAsMicrophone(folder / "voice.wav");
    const auto recorder = ChatRecordSound::getInstance();
    recorder->startRecord();
    recorder->stopRecord();
    recorder->startRecord();
    notifications.clear();
    ConnectionManager::getInstace().loginOut();
    recorder->stopRecord();
    recorder->setVoiceWord(0, "words that come late");
    EXPECT_THAT(notifications, IsEmpty());
    EXPECT_FALSE(recorder->soundByte());
}

TEST_F(VoiceMessagesTest, recordingFailsWithoutAMicrophone) {
    luaManager.lua()->runCode(R"(
        recorder = ChatRecordSound()
        recorder:startRecord()
        recorder:stopRecord()
        assert(recorder.isCanRecord == 0 and not recorder.soundByte)
    )",
                              "test");
    EXPECT_THAT(notifications, IsEmpty());
}

TEST_F(VoiceMessagesTest, damagedVoiceMessagesAreIgnored) {
    const std::string validWav = makeVoiceWav(0.5);
    const auto makeChangedWav = [&validWav](std::size_t offset, std::int32_t number) {
        std::string file = validWav;
        std::memcpy(file.data() + offset, &number, sizeof(number));
        return engine::gzip(file);
    };
    const std::string wavHeader = validWav.substr(0, 36);
    const auto makeWavWithExtraChunk = [&](std::int32_t size) {
        std::string file = wavHeader + "LIST";
        engine::appendNumber(file, size);
        return engine::gzip(file + validWav.substr(36));
    };
    const std::string gzipBomb = engine::gzip(std::string(100 << 20, 'x'));

    const std::pair<const char*, std::string> messages[]{
        {"empty", ""},
        {"truncated header", "abc"},
        {"voice data shorter than its stated size",
         makeVoiceMessageContent(VoiceFormat::microphone, "abc").substr(0, 10)},
        {"negative size", std::string("\1\0\0\0\xFF\xFF\xFF\xFF", 8)},
        {"voice data that isn't gzip", makeVoiceMessageContent(VoiceFormat::microphone, "abc")},
        {"gzip without content", makeVoiceMessageContent(VoiceFormat::microphone, engine::gzip(""))},
        {"gzip bomb as a microphone recording", makeVoiceMessageContent(VoiceFormat::microphone, gzipBomb)},
        {"gzip bomb as a WAV file", makeVoiceMessageContent(VoiceFormat::speechRecogniserFile, gzipBomb)},
        {"not a WAV file",
         makeVoiceMessageContent(VoiceFormat::speechRecogniserFile, engine::gzip("RIFF and nothing more"))},
        {"WAV file without a data chunk",
         makeVoiceMessageContent(VoiceFormat::speechRecogniserFile, engine::gzip(wavHeader))},
        {"WAV file that ends before its samples",
         makeVoiceMessageContent(VoiceFormat::speechRecogniserFile, engine::gzip(validWav.substr(0, 44)))},
        {"WAV file with half a sample at the end",
         makeVoiceMessageContent(VoiceFormat::speechRecogniserFile, engine::gzip(validWav + "x"))},
        {"WAV chunk with a negative size",
         makeVoiceMessageContent(VoiceFormat::speechRecogniserFile, makeWavWithExtraChunk(-8))},
        {"WAV chunk larger than the file",
         makeVoiceMessageContent(VoiceFormat::speechRecogniserFile, makeWavWithExtraChunk(1 << 30))},
        {"sample rate 0", makeVoiceMessageContent(VoiceFormat::speechRecogniserFile, makeChangedWav(24, 0))},
        {"negative sample rate",
         makeVoiceMessageContent(VoiceFormat::speechRecogniserFile, makeChangedWav(24, -8000))},
    };
    for (const auto& [name, content] : messages) {
        receiveVoiceMessage(content);
        EXPECT_EQ(heardSounds(), "music") << name;
    }
    receiveVoiceMessage(makeToneMessage(1), 1, -3);
    EXPECT_THAT(notifications, IsEmpty());

    // If the file states a wrong size for its sound data, this size is ignored. Other parts of the file
    // before the sound data are skipped.
    receiveVoiceMessage(makeVoiceMessageContent(VoiceFormat::speechRecogniserFile, makeChangedWav(40, -1)));
    EXPECT_EQ(heardSounds(), "voice");
    receiveVoiceMessage(makeVoiceMessageContent(VoiceFormat::speechRecogniserFile, makeWavWithExtraChunk(0)));
    EXPECT_EQ(heardSounds(), "voice");
}

TEST(MuLawCodec, muLawCodesFollowTheTelephoneStandard) {
    const std::vector<std::int16_t> samples{0, 1, -1, 1000, 32635, 32767, -32768};
    const std::string codes = MuLawCodec::Encode(samples);
    EXPECT_EQ(codes, "\xFF\xFF\x7F\xCE\x80\x80" + std::string(1, '\0'));
    EXPECT_THAT(MuLawCodec::Decode(codes), ElementsAre(0, 0, 0, 988, 32124, 32124, -32124));
    EXPECT_THAT(MuLawCodec::Decode("\x7F"), ElementsAre(0));
    for (int sample = -32768; sample < 32768; ++sample) {
        const auto value = static_cast<std::int16_t>(sample);
        const int decodedSample = MuLawCodec::Decode(MuLawCodec::Encode({&value, 1}))[0];
        ASSERT_LE(std::abs(decodedSample - sample), 4 + std::abs(sample) / 16) << sample;
    }
}

TEST_F(VoiceMessagesTest, faintNoiseInAVoiceMessageIsSentAsSilence) {
    auto& clip = engine::AudioClip::make("noise", 6, 1, 8000);
    const auto toFloatSample = [](float value) { return value / 32767 * 1.0001f; };
    clip.samples(std::vector{toFloatSample(-3), toFloatSample(4), 0.0f, toFloatSample(-6), 1.5f, -1.5f});
    const auto decodedSamples =
        MuLawCodec::Decode(engine::gunzip(AudioClipCompressor::CompressAudioClip(clip)));
    EXPECT_THAT(decodedSamples, ElementsAre(0, 0, 0, -8, 32124, -32124));
}

TEST_F(VoiceMessagesTest, scriptsStartPauseAndStopSounds) {
    const auto runScript = [this](const char* text) { luaManager.lua()->runCode(text, "test"); };
    runScript("LuaUtil.playMusic('click')");
    waitForSounds();
    EXPECT_EQ(heardSounds(), "click music");
    runScript("LuaUtil.updateAudioPause(1, true)");
    EXPECT_EQ(heardSounds(), "click");
    runScript("LuaUtil.updateAudioPause(1, false, false, nil) LuaUtil.stopAudio(4, 'music')");
    EXPECT_EQ(heardSounds(), "click music");
    runScript("LuaUtil.setValue(114, 0)");
    EXPECT_EQ(heardSounds(), "");
    runScript("LuaUtil.setValue(115, 0) LuaUtil.stopAudio(4, nil, true)");
    EXPECT_EQ(heardSounds(), "music");

    PlayerData::getInstance().setSettingValue(SettingDefine::MUSIC_VOLUME, 0);
    runScript("LuaUtil.setValue(101, 1)");
    EXPECT_EQ(heardSounds(), "");
    PlayerData::getInstance().setSettingValue(SettingDefine::MUSIC_VOLUME, 100);
    runScript("LuaUtil.setValue(101, 1)");
    receiveVoiceMessage(makeToneMessage(5));
    runScript("LuaUtil.setValue(113, 0)");
    EXPECT_EQ(heardSounds(), "music");
    runScript("LuaUtil.setValue(103, 1)");
    EXPECT_EQ(heardSounds(), "");
}

}  // namespace
}  // namespace client
