/*
 * Records, edits, saves and plays films with IMMDigitalVideo and checks them by the colour of
 * single points on the test screen and by the sound file. Recording gives a picture of coloured
 * bars, so a point's colour tells which part of the film is drawn there and at what size. Times
 * count 3000 units a second, and a picture of these films lasts 120 of them. TestDisc comes first
 * in each test, before the folder's name is read from ORVIK_DISC. The last test puts small scripts
 * in the place of the host's ffprobe and ffmpeg.
 */
#include "check.h"
#include "immdigvd.hpp"
#include "istattxt.hpp"
#include "tests/frame/testframe.h"
#include "tests/multimedia/disc.h"
#include <fstream>
#include <iterator>
#include <numeric>
#include <thread>

static std::string contentOf(const IString& file)
{
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}
static void write(const IString& file, const std::string& content)
{
    // The temporary stream is closed at the end of the statement, so the content is complete for
    // whoever opens the file next.
    std::ofstream(file, std::ios::binary) << content;
}

static void writeProgram(const IString& file, const char* script)
{
    write(file, std::string("#!/bin/sh\n") + script);
    std::filesystem::permissions(std::string(file), std::filesystem::perms::owner_all);
}

// What a point of the window shows, in steps of a quarter of its width from the left.
static std::int32_t colorAt(const IWindow& window, int quarter)
{
    // The windows are 80 wide, so the quarters 0 to 3 are looked at in the columns 10, 30, 50 and
    // 70. testPixel takes places on the screen, so the point is mapped there first.
    PelPoint place{quarter * 20 + 10, 30};
    WinMapWindowPoints(static_cast<WindowHandle>(window.handle()), WINDOW_DESKTOP, &place, 1);
    return testPixel(place.x, place.y);
}

TEST("films are recorded, edited, kept in files and shown in a window")
{
    const TestDisc folder;
    const IString file = IString(getenv("ORVIK_DISC")) + "/film.avi";
    TestFrame frame;
    IStaticText screen(5, &frame, &frame, {10, 10, 90, 70});
    frame.show();
    CHECK(testRun());

    // Taken before a film is drawn, to recognise later where none is.
    const std::int32_t background = colorAt(screen, 3);

    IMMDigitalVideo device;
    CHECK(device.deviceType() == IMMDevice::digitalVideo && device.supportsVideo());
    device.setWindow(screen).setSamplesPerSecond(8000).setChannels(1);
    CHECK(device.samplesPerSecond() == 8000 && device.blockAlignment() == 2);
    CHECK_EQUAL(device.handle().value(), screen.handle().value());
    device.record(IMMTime(2 * 3000), false, IMMDevice::wait);
    CHECK(device.length() == 6000 && device.position() == 6000);

    // Bars from white to black, which the frame's coming picture shows already.
    device.seekToStart();
    // The colours fit eight bars of 10 pixels: column 10 lies in the second, yellow, and column 70
    // in the last, black.
    CHECK(colorAt(screen, 0) == 0xC0C000 && colorAt(screen, 3) == 0);
    screen.refresh(); // paints the window's own look
    CHECK(testRun());
    CHECK_EQUAL(colorAt(screen, 0), 0xC0C000);
    device.stepFrame(3);
    CHECK_EQUAL(device.position(), 360);

    device.cut(IMMTime(3000), IMMTime(4200));
    // 1200 of the 6000 units are cut out.
    CHECK_EQUAL(device.length(), 4800);
    device.saveAs(file);
    IMMDigitalVideo other;
    other.setWindow(screen).load(file);
    CHECK(other.length() == 4800 && other.videoFileName() == file && other.videoFileWidth() == 320);
    CHECK(other.samplesPerSecond() == 8000 && other.channels() == 1);
    other.playFast(IMMTime(0), IMMTime(1500), IMMDevice::wait);
    CHECK(other.position() == 1500 && other.speed().value() == other.fastSpeed().value());
    CHECK_THROWS(IAccessError, other.playAt(IMMSpeed(100000)));
    CHECK(other.supportsReverse() && other.supportsStretchToFit() && other.supportsSizing());
    // An end before the start plays backwards. Afterwards the direction is forward again.
    other.play(IMMTime(4500), IMMTime(120), false, IMMDevice::wait);
    CHECK(other.position() == 120 && other.isPlayingForward());
    other.setDestination(IRectangle(0, 0, 40, 60));
    CHECK(other.destinationRectangle() == IRectangle(0, 0, 40, 60));
    CHECK(testRun());
    // The film now fills only 40 pixels, with bars 5 wide. Column 30 falls in the seventh, blue,
    // and column 70 lies outside the film.
    CHECK(colorAt(screen, 1) == 0xC0 && colorAt(screen, 3) == background);
    // With syncPaint the window is painted at once, so the checks on it need no testRun() before
    // they read the screen.
    IStaticText atOnce(6, &frame, &frame, {10, 80, 90, 140},
                       IStaticText::defaultStyle() | IWindow::syncPaint);
    other.setWindow(atOnce).setDestination(IRectangle(0, 0, 40, 60));
    CHECK_EQUAL(colorAt(atOnce, 3), background);
    other.setDestination(IRectangle()).seekToStart();
    CHECK_EQUAL(colorAt(atOnce, 0), 0xC0C000);
    atOnce.sizeTo({80, 62});
    CHECK_EQUAL(colorAt(atOnce, 0), 0xC0C000);
    IStaticText high(7, &frame, &frame, {100, 10, 180, 130});
    other.setWindow(high);
    // The window is 80 by 120. The film keeps its shape, is drawn 80 by 60 and is centred: (120 -
    // 60) / 2 = 30.
    CHECK_EQUAL(other.destinationRectangle().asString(), IRectangle(0, 30, 80, 90).asString());
    other.setWindow(screen);
    CHECK_EQUAL(colorAt(atOnce, 0), background);
    other.close();
    device.close();
    CHECK(testRun());
    CHECK_EQUAL(colorAt(screen, 0), background);
    other.openOnThread("DIGITALVIDEO", true);

    setenv("PATH", "", true); // so that the host's programs don't try
    // A film that was cut off anywhere is refused or as long as what is left.
    const std::string whole = contentOf(file);
    // Small steps try many cuts within the first 400 bytes; after that steps of 500,000 keep the
    // number of loads low.
    for (std::size_t size = 0; size < whole.size(); size += size < 400 ? 13 : 500'000) {
        write(file, whole.substr(0, size));
        other.loadOnThread(file);
        CHECK(other.length() <= 4800);
    }
}

TEST("errors name the operation of a film and its place")
{
    const TestDisc folder;
    const IMMDigitalVideo closed(false);
    IMMDigitalVideo device;
    const auto check = [](const char* expected, const auto& fail) {
        try {
            fail();
            // Reached only if fail() returns without an exception.
            CHECK(false);
        } catch (const IException& error) {
            const IExceptionLocation* const place = error.locationAtIndex(0);
            // The name and the number must match to the last character, so a change to either in
            // the location that is thrown has to be made here too.
            CHECK_EQUAL(IString(place->functionName()) + " " + IString(place->lineNumber()),
                        expected);
        }
    };
    check("IMMDigitalVideo::videoFileWidth(IMMDevice::CallType) const 598",
          [&] { closed.videoFileWidth(); });
    // playAt fails in the operation that it calls, and that one is named as the place.
    check("IMMDigitalVideo::playDigital(const IMMTime&,const IMMTime&,IMMDevice::CallType,"
          "unsigned long,unsigned long) 751",
          [&] { device.playAt(IMMSpeed(100000)); });
}

TEST("the user may close the service's window while it shows a film")
{
    const TestDisc folder;
    IMMDigitalVideo device;
    // The film lasts five minutes, so it doesn't end while the test watches the window. No window
    // was set, so handle() gives the service's own.
    device.record(IMMTime(300 * 3000), false, IMMDevice::wait).play(IMMTime(0));
    const auto pictures = static_cast<WindowHandle>(device.handle().value());
    const auto waitFor = [=](bool isVisible) {
        while (WinIsWindowVisible(pictures) != isVisible)
            std::this_thread::yield();
    };
    waitFor(true);
    WinSendMsg(pictures, WM_CLOSE, 0, 0);
    // The playing has to go on for another ten seconds of film with the window closed. Only a new
    // play shows the window again.
    const unsigned long enough = device.position() + 10 * 3000;
    bool staysClosed = true;
    while (device.position() < enough)
        staysClosed = staysClosed && !WinIsWindowVisible(pictures);
    CHECK(staysClosed);
    device.play(IMMTime(0));
    waitFor(true);
}

TEST("nothing is heard of what was cut out of a film")
{
    const TestDisc folder;
    const IString place = getenv("ORVIK_DISC"), spoken = place + "/spoken.wav",
                  heard = place + "/heard";
    std::vector<std::int16_t> samples(9000); // three seconds that get louder and louder
    // Each sample holds its own index. At 3000 samples a second one unit of time is one sample, so
    // any part that is wrong or shifted shows up in the comparison.
    std::iota(samples.begin(), samples.end(), 0);
    IMMWaveAudio speaker;
    speaker.setSamplesPerSecond(3000).setChannels(1);
    speaker.pasteFromBuffer(IMMAudioBuffer(samples.data(), 18000)).saveAs(spoken);
    setenv("ORVIK_MICROPHONE", spoken, true);
    setenv("ORVIK_SOUND", heard, true);

    IMMDigitalVideo device;
    device.setSamplesPerSecond(3000).setChannels(1);
    device.record(IMMTime(9000), false, IMMDevice::wait);
    // Neither place is a multiple of 120, the length of a picture, and still the sound must be cut
    // at the exact sample.
    device.cut(IMMTime(1010), IMMTime(6020));
    device.play(IMMTime(0), IMMTime(), false, IMMDevice::wait);
    samples.erase(samples.begin() + 1010, samples.begin() + 6020);
    // 9000 - 5010 = 3990 samples of 2 bytes are left.
    CHECK(contentOf(heard) == std::string(reinterpret_cast<const char*>(samples.data()), 7980));
    unsetenv("ORVIK_MICROPHONE");
}

TEST("films that only the host's programs can read are played through them")
{
    const TestDisc folder;
    const IString place = getenv("ORVIK_DISC"), file = place + "/film.mp4";
    write(file, "compressed");
    // Without a path the programs can't be found, and the film is refused.
    setenv("PATH", "", true);
    IMMDigitalVideo device;
    CHECK_THROWS(IAccessError, device.load(file));

    setenv("PATH", place + ":/usr/bin:/bin", true);
    writeProgram(place + "/ffprobe",
                 "printf 'width=3\nheight=2\nr_frame_rate=10/1\nduration=2.0\n'");
    // Skips the arguments up to -i, takes the file after it and writes its first letter without
    // end, so the reader has to stop by itself. The content starts with "c", which is 0x63 in each
    // byte of a point.
    writeProgram(place + "/ffmpeg", // the pictures are as grey as the file's first letter
                 "while [ \"$1\" != -i ]; do shift; done\n"
                 "letter=$(head -c 1 \"${2#file:}\")\n"
                 "yes | tr -d '\n' | tr y $letter");
    TestFrame frame;
    IStaticText screen(5, &frame, &frame, {10, 10, 90, 70});
    frame.show();
    CHECK(testRun());
    CHECK_THROWS(IAccessError, device.load(place)); // no file, which they might wait for
    device.setWindow(screen).load(file, false);
    // The 2.0 seconds that ffprobe names.
    CHECK(device.length() == 6000 && device.videoFileHeight() == 2);
    device.save(); // in the place of what is still read
    device.play(IMMTime(0), IMMTime(), false, IMMDevice::wait);
    CHECK_EQUAL(colorAt(screen, 0), 0x636363);

    // Its grey is pasted into a film of bars, with pictures of their size.
    device.copy(IMMTime(0));
    IMMDigitalVideo bars;
    bars.setWindow(screen).record(IMMTime(3000), false, IMMDevice::wait);
    // The pictures differ in size, 3 by 2 against a width of 320, so the paste is refused unless
    // the third argument allows it.
    CHECK_THROWS(IAccessError, bars.paste(IMMTime(0)));
    bars.paste(IMMTime(0), IMMTime(), true);
    CHECK(bars.length() == 9000 && bars.videoFileWidth() == 320);
    bars.seekToStart();
    CHECK_EQUAL(colorAt(screen, 1), 0x636363);
    bars.saveAs(place + "/both.avi");
    device.load(place + "/both.avi");
    device.seek(IMMTime(6000));
    // The 6000 units of grey were put in front, so the bars start again at 6000.
    CHECK(colorAt(screen, 0) == 0xC0C000 && device.samplesPerSecond() == 44100);
}
