/*
 * Plays small MIDI songs, written out byte by byte, on an IMMSequencer and checks the samples that
 * reach the sound file named by ORVIK_SOUND. Media times count 3000 units a second and this sound
 * has 44100 samples a second, so length and pitch can both be worked out from the ticks of a song.
 * The variable is set before the device is made, and play waits for the end, so the samples are
 * read back only after the playing.
 */
#include "immseq.hpp"
#include "tests/multimedia/disc.h"
#include <algorithm>
#include <fstream>
#include <iterator>

static std::string contentOf(const std::string& file)
{
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

TEST("a sequencer plays the notes of a file at the tempo that it names")
{
    const TestDisc folder;
    const std::string place = getenv("ORVIK_DISC"), file = place + "/song.mid",
                      heard = place + "/heard";
    setenv("ORVIK_SOUND", heard.c_str(), true);
    // Ten ticks a quarter. A quarter of silence at half a second, then an A for one at a second.
    static constexpr char song[] = "MThd\0\0\0\6\0\0\0\1\0\12"
                                   "MTrk\0\0\0\26"
                                   "\12\xFF\x51\3\x0F\x42\x40"
                                   "\0\x90\x45\x7F"
                                   "\12\x45\0"
                                   "\0\xC0\1"
                                   "\0\xFF\x2F\0";
    // sizeof counts the null that ends the literal, which is no part of the song. The stream is a
    // temporary, so the file is closed before the device reads it.
    std::ofstream(file, std::ios::binary).write(song, sizeof song - 1);

    IMMSequencer device;
    CHECK(device.deviceType() == IMMDevice::sequencer && device.requiresFiles());
    CHECK_THROWS(IAccessError, device.load((place + "/none.mid").c_str()));
    device.load(file.c_str());
    // The first 10 ticks last half a second at MIDI's default tempo. The tempo event's 0x0F4240
    // microseconds a quarter make the next 10 last a second: 1.5 * 3000 = 4500.
    CHECK(device.filename() == file.c_str() && device.length() == 4500);
    device.play(IMMTime(0), IMMTime(), false, IMMDevice::wait);
    CHECK_EQUAL(device.position(), 4500);

    const std::string bytes = contentOf(heard);
    std::vector<std::int16_t> samples(bytes.size() / 2);
    std::copy_n(bytes.data(), bytes.size(), reinterpret_cast<char*>(samples.data()));
    CHECK_EQUAL(samples.size(), 66150);
    CHECK(std::all_of(samples.begin(), samples.begin() + 22050, [](int s) { return s == 0; }));
    int waves = 0;
    // Counts the rises through zero from the note's start. An A of 440 Hz has 440 of them in its
    // second; the range leaves room for the note's edges.
    for (std::size_t i = 22051; i < samples.size(); ++i)
        waves += samples[i - 1] < 0 && samples[i] >= 0;
    CHECK(waves >= 438 && waves <= 441);

    // A damaged file is played as far as it makes sense, and refused when it has no notes at all.
    static constexpr std::size_t headers = 14 + 8;
    for (std::size_t size = 0; size < sizeof song - 1; ++size) {
        std::ofstream(file, std::ios::binary).write(song, static_cast<std::streamsize>(size));
        device.loadOnThread(file.c_str());
        // loadOnThread reports a failure through lastError, not by an exception. One byte of the
        // track after the headers is enough for the song to be accepted.
        CHECK_EQUAL(device.lastError() == 0, size > headers);
        CHECK(device.length() <= 4500);
    }
}

TEST("instruments, the pedal and bent notes are heard")
{
    const TestDisc folder;
    const std::string place = getenv("ORVIK_DISC"), file = place + "/song.mid",
                      heard = place + "/heard";
    setenv("ORVIK_SOUND", heard.c_str(), true);
    IMMSequencer device;
    // Something, then an A for a quarter second and silence for another.
    const auto play = [&](const std::string& before) {
        // The length is passed because the bytes contain nulls, at which a plain literal would
        // end.
        const std::string track = before + std::string("\0\x90\x45\x7F"
                                                       "\5\x80\x45\0"
                                                       "\5\xFF\x2F\0",
                                                       12);
        std::ofstream(file, std::ios::binary)
            << std::string("MThd\0\0\0\6\0\0\0\1\0\12MTrk\0\0\0", 21)
            << static_cast<char>(track.size()) << track;
        std::filesystem::remove(heard);
        device.load(file.c_str()).play(IMMTime(0), IMMTime(), false, IMMDevice::wait);
        const std::string bytes = contentOf(heard);
        std::vector<std::int16_t> samples(bytes.size() / 2);
        std::copy_n(bytes.data(), bytes.size(), reinterpret_cast<char*>(samples.data()));
        return samples;
    };
    const auto wavesIn = [](const std::vector<std::int16_t>& samples) {
        int waves = 0;
        for (std::size_t i = 1; i < samples.size(); ++i)
            waves += samples[i - 1] < 0 && samples[i] >= 0;
        return waves;
    };
    const auto piano = play(""), flute = play(std::string("\0\xC0\x49", 3)),
               pedal = play(std::string("\0\xB0\x40\x7F", 4)),
               bent = play(std::string("\0\xE0\x7F\x7F", 4));
    CHECK(piano.size() == 22050 && flute.size() == piano.size() && flute != piano);
    CHECK(piano.back() == 0 && wavesIn(pedal) > wavesIn(piano) * 3 / 2);
    // The largest bend raises the note by a factor of 2^(2/12), about 1.122, which 9/8 comes close
    // to: 110 waves become 123.
    CHECK_EQUAL(wavesIn(bent), wavesIn(piano) * 9 / 8); // two half tones
}
