/*
 * Plays short sounds through IMMWaveAudio and compares what lands in the file "heard" with what
 * the volume, mixer and channel settings should make of them. folder() prepares the directory, the
 * screen and the environment once, so each test calls it before it makes a device. played()
 * removes the old file, plays to the end and reads the new one. The master and mixer settings
 * outlive a single call of played(), so the tests set them back when they are done.
 */
#include "check.h"
#include "immamix.hpp"
#include "immmaud.hpp"
#include "immwave.hpp"
#include "platform/window/testscreen.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>
#include <vector>

static const std::string& folder()
{
    // The string is on the heap and never deleted because the atexit handler still needs it. A
    // plain static string would be finished only after the handler was registered, and so be
    // destroyed before the handler ran.
    static const std::string& path = *new std::string([] {
        std::string name = std::filesystem::temp_directory_path() / "orvik-output.XXXXXX";
        // mkdtemp writes the real name over the X's, so the variables below can be set only after
        // it.
        CHECK(mkdtemp(name.data()) && testScreenOpen(800, 600));
        setenv("ORVIK_PROFILES", name.c_str(), true);
        setenv("ORVIK_MEDIA_SPEED", "100", true);
        setenv("ORVIK_SOUND", (name + "/heard").c_str(), true);
        atexit([] { std::filesystem::remove_all(folder()); });
        return name;
    }());
    return path;
}

static std::vector<int> heard()
{
    // A missing file gives no samples. A last odd byte fails the read and is left out.
    std::ifstream file(folder() + "/heard", std::ios::binary);
    std::vector<int> samples;
    for (std::int16_t sample; file.read(reinterpret_cast<char*>(&sample), sizeof sample);)
        samples.push_back(sample);
    return samples;
}

// What is heard of sound with two sides.
static std::vector<int> played(const std::vector<std::int16_t>& samples)
{
    std::filesystem::remove(folder() + "/heard");
    IMMWaveAudio player;
    IMMAudioBuffer buffer(reinterpret_cast<const char*>(samples.data()), samples.size() * 2);
    player.pasteFromBuffer(buffer);
    player.play(IMMTime(0), IMMTime(), false, IMMDevice::wait);
    return heard();
}
static const std::vector<std::int16_t> loud{10000, -10000};

TEST("master audio holds for what every device plays, and its settings are saved one by one")
{
    folder();
    IMMMasterAudio master;
    CHECK(master.volume() == 100 && master.areSpeakersEnabled() && master.areHeadphonesEnabled());
    CHECK(played(loud) == std::vector({10000, -10000}));

    master.setVolume(40).saveVolume().setVolume(25);
    CHECK(master.volume() == 25 && master.volume(IMMMasterAudio::saved) == 40);
    CHECK(played(loud) == std::vector({2500, -2500}));

    master.disableSpeakers().saveSpeakersSetting();
    CHECK(!master.areSpeakersEnabled(IMMMasterAudio::saved) && master.areHeadphonesEnabled());
    CHECK(played(loud) == std::vector({2500, -2500}));
    master.disableHeadphones();
    CHECK(!master.areHeadphonesEnabled() && master.areHeadphonesEnabled(IMMMasterAudio::saved));
    CHECK(played(loud) == std::vector({0, 0}));
    master.enableSpeakers();
    // A new object sees the volume that another one set, so the current volume doesn't belong to
    // the object.
    CHECK_EQUAL(IMMMasterAudio().volume(), 25);

    // The settings are kept in this folder, so without it the volume can't be changed. It has to
    // come back under its name for the following lines and for the removal at exit.
    std::filesystem::rename(folder(), folder() + ".away");
    CHECK_THROWS(IAccessError, master.setVolume(10));
    std::filesystem::rename(folder() + ".away", folder());
    master.setVolume(100);
}

TEST("the amplifier changes what the program plays")
{
    folder();
    IMMAmpMixer mixer;
    CHECK(mixer.deviceType() == IMMDevice::amplifierMixer && mixer.balance() == 50);
    mixer.setBalance(75).setGain(25);
    CHECK(mixer.balance() == 75 && mixer.gain() == 25);
    // The right side is halved by the gain. The left side is halved once more by the balance:
    // 10000 / 2 / 2 = 2500.
    CHECK(played(loud) == std::vector({2500, -5000}));
    mixer.setBalance(50).setGain(100);
    // Sound that gets too loud stops at the limits of 16 bits and doesn't wrap round to the other
    // sign.
    CHECK(played(loud) == std::vector({32767, -32768}));
    mixer.setGain(50).setVolume(50);
    CHECK(played(loud) == std::vector({5000, -5000}));
    mixer.setVolume(100);

    // Sound that doesn't change is all bass; sound that always changes is all treble.
    std::vector<std::int16_t> steady(4000, 1000), shrill(4000, 1000);
    // Four samples are two moments of two sides each, so the sign changes from one moment to the
    // next. The last moment stays positive, which the checks of back() rely on.
    for (std::size_t i = 0; i < shrill.size(); i += 4)
        shrill[i] = shrill[i + 1] = -1000;
    mixer.setBass(100);
    CHECK(played(steady).back() > 3900 && played(shrill).back() < 1200);
    mixer.setBass(50).setTreble(100);
    CHECK(played(steady).back() < 1010 && played(shrill).back() > 2500);
    mixer.setTreble(50);

    // A whole octave higher there are twice as many waves.
    std::vector<std::int16_t> waves(40000);
    for (std::size_t i = 0; i < waves.size(); ++i)
        waves[i] = i / 2 / 50 % 2 ? 10000 : -10000;
    const auto changes = [](const std::vector<int>& sound) {
        int count = 0;
        // Steps by two to compare the left side with itself.
        for (std::size_t i = 2; i < sound.size(); i += 2)
            count += (sound[i] < 0) != (sound[i - 2] < 0);
        return count;
    };
    CHECK_EQUAL(mixer.setPitch(100).pitch(), 100);
    const std::vector<int> high = played(waves);
    CHECK(high.size() == waves.size() && changes(high) > 700);
    mixer.setPitch(0);
    CHECK(changes(played(waves)) < 250);
    mixer.setPitch(50);
    CHECK_EQUAL(changes(played(waves)), 399);
    mixer.close();
    CHECK_THROWS(IInvalidRequest, mixer.setBass(40));
    CHECK_THROWS(IAccessError, IMMAmpMixer(true, 3));
}

TEST("sound with one channel is heard as long as either side is on")
{
    folder();
    IMMWaveAudio player;
    player.setChannels(1);
    player.pasteFromBuffer(IMMAudioBuffer(loud.data(), 4));
    const auto playedWithout = [&](IMMDevice::AudioChannel side) {
        std::filesystem::remove(folder() + "/heard");
        // Turns both sides on first, so that the side switched off in the round before doesn't
        // stay off.
        player.enableAudio().disableAudio(side);
        player.play(IMMTime(0), IMMTime(), false, IMMDevice::wait);
        return heard();
    };
    for (const auto side : {IMMDevice::left, IMMDevice::right})
        CHECK(playedWithout(side) == std::vector({10000, -10000}));
    CHECK(playedWithout(IMMDevice::all) == std::vector({0, 0}));
}

TEST("with monitoring the user hears what comes in, until it ends")
{
    const std::string file = folder() + "/heard";
    std::filesystem::remove(file);
    const auto sizeHeard = [&] {
        std::error_code error; // there is no file yet
        const auto size = std::filesystem::file_size(file, error);
        return error ? 0 : size;
    };
    IMMAmpMixer mixer;
    CHECK(!mixer.isMonitoringEnabled() && mixer.enableMonitoring().isMonitoringEnabled());
    const auto hearMore = [&] {
        // Takes the size once and then waits for it to change. This doesn't return if no sound
        // comes.
        for (const auto before = sizeHeard(); sizeHeard() == before;)
            std::this_thread::yield();
    };
    const auto isSilent = [&] {
        const auto before = sizeHeard();
        std::this_thread::sleep_for(std::chrono::milliseconds(20)); // two seconds of sound
        return sizeHeard() == before;
    };
    hearMore();
    // Release silences the monitoring without switching it off: after acquire the sound goes on
    // with no second enableMonitoring.
    mixer.release();
    CHECK(isSilent());
    mixer.acquire();
    hearMore();
    CHECK(!mixer.disableMonitoring().isMonitoringEnabled() && isSilent());
}
