/*
 * Exercises IMMWaveAudio and IMMAudioBuffer: pasting, cutting, undoing, saving, loading, recording
 * and the events sent while a device plays. Most sounds are 8-bit with one channel, made from text
 * by sounding() and read back by soundOf(), so an edit can be checked as a change to a string.
 * folder() sets up the directory and environment once. What needs another environment or the end
 * of a program runs in a child process, which calls testScreenOpen itself and reports through its
 * exit code.
 */
#include "check.h"
#include "immamix.hpp"
#include "immwave.hpp"
#include "iobservr.hpp"
#include "platform/window/testscreen.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <unistd.h>

static const char* folder()
{
    // Never deleted, since the handler registered with atexit asks for the path when static
    // objects may already be gone.
    static const IString& path = *new IString([] {
        std::string name = std::filesystem::temp_directory_path() / "orvik-wave.XXXXXX";
        CHECK(mkdtemp(name.data()) && testScreenOpen(800, 600));
        setenv("ORVIK_MEDIA_SPEED", "100", true);
        setenv("ORVIK_PROFILES", name.c_str(), true);
        setenv("ORVIK_SOUND", "none", true);
        atexit([] { std::filesystem::remove_all(folder()); });
        return IString(name.c_str());
    }());
    return path;
}

static IMMAudioBuffer sounding(const char* bytes)
{
    // The text is measured up to its first null. With 8 bits and one channel, each character is
    // one sample.
    IMMAudioBuffer buffer(bytes, IString(bytes).length());
    return buffer.setFormat(IMMAudioBuffer::pcm).setChannels(1).setBitsPerSample(8);
}

// All of the device's sound.
static IString soundOf(const IMMWaveAudio& device)
{
    const IMMTime start(0);
    // The device says how much room the sound from the start to its end takes, so the buffer has
    // no padding that would show up in the text.
    IMMAudioBuffer buffer(device.cutCopyBufferSize(start));
    device.copyToBuffer(buffer, start);
    return buffer.data();
}

TEST("an audio buffer keeps its data and describes them")
{
    IMMAudioBuffer buffer(16);
    // A new buffer is filled with spaces, which is why a short copy further down reads as "234  ".
    CHECK_EQUAL(buffer.data(), "                ");
    CHECK_EQUAL(IString::charsToHex(buffer.header()), IString("28").leftJustify(80, '0'));
    buffer.setHeaderField1(7).setChannels(2).setSamplesPerSecond(8000).setBlockAlignment(4);
    const IMMAudioBuffer copy = buffer;
    buffer.setData("ab", 2).setChannels(1);
    CHECK(copy.size() == 16 && copy.channels() == 2 && copy.headerField1() == 7);
    CHECK(buffer.size() == 2 && buffer.samplesPerSecond() == 8000 && buffer.data() == "ab");
    // The header's numbers have their lowest byte first: 401F0000 is 0x1F40, or 8000 samples a
    // second. The copy kept its 2 channels when the buffer changed to 1.
    CHECK_EQUAL(IString::charsToHex(copy.header()).subString(1, 40),
                "28000000070000000000000000000200401F0000");
}

static IString lastErrorOf(const IMMDevice& device)
{
    return IMMNotifyEvent::errorText(device.lastError());
}

CHILD(recordsNothing)
{
    CHECK(testScreenOpen(800, 600));
    IMMWaveAudio device;
    device.pasteFromBuffer(sounding("0123456789"));
    CHECK_THROWS(IAccessError, device.record());
    CHECK_EQUAL(lastErrorOf(device), "There is no microphone to record from.");
    // The recording that failed left the earlier sound untouched.
    CHECK_EQUAL(soundOf(device), "0123456789");

    IMMWaveAudio empty;
    CHECK_THROWS(IAccessError, empty.record());
    CHECK_THROWS(IAccessError, empty.saveAs("/proc/earlier.wav"));
    // The path can't be written either, but the error that stays is that of the recording.
    CHECK_EQUAL(lastErrorOf(empty), "There is no microphone to record from.");

    IMMAmpMixer mixer;
    CHECK_THROWS(IAccessError, mixer.enableMonitoring());
    CHECK(!mixer.isMonitoringEnabled());
    return 0;
}

TEST("without a microphone nothing is recorded, and the program hears of it")
{
    for (const char* const microphone : {"ORVIK_MICROPHONE", "ORVIK_MICROPHONE=/missing.wav"}) {
        // The list has to end with a null pointer.
        const char* const variables[] = {"ALSA_CONFIG_PATH=/dev/null", "ORVIK_SOUND=none",
                                         "ORVIK_MEDIA_SPEED", microphone, nullptr};
        CHECK_EQUAL(check::run(recordsNothing, "", variables).exitCode, 0);
    }
}

constexpr unsigned long longSound = 20'000'000;

CHILD(savesAndEnds)
{
    CHECK(testScreenOpen(800, 600));
    // Never deleted, so that no destructor runs here. With notify, saveAs doesn't wait, and the
    // child returns while the file may still be being written.
    IMMWaveAudio& open = *new IMMWaveAudio;
    open.pasteFromBuffer(IMMAudioBuffer(longSound)).saveAs(getenv("TARGET"), IMMDevice::notify);
    return 0;
}

TEST("what is saved beside a program is there also when the program ends at once")
{
    const std::string file = std::string(folder()) + "/late.wav", target = "TARGET=" + file;
    const char* const variables[] = {target.c_str(), nullptr};
    CHECK_EQUAL(check::run(savesAndEnds, "", variables).exitCode, 0);
    // The file holds a header besides the sound, so a complete one is larger than the sound alone.
    CHECK(std::filesystem::exists(file) && std::filesystem::file_size(file) > longSound);
}

TEST("a new file is refused at once where nobody could save it")
{
    folder();
    IMMWaveAudio device;
    const uid_t user = geteuid();
    constexpr uid_t nobody = 65534;
    // Root may write anywhere, so the test gives up that right for the one call and takes it back
    // afterwards. Other users keep their own id, as they can't switch.
    CHECK_EQUAL(user ? 0 : seteuid(nobody), 0);
    CHECK_THROWS(IAccessError, device.load("/usr/new.wav", false));
    CHECK_EQUAL(seteuid(user), 0);
}

TEST("sound goes between files, devices and the program")
{
    folder();
    IMMWaveAudio device, other(false);
    CHECK(device.isOpen() && !other.isOpen());
    CHECK(!other.open("CDAUDIO", true).isOpen() && other.lastError() == 0);
    CHECK_THROWS(IAccessError, other.open(77, true));
    other.openOnThread(1, true);

    // At 3000 samples a second, one byte each, a unit of time is one character, so the times below
    // are places in the text.
    device.setSamplesPerSecond(3000).setChannels(1).setBitsPerSample(8);
    CHECK(device.bytesPerSecond() == 3000 && device.blockAlignment() == 1);
    CHECK(device.format() == IMMAudioBuffer::pcm && device.bitsPerSample() == 8);
    device.pasteFromBuffer(sounding("0123456789"));
    CHECK_EQUAL(soundOf(device), "0123456789");
    CHECK_EQUAL(device.length(), 10);

    // Takes out the characters 2 to 4: the end isn't included. They go to the clipboard, from
    // where the buffer and the other device get them.
    device.cut(IMMTime(2), IMMTime(5));
    CHECK_EQUAL(soundOf(device), "0156789");
    IMMAudioBuffer buffer(5);
    device.pasteToBuffer(buffer);
    CHECK_EQUAL(buffer.data(), "234  ");
    IMMAudioBuffer small(1);
    // Seven bytes don't fit in a buffer of one, and the sound isn't cut.
    CHECK_THROWS(IAccessError, device.cutToBuffer(small, IMMTime(0)));
    other.paste();
    // The empty device took over the format together with the sound. Undoing that further down
    // brings back 44100 samples and 2 channels.
    CHECK(soundOf(other) == "234" && other.samplesPerSecond() == 3000);
    device.paste(IMMTime(0), IMMTime(7)).undo();
    CHECK(device.canUndo() && device.canRedo() && soundOf(device) == "0156789");
    device.deleteSelection(IMMTime(1));
    device.copyFromBuffer(sounding("xy")).paste(IMMTime(1));
    // Everything from 1 on was deleted, which left "0", and "xy" was pasted behind it.
    CHECK_EQUAL(soundOf(device), "0xy");
    CHECK_EQUAL(other.undo().undo().length(), 0);
    CHECK(other.samplesPerSecond() == 44100 && other.channels() == 2);

    const IString file = IString(folder()) + "/one.wav";
    CHECK_THROWS(IAccessError, device.save());
    CHECK_THROWS(IAccessError, device.saveAs(IString(folder()) + "/none/one.wav"));
    CHECK_EQUAL(IMMNotifyEvent::errorText(device.lastError()), "The file can't be written.");
    const std::string link = std::string(folder()) + "/link.wav";
    std::ofstream(file) << "old";
    std::filesystem::create_symlink("one.wav", link);
    device.saveAs(link.c_str());
    // Saving through a link writes the file that it points to and leaves the link in place. That
    // the other device then loads "0xy" from the file shows it.
    CHECK(std::filesystem::is_symlink(link));
    other.loadOnThread(file);
    // Failures of loadOnThread have to be looked up in lastError, while load throws them.
    CHECK(other.lastError() == 0 && other.filename() == file && soundOf(other) == "0xy");
    CHECK(other.isReadOnly() && device.isReadOnly());
    const std::string deep = std::string(folder()) + "/" + std::string(250, 'd');
    std::filesystem::create_directory(deep);
    const IString farFile = (deep + "/one.wav").c_str();
    CHECK_EQUAL(device.saveAs(farFile).filename(), farFile);
    CHECK_THROWS(IAccessError, other.save());
    other.loadOnThread(IString(folder()) + "/none.wav");
    CHECK_EQUAL(IMMNotifyEvent::errorText(other.lastError()), "The file wasn't found.");
    CHECK(other.supportsWaveFormat(16, 44100, 2) && !other.supportsWaveFormat(12, 44100, 2));
    other.close();
    CHECK_THROWS(IInvalidRequest, other.play());
    other.loadOnThread(file);
    CHECK_EQUAL(IMMNotifyEvent::errorText(other.lastError()), "The media device isn't open.");
}

TEST("a recording of hours is heard from its file, and takes no memory")
{
    constexpr long header = 44, size = 1 << 28;
    const std::string file = std::string(folder()) + "/hours.wav", other = file + ".new";
    IMMWaveAudio device;
    IMMWaveAudio().saveAs(file.c_str());
    const auto write = [&file](long place, const std::string& bytes) {
        std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(place) << bytes;
    };
    // Writes the length of the data into the last four bytes of the header, lowest byte first:
    // 0x10000000 is 1 << 28. Then resize_file makes the file that long without writing the bytes.
    write(header - 4, std::string("\0\0\0\x10", 4));
    std::filesystem::resize_file(file, header + size);
    write(header + size - 4, "ends");

    const auto memory = [] {
        // The second number in statm is the memory in use, in pages, which are taken as 4096
        // bytes.
        long pages = 0, resident = 0;
        std::ifstream("/proc/self/statm") >> pages >> resident;
        return resident * 4096;
    };
    const long before = memory();
    device.load(file.c_str());
    CHECK(memory() - before < size / 8);
    const IMMTime end(device.length() - 1);
    const auto lastBytes = [&] {
        IMMAudioBuffer buffer(device.cutCopyBufferSize(end));
        const IString bytes = device.copyToBuffer(buffer, end).lastError() ? "" : buffer.data();
        // Strings count from 1, so starting at length - 3 gives the last four characters. An error
        // gives an empty string, which matches none of the expected ones.
        return bytes.subString(bytes.length() - 3);
    };
    CHECK_EQUAL(lastBytes(), "ends");

    // Another file in its place is another sound. One that was cut off isn't saved as if it was
    // whole.
    std::filesystem::rename(file, other);
    std::ofstream(file) << "something else";
    // The device goes on reading the file that it opened, though that has a new name and another
    // file has the old one.
    CHECK_EQUAL(lastBytes(), "ends");
    std::filesystem::resize_file(other, header + size / 2);
    // What is missing from the shortened file is read as silence, without an error. Saving is
    // refused, and no part of a copy is left behind.
    CHECK_EQUAL(lastBytes(), IString("\0\0\0\0", 4));
    CHECK_THROWS(IAccessError, device.saveAs((file + ".copy").c_str()));
    CHECK(!std::filesystem::exists(file + ".copy"));
}

TEST("playing and recording go on while the program's windows work")
{
    folder();
    struct Listener : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            const unsigned long data = event.eventData();
            if (event.id() == IMMDevice::cuePointId)
                heard +=
                    "cue" + IString(reinterpret_cast<IMMCuePointEvent*>(data)->userParameter());
            if (event.id() == IMMDevice::positionChangeId)
                heard += reinterpret_cast<IMMPositionChangeEvent*>(data)->position().asString();
            if (event.id() == IMMDevice::commandNotifyId)
                heard += IString(int{reinterpret_cast<IMMNotifyEvent*>(data)->command()});
            // Each event adds a space, also one of a kind not listed here, so an unexpected event
            // would change the text that is compared.
            heard += " ";
            return *this;
        }
        IString heard;
    } listener;

    IMMWaveAudio device;
    device.record(false, IMMTime(0), IMMTime(2 * 3000), false, IMMDevice::wait);
    CHECK_EQUAL(device.length(), 6000);
    device.setUserParameter(7);
    // The cue comes at half a second. The position is reported every 6000 units, which happens
    // once in this sound of two seconds.
    device.addCuePoint(IMMTime(1500)).startPositionTracking(IMMTime(6000));
    device.enableNotification().addObserver(listener);
    device.play(IMMTime(0));
    // The notifications come as messages, so the test has to fetch and dispatch them itself until
    // the command number 4 has arrived.
    while (!listener.heard.includes("4 ")) {
        QueueMessage message;
        WinGetMsg(0, &message, 0, 0, 0);
        WinDispatchMsg(0, &message);
    }
    CHECK_EQUAL(listener.heard, "10 cue7 0:00:02.000 4 ");
    device.removeObserver(listener);

    device.stopPositionTracking().removeCuePoint(IMMTime(1500)).seekToStart();
    CHECK_THROWS(IAccessError, device.removeCuePoint(IMMTime(1500)));
    device.stepFrame(100).stepFrame(40, false);
    // 100 units forward and 40 back.
    CHECK_EQUAL(device.position(), 60);
    device.setTimeFormat(IMMTime::hourMinSecFormat);
    device.seek(IMMHourMinSecTime(IMMTime(3000)));
    // In this format positions are packed, too, with the seconds in the third byte: 3000 units are
    // 0x010000.
    CHECK_EQUAL(device.position(), 0x010000);

    device.seekToEnd();
    device.record();
    CHECK_EQUAL(device.pause().mode(), IMMDevice::paused);
    device.resume(false);
    // resume(false) doesn't continue the recording that was paused. A second record() does.
    CHECK_EQUAL(device.mode(), IMMDevice::paused);
    device.record();
    CHECK_EQUAL(device.mode(), IMMDevice::recording);
    CHECK_EQUAL(device.stop().mode(), IMMDevice::stopped);
}

TEST("who listens, pauses and records is recorded, and who pauses a recording can listen")
{
    folder();
    IMMWaveAudio device;
    // 3,600,000 samples at 1000 a second last an hour, so even at a hundred times the speed the
    // sound doesn't end between two checks.
    IMMAudioBuffer hour(3'600'000);
    device.pasteFromBuffer(hour.setChannels(1).setBitsPerSample(8).setSamplesPerSecond(1000));
    device.play(IMMTime(3000)).pause();
    device.record();
    CHECK_EQUAL(device.mode(), IMMDevice::recording);
    device.pause().play();
    CHECK_EQUAL(device.mode(), IMMDevice::playing);
    device.pause().play();
    CHECK_EQUAL(device.mode(), IMMDevice::playing);
    device.stop();
}
