#pragma once

#include "client/media/AudioItem.h"
#include "client/media/AudioManager.h"
#include "engine/audio/AudioOutput.h"
#include "engine/render/Camera.h"
#include "tests/client/lua/ScriptsTest.h"
#include "tests/client/media/ToneFile.h"
#include "tests/client/resource/MakeTestBundle.h"

#include <fmt/core.h>

#include <cmath>
#include <complex>
#include <cstddef>
#include <cstdint>
#include <map>
#include <numbers>
#include <string>
#include <utility>
#include <vector>

namespace client {

/// Each sound has a tone of its own, so that a test can tell which of them are playing.
class SoundsTest : public ScriptsTest {
protected:
    SoundsTest() {
        cameraObject.add<engine::Camera>();
        cameraObject.add<engine::AudioListener>();
    }

    /// Starts the scripts and the AudioManager with these sounds. Each sound has a name and its columns in
    /// the table "tb_music", like "kind = 1, loop = 1". Missing columns get default values. A sound without a
    /// "fileName" gets its own tone, one second long.
    void defineSounds(const std::vector<std::pair<std::string, std::string>>& sounds) {
        std::string rows;
        for (const auto& [name, row] : sounds) {
            rows += fmt::format("{} = {{{}}}, ", name, row);
            if (row.find("fileName") == row.npos) storeTone(name);
        }
        startScripts(R"(
            local usual = {kind = 6, player_id = 3, play_rate = 100}
            local rows = {)" +
                     rows + R"(}
            local function find(_, id, column)
                local row = rows[id]
                if not row or not column then return row end
                return row[column] or usual[column] or column == "fileName" and id or nil
            end
            function getConfigInLuaInt(...) return find(...) or 0 end
            function getConfigInLua(...) return find(...) end
            function getConfigInLuaContain(...) return find(...) ~= nil end
        )");
        AudioManager::init();
    }
    void storeTone(const std::string& name) {
        const int frequency = 200 + 100 * static_cast<int>(toneFrequencies.size());
        toneFrequencies.emplace(name, frequency);
        storeResource("/audio/" + name + ".ab",
                      makeTestBundle({{name, "audioClip", makeToneWav(frequency, 1)}}));
    }

    /// Plays a sound, and waits until it is loaded.
    void playSound(const std::string& id) {
        AudioManager::play(id);
        waitForSounds();
    }
    /// Waits until no sound is loading.
    void waitForSounds() {
        runFramesUntil([] {
            for (const AudioItem& item : engine::Scenes::getInstance().collect<AudioItem>())
                if (item.isBusy() && !item.isPlaying()) return false;
            return true;
        });
    }

    /// Returns how loud each sound is in the next tenth of a second. 1 means as loud as in its file. Sounds
    /// that can't be heard are left out.
    std::map<std::string, float> measureLoudness() {
        engine::AudioOutput& output = engine::AudioOutput::getInstance();
        output.renderSamples(0.02);  // skips the fading end of sounds that were just stopped
        const std::vector<float> mix = output.renderSamples(0.1);
        std::map<std::string, float> levels;
        for (const auto& [name, frequency] : toneFrequencies)
            if (const float level = toneLoudness(mix, frequency); level > 0.02f) levels[name] = level;
        return levels;
    }
    /// The names of the sounds that can be heard, in alphabetical order.
    std::string heardSounds() {
        std::string names;
        for (const auto& [name, level] : measureLoudness()) names += (names.empty() ? "" : " ") + name;
        return names;
    }

    static float toneLoudness(const std::vector<float>& mix, int frequency) {
        std::complex<double> sum = 0;
        const std::size_t samplesPerChannel = mix.size() / 2;
        for (std::size_t i = 0; i < samplesPerChannel; ++i) {
            const double angle =
                2 * std::numbers::pi * frequency * static_cast<double>(i) / engine::AudioOutput::sampleRate;
            sum += (mix[i * 2] + mix[i * 2 + 1]) / 2.0 * std::polar(1.0, angle);
        }
        return static_cast<float>(std::abs(sum) * 2 / static_cast<double>(samplesPerChannel)) / toneAmplitude;
    }

    engine::SceneObject& cameraObject = engine::SceneObject::make("Main Camera");
    std::map<std::string, int> toneFrequencies;
};

}  // namespace client
