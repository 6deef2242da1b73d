/*
 * Checks master volume, speakers and headphones by what reaches the sound output. The output is
 * directed to a file, and a single 16-bit sample is played again after changes and read back, so
 * that 10000 at a volume of 25 has to arrive as 2500. Current and saved settings are compared as
 * well, since they may differ.
 */
#include "check.h"
#include "immmaud.hpp"
#include "immwave.hpp"
#include "platform/window/testscreen.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

TEST("master audio holds for what every device plays, and its settings are saved one by one")
{
    std::string folder = std::filesystem::temp_directory_path() / "orvik-master.XXXXXX";
    CHECK(mkdtemp(folder.data()) && testScreenOpen(800, 600));
    const std::string heard = folder + "/heard";
    setenv("ORVIK_PROFILES", folder.c_str(), true);
    setenv("ORVIK_MEDIA_SPEED", "100", true);
    setenv("ORVIK_SOUND", heard.c_str(), true);

    IMMWaveAudio player;
    player.setChannels(1).setBitsPerSample(16);
    IMMAudioBuffer loud("\x10\x27", 2); // 10000
    player.pasteFromBuffer(loud.setFormat(IMMAudioBuffer::pcm).setChannels(1).setBitsPerSample(16));
    const auto playedSample = [&] {
        // The old file goes first, so that it can't pass for the new sound; play waits for its end
        // before the file is read.
        std::filesystem::remove(heard);
        player.play(IMMTime(0), IMMTime(), false, IMMDevice::wait);
        std::ifstream file(heard, std::ios::binary);
        const std::string bytes(std::istreambuf_iterator<char>(file), {});
        CHECK_EQUAL(bytes.size(), 2);
        return static_cast<unsigned char>(bytes[0]) | static_cast<unsigned char>(bytes[1]) << 8;
    };

    IMMMasterAudio master;
    CHECK(master.volume() == 100 && master.areSpeakersEnabled() && master.areHeadphonesEnabled());
    CHECK_EQUAL(playedSample(), 10000);

    master.setVolume(40).saveVolume().setVolume(25);
    CHECK(master.volume() == 25 && master.volume(IMMMasterAudio::saved) == 40);
    CHECK_EQUAL(playedSample(), 2500);

    master.disableSpeakers().saveSpeakersSetting();
    CHECK(!master.areSpeakersEnabled(IMMMasterAudio::saved) && master.areHeadphonesEnabled());
    CHECK_EQUAL(playedSample(), 2500);
    master.disableHeadphones();
    CHECK(!master.areHeadphonesEnabled() && master.areHeadphonesEnabled(IMMMasterAudio::saved));
    CHECK_EQUAL(playedSample(), 0);
    master.enableSpeakers();
    CHECK_EQUAL(playedSample(), 2500);

    // A new object reads 25 as well, so the current value isn't kept in the object that set it.
    CHECK_EQUAL(IMMMasterAudio().volume(), 25);
    std::filesystem::remove_all(folder);
    // Setting the volume needs the profile folder even without saving it.
    CHECK_THROWS(IAccessError, master.setVolume(10));
}
