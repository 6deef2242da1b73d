// A folder that serves as the disc of all drives.
#pragma once
#include "check.h"
#include "immwave.hpp"
#include "platform/window/testscreen.h"
#include <cstdlib>
#include <filesystem>

class TestDisc
{
public:
    TestDisc()
    {
        // mkdtemp replaces the XXXXXX in place, so the folder's name is settled before the
        // variables below take it.
        CHECK(mkdtemp(folder.data()));
        setenv("ORVIK_DISC", folder.c_str(), true);
        setenv("ORVIK_PROFILES", folder.c_str(), true);
        setenv("ORVIK_MEDIA_SPEED", "100", true);
        setenv("ORVIK_SOUND", "none", true);
        // Static, so that the screen is opened once for however many discs a program makes.
        static const bool isOpen = testScreenOpen(800, 600);
        CHECK(isOpen);
    }
    ~TestDisc() { std::filesystem::remove_all(folder); }
    TestDisc(const TestDisc&) = delete;

    void addTrack(const char* name, unsigned long seconds) const
    {
        IMMWaveAudio maker;
        maker.setSamplesPerSecond(8000).setChannels(1).setBitsPerSample(8);
        // 8000 samples a second of one byte on one channel: 2 seconds take 16000 bytes.
        IMMAudioBuffer silence(8000 * seconds);
        maker.pasteFromBuffer(silence).saveAs((folder + "/" + name + ".wav").c_str());
    }
    void takeOut() const
    {
        // Other files in the folder, such as profiles, stay.
        for (const auto& file : std::filesystem::directory_iterator(folder))
            if (file.path().extension() == ".wav")
                std::filesystem::remove(file);
    }

private:
    std::string folder = std::filesystem::temp_directory_path() / "orvik-disc.XXXXXX";
};
