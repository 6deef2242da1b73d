/*
 * Checks drives whose disc is a folder or a cue sheet, named by ORVIK_DISC, which the tests change
 * between commands. checkMedia makes the drive look again and tell handlers and observers of a
 * change. The cue sheet test compares what is played, byte by byte, with an image whose contents
 * follow from the position.
 */
#include "immcdda.hpp"
#include "immcdxa.hpp"
#include "immremhd.hpp"
#include "iobservr.hpp"
#include "tests/multimedia/disc.h"
#include <fstream>
#include <numeric>

TEST("handlers and observers hear once when a disc comes or goes")
{
    struct Listener : IObserver, IMMRemovableMediaHandler
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            if (event.id() == IMMRemovableMedia::mediaLoadedId)
                heard += event.eventData() ? "+" : "-";
            return *this;
        }
        void mediaLoaded() override { heard += "in"; }
        void mediaRemoved() override { heard += "out"; }
        IString heard;
    } listener;

    const TestDisc disc;
    disc.addTrack("1", 2);
    IMMCDXA drive;
    drive.enableNotification().addObserver(listener);
    listener.handleEventsFor(&drive);
    CHECK(drive.isMediaPresent() && drive.deviceType() == IMMDevice::cdXA && drive.upc() == "");
    drive.checkMedia();
    CHECK_EQUAL(listener.heard, "");
    disc.takeOut();
    drive.checkMedia();
    drive.checkMedia();
    CHECK(!drive.isMediaPresent() && drive.mode() == IMMDevice::notReady);
    CHECK_THROWS(IAccessError, drive.play());
    disc.addTrack("1", 1);
    drive.checkMedia();
    // Handler and observer write into the same text, so their order is left open; the signs are
    // counted.
    CHECK(listener.heard.includes("in") && listener.heard.includes("out"));
    CHECK(listener.heard.occurrencesOf("+") == 1 && listener.heard.occurrencesOf("-") == 1);

    drive.openDoor();
    // The files are still there: the open door alone makes the disc absent.
    CHECK(!drive.isMediaPresent() && drive.closeDoor().isMediaPresent());
    drive.lockDoor();
    CHECK_THROWS(IAccessError, drive.openDoor());
    CHECK(!drive.unlockDoor().openDoor().isMediaPresent());

    IMMRemovableMediaHandler other;
    CHECK_THROWS(IInvalidRequest, other.handleEventsFor(static_cast<IMMDevice*>(&drive)));
    listener.stopHandlingEventsFor(&drive);
    drive.removeObserver(listener);
}

TEST("a cue sheet with its image is a disc, with a product code")
{
    const TestDisc disc;
    const std::string folder = getenv("ORVIK_DISC"), heard = folder + "/heard",
                      sheet = folder + "/disc.cue";
    constexpr size_t sector = 2352;
    std::string image(12 * sector, '\0');
    // The bytes count up and wrap after 256. Since 2352 = 9 * 256 + 48, neighbouring sectors begin
    // with different values, and sound from a wrong one would show.
    std::iota(image.begin(), image.end(), '\0');
    for (const char* name : {"/the image.bin", "/packed.mp3"})
        std::ofstream(folder + name, std::ios::binary) << image;
    std::ofstream(sheet) << "CATALOG 0724384960650\r\n"
                            "FILE \"the image.bin\" BINARY\r\n"
                            "  TRACK 01 MODE1/2352\r\n    INDEX 01 00:00:00\r\n"
                            "  TRACK 02 AUDIO\r\n    INDEX 00 00:00:03\r\n"
                            "    INDEX 01 00:00:05\r\n"
                            "FILE \"packed.mp3\" MP3\r\n"
                            "  TRACK 03 AUDIO\r\n    INDEX 01 00:00:00\r\n";
    setenv("ORVIK_DISC", sheet.c_str(), true);
    IMMCDXA drive;
    CHECK_EQUAL(drive.upc(), "0724384960650");
    drive.close();

    IMMAudioCD player;
    // The track in the packed file isn't counted, and this class gives eight digits of the code
    // where IMMCDXA gives thirteen.
    CHECK(player.upc() == "07243849" && player.numberOfTracks() == 2);
    // A second has 75 sectors and 3000 units, so one sector is 40 units and index 00:00:05 is at
    // 200.
    CHECK_EQUAL(player.program().timeAt(2, true).mediaTime(), 5 * 40);
    setenv("ORVIK_SOUND", heard.c_str(), true);
    player.setTimeFormat(IMMTime::mediaTimeFormat);
    player.play(IMMTime(0), IMMTime(), false, IMMDevice::wait);
    std::ifstream stream(heard, std::ios::binary);
    const std::string played{std::istreambuf_iterator<char>(stream), {}};
    // The five sectors before the sound track's index, 5 * 2352 = 11760 bytes, come out as
    // silence, the other seven as they are.
    CHECK(played == std::string(5 * sector, '\0') + image.substr(5 * sector));
    setenv("ORVIK_SOUND", "none", true);
    player.close();

    // Opening the stream again empties the sheet, so the new one has an index but no TRACK line.
    std::ofstream(sheet) << "FILE \"the image.bin\" BINARY\r\n    INDEX 01 00:00:00\r\n";
    CHECK_EQUAL(IMMAudioCD().numberOfTracks(), 1); // the line with its kind is damaged
}

TEST("a machine without a drive says so")
{
    const TestDisc disc;
    // TestDisc has set the variable, so it is taken away afterwards; the constructor below opens
    // the drive and throws.
    unsetenv("ORVIK_DISC");
    CHECK_THROWS(IAccessError, IMMCDXA());
}
