/*
 * Drives the wave audio device as a program does, with command strings and command blocks sent to
 * functions looked up in the loaded module, and checks its answers, window messages and sound byte
 * for byte. Tests write small sound files into a temporary folder, load them into a Device and
 * compare what it holds, plays into the heard file or records from the voice file. Device adds its
 * window and number to each command. Times count 3000 to a second unless a test sets another
 * format, so 3000 stands for 16000 bytes of the usual mono sound.
 */
#include "platform/kernel/modules.h"
#include "platform/media/mediaservices.h"
#include "platform/media/sound/mediatime.h"
#include "platform/window/testscreen.h"
#include "tests/check.h"
#include <cmath>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <numeric>
#include <stdlib.h>
#include <string.h>
#include <string>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

static const std::string& folder()
{
    // The string is on the heap and is not deleted, because the exit function below calls folder()
    // again and must still find the path.
    static const std::string& path = *new std::string([] {
        std::string name = std::filesystem::temp_directory_path() / "orvik-media.XXXXXX";
        CHECK(mkdtemp(name.data()));
        atexit([] { std::filesystem::remove_all(folder()); });
        return name;
    }());
    return path;
}
static std::string soundFile() { return folder() + "/sound.wav"; }
static std::string heardFile() { return folder() + "/heard"; }

static std::string contentOf(const std::string& file)
{
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// 8000 samples a second on one side, 16 bits each: a byte is 3/16 of a time unit.
static std::string waveFile(const std::string& samples, uint16_t channels = 1)
{
    // Gives the four bytes in the host's order, so the header comes out right on a little-endian
    // machine.
    const auto word = [](uint32_t value) {
        return std::string(reinterpret_cast<char*>(&value), 4);
    };
    // The header takes 44 bytes, and the size field leaves out its own first 8, hence 36 plus the
    // samples. Several words hold two 16-bit fields: with two channels, 1 | 2 << 16 puts the
    // format 1 at offset 20 and the channels at offset 22. Tests below patch the header by these
    // offsets.
    return "RIFF" + word(static_cast<uint32_t>(36 + samples.size())) + "WAVEfmt " + word(16) +
           word(1 | channels << 16) + word(8000) + word(16000u * channels) +
           word(2u * channels | 16 << 16) + "data" + word(static_cast<uint32_t>(samples.size())) +
           samples;
}

static std::string samplesFor(double seconds)
{
    std::string samples(static_cast<size_t>(16000 * seconds), '\0');
    // The value rises by one every 7 bytes and starts again after 7 * 256 = 1792, so a piece that
    // is lost or moved shows up in a comparison, unless it moved by a multiple of 1792.
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<char>(i / 7);
    return samples;
}

static void write(const std::string& file, const std::string& content)
{
    std::ofstream(file, std::ios::binary) << content;
}

// What the microphone hears from now on.
static void speak(const std::string& voice)
{
    write(folder() + "/voice.wav", voice);
    setenv("ORVIK_MICROPHONE", (folder() + "/voice.wav").c_str(), true);
}

template <class Entry>
static Entry entry(const char* name)
{
    static const ModuleHandle module = [] {
        // The variables are set before the module is loaded, so that it finds them from its start.
        setenv("ORVIK_MEDIA_SPEED", "100", true);
        setenv("ORVIK_PROFILES", folder().c_str(), true);
        setenv("ORVIK_SOUND", heardFile().c_str(), true);
        CHECK(testScreenOpen(800, 600));
        WinCreateMsgQueue(WinInitialize(0), 0);
        ModuleHandle loaded = 0;
        CHECK_EQUAL(DosLoadModule(nullptr, 0, MEDIA_SERVICES, &loaded), NO_ERROR);
        return loaded;
    }();
    void* address = nullptr;
    CHECK_EQUAL(DosQueryProcAddr(module, 0, name, &address), NO_ERROR);
    return reinterpret_cast<Entry>(address);
}
// Takes type and name from the same declaration, so the cast can't disagree with the name looked
// up.
#define ENTRY(name) entry<decltype(&name)>(#name)

// A device with a window that hears of its commands.
class Device
{
public:
    explicit Device(const char* call = "wait")
    {
        const auto open = ENTRY(mciSendString);
        WinRegisterClass(0, "Listener", WinDefWindowProc, 0, 0);
        window = WinCreateWindow(WINDOW_OBJECT, "Listener", "", 0, 0, 0, 0, 0, 0, WINDOW_TOP, 0,
                                 nullptr, nullptr);
        char answer[513];
        const std::string text = std::string("open WaveAudio shareable alias a ") + call;
        // The answer is the device's number as text, and later commands go by that number. Two
        // devices may be open under the alias a at once. The 7 is the user word that comes back
        // when the command is notified.
        CHECK_EQUAL(open(text.c_str(), answer, sizeof answer, window, 7), 0);
        number = static_cast<uint16_t>(atoi(answer));
    }
    ~Device()
    {
        // Closed while the window still exists, since send() passes the window along with this
        // command too.
        send<MediaBlock>(MEDIA_CLOSE, CALL_WAIT);
        WinDestroyWindow(window);
    }

    // A block passed as a variable is taken by reference, so the caller finds in it what the
    // device wrote, as status() does with question.answer. Without a block, the caller names its
    // type and an empty one is sent.
    template <class Block>
    uint32_t send(MediaCommand command, uint32_t flags, Block&& block = {}, uint16_t userWord = 7)
    {
        block.window = window;
        return ENTRY(mciSendCommand)(number, command, flags, &block, userWord);
    }
    // from and to count only if the flags say FROM_GIVEN and TO_GIVEN; without them a play runs to
    // the end although to is 0.
    uint32_t range(MediaCommand command, uint32_t flags, uint32_t from = 0, uint32_t to = 0)
    {
        MediaEdit edit{};
        edit.from = from;
        edit.to = to;
        return send(command, flags, edit);
    }
    uint32_t simply(MediaCommand command) { return send<MediaBlock>(command, CALL_WAIT); }
    uint32_t status(MediaStatusItem item, uint32_t value = 0)
    {
        MediaQuestion question{};
        question.item = item;
        question.value = value;
        CHECK_EQUAL(send(MEDIA_STATUS, CALL_WAIT | 0x100, question), 0);
        return question.answer;
    }
    uint32_t load(const std::string& file, uint32_t flags = 0)
    {
        MediaFile block{};
        block.name = file.c_str();
        return send(MEDIA_LOAD, CALL_WAIT | 0x100 | flags, block);
    }
    // The device's sound, or a part of it.
    std::string samples(uint32_t flags = FROM_GIVEN, uint32_t from = 0, uint32_t to = 0)
    {
        MediaEdit edit{};
        edit.from = from;
        edit.to = to;
        // Asks with no buffer first. The call fails but leaves the needed number of bytes in
        // dataSize, so its result is not checked; the second call then copies into a string of
        // that size.
        send(MEDIA_COPY, CALL_WAIT | TO_PROGRAM | flags, edit);
        std::string bytes(edit.dataSize, ' ');
        edit.data = bytes.data();
        CHECK_EQUAL(send(MEDIA_COPY, CALL_WAIT | TO_PROGRAM | flags, edit), 0);
        return bytes;
    }

    // Waits for the next message: "500 0 7 4" is its number, code, user word and command.
    std::string next()
    {
        QueueMessage message;
        // Messages for other windows are taken from the queue and dropped. With two devices open,
        // a test must therefore ask in the order in which the messages were sent.
        do
            WinGetMsg(0, &message, 0, 0, 0);
        while (message.window != window);
        char text[100];
        if (message.id == MM_COMMAND_ENDED) {
            CHECK_EQUAL(lowHalf(message.p2), number);
            snprintf(text, sizeof text, "%x %d %d %d", message.id, lowHalf(message.p1),
                     highHalf(message.p1), highHalf(message.p2));
        } else {
            // The first parameter of MM_USE is shown as 0, so expected texts don't depend on it.
            // The second is 2 when the device gains its use and 1 when it loses it.
            snprintf(text, sizeof text, "%x %d %d", message.id,
                     message.id == MM_USE ? 0 : static_cast<int>(message.p1),
                     static_cast<int>(message.p2));
        }
        return text;
    }

    uint16_t number = 0;

private:
    WindowHandle window = 0;
};

TEST("a device opens and tells that it can be used")
{
    Device waiting, notifying("notify");
    // waiting was opened first, so its message is first in the queue. Asking notifying first would
    // throw it away, and this call would then wait for ever.
    CHECK_EQUAL(waiting.next(), "501 0 2");
    CHECK_EQUAL(notifying.next(), "500 0 7 1");
    CHECK_EQUAL(notifying.next(), "501 0 2");
    CHECK(waiting.number != notifying.number);

    static constexpr struct
    {
        const char* text;
        uint32_t error;
    } refused[] = {
        {"open CASSETTE alias a wait", MEDIA_NO_SUCH_DEVICE},
        {"open WAVEAUDIO02 alias a wait", MEDIA_NO_SUCH_DEVICE},
        {"open  alias a wait", MEDIA_BAD_TEXT},
        {"open WAVEAUDIO alias a", MEDIA_BAD_TEXT},
        {"close a wait", MEDIA_BAD_TEXT},
    };
    for (const auto& [text, error] : refused) {
        const check::Case row(text);
        // These calls must cope without an answer buffer and without a window.
        CHECK_EQUAL(ENTRY(mciSendString)(text, nullptr, 0, 0, 0), error);
        char reason[100];
        CHECK_EQUAL(ENTRY(mciGetErrorString)(error, reason, sizeof reason), 0);
        CHECK(strlen(reason) > 10);
    }
    CHECK(ENTRY(mciGetErrorString)(77, nullptr, 0) != 0);

    CHECK_EQUAL(waiting.simply(MEDIA_RELEASE), 0);
    CHECK_EQUAL(waiting.next(), "501 0 1");
    // Without its use the device refuses to stop but still answers questions about its status, and
    // it works again after MEDIA_ACQUIRE.
    CHECK_EQUAL(waiting.simply(MEDIA_STOP), MEDIA_USE_LOST);
    CHECK_EQUAL(waiting.status(STATUS_USE), 0);
    CHECK_EQUAL(waiting.simply(MEDIA_ACQUIRE), 0);
    CHECK_EQUAL(waiting.next(), "501 0 2");
    CHECK_EQUAL(waiting.simply(MEDIA_STOP), 0);
}

TEST("what is played is what the file holds, and its end is told once")
{
    const std::string samples = samplesFor(3);
    write(soundFile(), waveFile(samples));
    Device device;
    device.next();
    CHECK_EQUAL(device.load(soundFile(), LOAD_READ_ONLY), 0);
    // 3 seconds at 3000 units each make 9000.
    CHECK_EQUAL(device.status(STATUS_LENGTH), 9000);
    CHECK_EQUAL(device.range(MEDIA_PLAY, CALL_NOTIFY), 0);
    CHECK_EQUAL(device.next(), "500 0 7 4");
    CHECK(device.status(STATUS_MODE) == MODE_STOPPED && device.status(STATUS_POSITION) == 9000);
    CHECK(contentOf(heardFile()) == samples);

    // Removed so that the next comparison sees what the next play wrote and nothing older.
    std::filesystem::remove(heardFile());
    CHECK_EQUAL(device.range(MEDIA_PLAY, CALL_WAIT | FROM_GIVEN | TO_GIVEN, 3000, 4500), 0);
    // Time 3000 is byte 3000 * 16 / 3 = 16000, and the 1500 units up to 4500 are 8000 bytes.
    CHECK(contentOf(heardFile()) == samples.substr(16000, 8000));
    CHECK_EQUAL(device.status(STATUS_POSITION), 4500);
    CHECK_EQUAL(device.range(MEDIA_PLAY, FROM_GIVEN | TO_GIVEN, 2, 1), MEDIA_BAD_TIME);

    // One side silent, the other at half.
    write(soundFile(), waveFile(std::string("\0\x10\0\x10", 4), 2));
    CHECK_EQUAL(device.load(soundFile()), 0);
    MediaSetting setting{};
    setting.channel = CHANNEL_LEFT;
    setting.level = 50;
    CHECK_EQUAL(device.send(MEDIA_SET, CALL_WAIT | SET_AUDIO | SET_VOLUME, setting), 0);
    setting.channel = CHANNEL_RIGHT;
    CHECK_EQUAL(device.send(MEDIA_SET, CALL_WAIT | SET_AUDIO | SET_OFF, setting), 0);
    // The left level is in the low half and the right one in the high half. Switching a side off
    // leaves its level at 100.
    CHECK_EQUAL(device.status(STATUS_VOLUME), 50 | 100 << 16);
    CHECK(device.status(STATUS_AUDIO, 1) && !device.status(STATUS_AUDIO, 2));
    std::filesystem::remove(heardFile());
    device.range(MEDIA_PLAY, CALL_WAIT);
    CHECK(contentOf(heardFile()) == std::string("\0\x08\0\0", 4));
}

TEST("playing pauses, goes on, and ends early when something else begins")
{
    write(soundFile(), waveFile(samplesFor(40)));
    Device device;
    device.next();
    device.load(soundFile());
    device.range(MEDIA_PLAY, CALL_NOTIFY);
    CHECK_EQUAL(device.simply(MEDIA_PAUSE), 0);
    CHECK_EQUAL(device.status(STATUS_MODE), MODE_PAUSED);
    const uint32_t position = device.status(STATUS_POSITION);
    // 40 seconds are 120000 units, so playing was stopped short of the end, and two looks in a row
    // must find the same place.
    CHECK(position < 120000 && position == device.status(STATUS_POSITION));
    // A second pause is no error, and one resume undoes both. The command then tells its end once,
    // as if it had not been interrupted.
    CHECK(device.simply(MEDIA_PAUSE) == 0 && device.simply(MEDIA_RESUME) == 0);
    CHECK_EQUAL(device.next(), "500 0 7 4");

    // These have no end of their own.
    device.range(MEDIA_RECORD, CALL_NOTIFY);
    CHECK_EQUAL(device.status(STATUS_MODE), MODE_RECORDING);
    device.range(MEDIA_RECORD, CALL_NOTIFY);
    // Code 1 means that the same command was given again and took the place of the first; below,
    // code 2 means that a different one broke it off. The old command's end is told before the new
    // one's.
    CHECK_EQUAL(device.next(), "500 1 7 14");
    device.simply(MEDIA_PAUSE);
    CHECK_EQUAL(device.status(STATUS_MODE), MODE_PAUSED);
    device.send(MEDIA_SEEK, CALL_NOTIFY | SEEK_TO_START, MediaCount{});
    CHECK_EQUAL(device.next(), "500 2 7 14");
    CHECK_EQUAL(device.next(), "500 0 7 5");
    CHECK(device.status(STATUS_MODE) == MODE_STOPPED && device.status(STATUS_POSITION) == 0);
}

TEST("the program hears when playing passes a cue point or has gone a step, and of each leap")
{
    write(soundFile(), waveFile(samplesFor(1)));
    Device device;
    device.next();
    device.load(soundFile());
    MediaCuePoint point{};
    point.userWord = 9;
    for (const uint32_t time : {0u, 1500u, 3000u}) {
        point.time = time;
        CHECK_EQUAL(device.send(MEDIA_CUE_POINT, CALL_WAIT | TURN_ON, point), 0);
    }
    point.time = 1500;
    CHECK_EQUAL(device.send(MEDIA_CUE_POINT, CALL_WAIT | TURN_OFF, point), 0);
    CHECK_EQUAL(device.send(MEDIA_CUE_POINT, CALL_WAIT | TURN_OFF, point), MEDIA_NO_CUE_POINT);
    // The same block now gives a step length in place of a point in time, with user word 5 to tell
    // the two kinds of message apart.
    point.time = 3000;
    point.userWord = 5;
    CHECK_EQUAL(device.send(MEDIA_POSITION_MESSAGES, CALL_WAIT | TURN_ON, point), 0);
    device.range(MEDIA_PLAY, CALL_NOTIFY);
    // The point at 1500 was taken out and must not appear. At 3000 the step is told before the cue
    // point, and the end of playing comes last.
    for (const char* const expected : {"503 9 0", "502 5 3000", "503 9 3000", "500 0 7 4"})
        CHECK_EQUAL(device.next(), expected);
    MediaCount place{};
    place.count = 1234;
    device.send(MEDIA_SEEK, CALL_WAIT | TO_GIVEN, place);
    // A leap is told at once with the place it leads to, though 1234 is no multiple of the step.
    CHECK_EQUAL(device.next(), "502 5 1234");
    device.send(MEDIA_SEEK, CALL_WAIT | SEEK_TO_START, place);
    CHECK_EQUAL(device.next(), "502 5 0");
}

TEST("sound is cut, pasted and put back, and a cut without room changes nothing")
{
    const std::string samples = samplesFor(1);
    write(soundFile(), waveFile(samples));
    Device device;
    device.load(soundFile());
    // 900 units are 900 * 16 / 3 = 4800 bytes, which leaves 11200 bytes, or 2100 units, in rest.
    const std::string first = samples.substr(0, 4800), rest = samples.substr(4800);

    CHECK_EQUAL(device.range(MEDIA_CUT, CALL_WAIT | FROM_GIVEN | TO_GIVEN, 0, 900), 0);
    CHECK(device.samples() == rest);
    // 2100 is the end of what is left, so the piece is appended. With an end given as well, the
    // next paste replaces that stretch instead of inserting.
    CHECK_EQUAL(device.range(MEDIA_PASTE, CALL_WAIT | FROM_GIVEN, 2100), 0);
    CHECK(device.samples() == rest + first);
    CHECK_EQUAL(device.range(MEDIA_PASTE, CALL_WAIT | FROM_GIVEN | TO_GIVEN, 0, 2100), 0);
    CHECK(device.samples() == first + first);
    // The first undo takes back the replacing paste and the second the appending one. That leaves
    // the cut, which the third undo reverses.
    CHECK(device.simply(MEDIA_UNDO) == 0 && device.simply(MEDIA_UNDO) == 0);
    CHECK(device.samples() == rest && device.status(STATUS_CAN_REDO));
    CHECK(device.simply(MEDIA_UNDO) == 0 && device.samples() == samples);
    CHECK_EQUAL(device.simply(MEDIA_UNDO), MEDIA_NOTHING_TO_UNDO);
    CHECK(device.simply(MEDIA_REDO) == 0 && device.samples() == rest);
    device.simply(MEDIA_UNDO);
    device.range(MEDIA_COPY, CALL_WAIT | FROM_GIVEN | TO_GIVEN, 900, 900); // nothing
    // Pasting the earlier cut piece over the 4800 bytes it came from gives the whole sound again.
    // This fits only if the empty copy has not replaced that piece by nothing.
    CHECK_EQUAL(device.range(MEDIA_PASTE, CALL_WAIT | FROM_GIVEN | TO_GIVEN, 0, 900), 0);
    CHECK(device.samples() == samples);

    char small[10];
    MediaEdit edit{};
    edit.data = small;
    edit.dataSize = sizeof small;
    CHECK_EQUAL(device.send(MEDIA_CUT, CALL_WAIT | TO_PROGRAM, edit), MEDIA_BUFFER_TOO_SMALL);
    // The refused cut reports the room it needs, 16000 bytes, and leaves the sound whole.
    CHECK(edit.dataSize == samples.size() && device.samples() == samples);

    AudioHeader header{};
    // Must be set again, since the refused cut has overwritten it with the size it needed.
    edit.dataSize = 4;
    edit.header = &header;
    memcpy(small, "abcd", 4);
    CHECK_EQUAL(device.send(MEDIA_PASTE, CALL_WAIT | FROM_PROGRAM | FROM_GIVEN, edit), 0);
    CHECK(device.samples() == "abcd" + samples);
    header.channels = 2;
    // The data now claims two channels while the sound has one; without PASTE_CONVERT this is
    // refused.
    CHECK_EQUAL(device.send(MEDIA_PASTE, CALL_WAIT | FROM_PROGRAM, edit), MEDIA_OTHER_FORMAT);
    header.samplesPerSecond = 4000;
    const uint32_t converting = CALL_WAIT | FROM_PROGRAM | PASTE_CONVERT | FROM_GIVEN;
    CHECK_EQUAL(device.send(MEDIA_PASTE, converting, edit), 0);
    // Read as two channels, the four bytes are one moment: "ab" left and "cd" right. The left side
    // is kept, and going from 4000 to 8000 samples a second doubles it to "abab". The "abcd" after
    // it is from the paste before.
    CHECK(device.samples() == "ababab"
                              "cd" +
                                  samples);
    CHECK_EQUAL(device.range(MEDIA_DELETE, CALL_WAIT | FROM_GIVEN), 0);
    CHECK_EQUAL(device.status(STATUS_LENGTH), 0);
}

TEST("a recording goes between or over what is there, and into a file")
{
    const std::string voice = samplesFor(0.5), old(16000, 'x');
    speak(waveFile(voice));
    write(soundFile(), waveFile(old));
    Device device;
    device.load(soundFile());
    const uint32_t stretch = CALL_WAIT | FROM_GIVEN | TO_GIVEN;
    CHECK_EQUAL(device.range(MEDIA_RECORD, stretch | RECORD_INSERT, 300, 1800), 0);
    // 300 units are 1600 bytes, and the 1500 units up to 1800 take the whole voice of 8000 bytes.
    // With RECORD_INSERT the old sound moves back instead of being overwritten.
    CHECK(device.samples() == old.substr(0, 1600) + voice + old.substr(1600));
    device.simply(MEDIA_UNDO);
    CHECK_EQUAL(device.range(MEDIA_RECORD, stretch, 2700, 4200), 0);
    // 2700 units are 14400 bytes, so the recording covers the last 1600 old bytes and runs 6400
    // past the old end.
    CHECK(device.samples() == old.substr(0, 14400) + voice);
    device.simply(MEDIA_UNDO);

    // What there is by now can be copied, as for a meter or a wave form.
    device.range(MEDIA_RECORD, CALL_NOTIFY | FROM_GIVEN, 300);
    // The position counts from the start of the sound, not of the recording: 1800 means that all
    // 1500 units of the voice have arrived after the first 300.
    while (device.status(STATUS_POSITION) < 1800)
        ;
    CHECK(device.samples(FROM_GIVEN | TO_GIVEN, 0, 1800) == old.substr(0, 1600) + voice);
    CHECK_EQUAL(device.status(STATUS_MODE), MODE_RECORDING);
    // Sent while the recording still runs; the sound must then be as it was before it, or the
    // saved file below would differ.
    device.simply(MEDIA_UNDO);
    device.range(MEDIA_RECORD, stretch, 2700, 4200);

    MediaFile file{};
    const std::string copy = folder() + "/copy.wav";
    file.name = copy.c_str();
    CHECK_EQUAL(device.send(MEDIA_SAVE, CALL_WAIT | SAVE_AS, file), 0);
    CHECK(contentOf(copy) == waveFile(old.substr(0, 14400) + voice));
    // Saving under another name leaves the loaded file alone, and from then on the device names
    // the copy as its file.
    CHECK(contentOf(soundFile()) == waveFile(old));
    char name[261];
    MediaText text{};
    text.buffer = name;
    text.size = sizeof name;
    CHECK_EQUAL(device.send(MEDIA_INFORMATION, CALL_WAIT | INFORM_FILE, text), 0);
    CHECK_EQUAL(name, copy);

    CHECK_EQUAL(device.load(copy, LOAD_READ_ONLY), 0);
    CHECK_EQUAL(device.send(MEDIA_SAVE, CALL_WAIT, MediaFile{}), MEDIA_READ_ONLY);
}

TEST("a long recording is whole")
{
    const std::string voice = samplesFor(160); // 20 seconds with eight channels
    speak(waveFile(voice, 8));
    // A file without samples still sets the format, here eight channels. The recording then takes
    // 128000 bytes a second, so 160 mono seconds are spent in 20, or 60000 units.
    write(soundFile(), waveFile("", 8));
    Device device;
    device.load(soundFile());
    CHECK_EQUAL(device.range(MEDIA_RECORD, CALL_WAIT | TO_GIVEN, 0, 60000), 0);
    CHECK(device.samples() == voice);
    // 30000 units are 10 seconds, so byte 1280000, and the next 5 seconds are 640000 bytes.
    CHECK(device.samples(FROM_GIVEN | TO_GIVEN, 30000, 45000) == voice.substr(1280000, 640000));
}

TEST("files are read and written beside who doesn't wait, before the next command")
{
    const std::string samples = samplesFor(1), sound = soundFile(), copy = folder() + "/copy.wav";
    write(sound, waveFile(samples));
    Device device;
    device.next();
    MediaFile from{{}, sound.c_str()}, to{{}, copy.c_str()};
    CHECK_EQUAL(device.send(MEDIA_LOAD, CALL_NOTIFY | 0x100, from), 0);
    // The load was not waited for, so the copy must hold back until it is done or it would find no
    // sound.
    CHECK(device.samples() == samples);
    CHECK_EQUAL(device.send(MEDIA_SAVE, CALL_NOTIFY | SAVE_AS, to), 0);
    write(sound, "no sound");
    CHECK_EQUAL(device.send(MEDIA_LOAD, CALL_NOTIFY | 0x100, from), 0);
    // The failed load leaves the old sound in place. The order of the two halves matters:
    // samples() comes back after the save has finished, and only then can the copy be read whole.
    CHECK(device.samples() == samples && contentOf(copy) == waveFile(samples));
    // A failure found after the call has returned is told in the message, as its code 5011; the
    // call itself gave 0.
    for (const char* const expected : {"500 0 7 22", "500 0 7 16", "500 5011 7 22"})
        CHECK_EQUAL(device.next(), expected);
}

TEST("a new recording has the format that the program sets")
{
    Device device;
    const std::string file = folder() + "/new.wav";
    CHECK_EQUAL(device.load(file, LOAD_READ_ONLY), MEDIA_FILE_NOT_FOUND);
    // A missing file is an error for reading only, but otherwise begins a new, empty sound under
    // that name.
    CHECK_EQUAL(device.load(file), 0);
    WaveSetting setting{};
    setting.samplesPerSecond = 11025;
    setting.channels = 1;
    setting.bitsPerSample = 8;
    const uint32_t all = SET_SAMPLES_PER_SECOND | SET_CHANNELS | SET_BITS_PER_SAMPLE;
    CHECK_EQUAL(device.send(MEDIA_SET, CALL_WAIT | all, setting), 0);
    CHECK_EQUAL(device.status(STATUS_BYTES_PER_SECOND), 11025);
    setting.bitsPerSample = 12;
    CHECK_EQUAL(device.send(MEDIA_SET, SET_BITS_PER_SAMPLE, setting), MEDIA_BAD_FORMAT);
    device.range(MEDIA_RECORD, CALL_WAIT | TO_GIVEN, 0, 300);
    setting.channels = 2;
    // Once something is recorded, the format is fixed, since the samples there could not be read
    // in another.
    CHECK_EQUAL(device.send(MEDIA_SET, SET_CHANNELS, setting), MEDIA_OTHER_FORMAT);
    CHECK_EQUAL(device.send(MEDIA_SAVE, CALL_WAIT, MediaFile{}), 0);
    // 300 units are a tenth of a second, 1102.5 samples of one byte, rounded up to 1103. An odd
    // chunk gets a padding byte in the file, which must not come back as sound when the file is
    // loaded.
    CHECK_EQUAL(std::filesystem::file_size(file), 44 + 1103 + 1);
    CHECK_EQUAL(device.load(file), 0);
    CHECK_EQUAL(device.samples().size(), 1103);

    WaveQuestion question{};
    question.bitsPerSample = 16;
    question.formatTag = FORMAT_PCM;
    question.samplesPerSecond = 44100;
    // 65537 has 1 in its low 16 bits, so a check that cut the number down would take it for one
    // channel.
    for (const auto& [channels, isPossible] : {std::pair{2, 1}, {0, 0}, {65537, 0}}) {
        question.channels = static_cast<uint32_t>(channels);
        device.send(MEDIA_CAPABILITY, CALL_WAIT | CAN_ITEM | CAN_WAVE_FORMAT, question);
        CHECK_EQUAL(question.answer, isPossible);
    }
}

TEST("positions are told in the format that is set")
{
    write(soundFile(), waveFile(samplesFor(61.5)));
    Device device;
    device.load(soundFile());
    // The sound lasts 61.5 seconds. The packed formats start with the largest unit in the lowest
    // byte, so 0x010100 is 0 hours, 1 minute, 1 second with the half dropped. Frames are rounded
    // up: half a second is 37.5 of 75 frames, so 38 or 0x26, and 12.5 of 25, so 13 or 0x0D.
    static constexpr struct
    {
        MediaTimeFormat format;
        uint32_t length;
    } cases[] = {
        {TIME_MILLISECONDS, 61500},
        {TIME_MEDIA, 184500},
        {TIME_HOUR_MIN_SEC, 0x010100},
        {TIME_MIN_SEC_FRAME, 0x260101},
        {TIME_TRACK_MIN_SEC_FRAME, 0x26010101},
        {TIME_HOUR_MIN_SEC_FRAME_24, 0x0C010100},
        {TIME_HOUR_MIN_SEC_FRAME_25, 0x0D010100},
        {TIME_HOUR_MIN_SEC_FRAME_30, 0x0F010100},
    };
    MediaSetting setting{};
    for (const auto& [format, length] : cases) {
        const check::Case row(static_cast<long>(format));
        setting.timeFormat = format;
        CHECK_EQUAL(device.send(MEDIA_SET, CALL_WAIT | SET_TIME_FORMAT, setting), 0);
        CHECK_EQUAL(device.status(STATUS_LENGTH), length);
        MediaCount place{};
        place.count = length;
        // A place told by the device and given back must be told the same again, in spite of the
        // rounding.
        device.send(MEDIA_SEEK, CALL_WAIT | TO_GIVEN, place);
        CHECK_EQUAL(device.status(STATUS_POSITION), length);
    }
    setting.timeFormat = 99;
    CHECK_EQUAL(device.send(MEDIA_SET, CALL_WAIT | SET_TIME_FORMAT, setting), MEDIA_BAD_PARAMETER);
}

TEST("sound in floating point numbers, as studios keep it, becomes whole ones")
{
    // Full scale is 2 to the power of 31, so 0.5 becomes 1 << 30. 1 itself would be one too large
    // for an int32_t and is held at INT32_MAX, as is everything above it, and what is not a number
    // becomes silence.
    constexpr float samples[] = {0, 0.5, -0.25, 1, -1, 7, -INFINITY, NAN};
    constexpr int32_t whole[] = {0,         1 << 30,   -(1 << 29), INT32_MAX,
                                 INT32_MIN, INT32_MAX, INT32_MIN,  0};
    std::string file = waveFile({reinterpret_cast<const char*>(samples), sizeof samples});
    file[20] = 3; // the kind of numbers
    // One channel of 32-bit numbers needs an alignment of 4 bytes at offset 32 and 32 bits at
    // offset 34.
    file[32] = sizeof(float);
    file[34] = 32;
    write(soundFile(), file);
    Device device;
    CHECK_EQUAL(device.load(soundFile()), 0);
    CHECK(device.samples() == std::string(reinterpret_cast<const char*>(whole), sizeof whole));
}

TEST("damaged files are refused, and cut ones play as far as they go")
{
    const std::string samples = samplesFor(0.01), whole = waveFile(samples);
    // The count is passed along because some of the replacement bytes are zeros, which would end a
    // plain text early.
    const auto changed = [&](size_t place, const char* bytes, size_t count) {
        return std::string(whole).replace(place, count, bytes, count);
    };
    // The row "cut" must stay last, because the check after the loop looks at the sound it leaves.
    // "sound first" drops the 24 bytes of the format chunk, from 12 to 36, so the data comes
    // without a format.
    const struct
    {
        const char* name;
        std::string content;
        uint32_t error;
    } cases[] = {
        {"empty", "", MEDIA_FILE_DAMAGED},
        {"other kind", changed(8, "AVI ", 4), MEDIA_FILE_DAMAGED},
        {"no channels", changed(22, "\0\0", 2), MEDIA_BAD_FORMAT},
        {"wrong alignment", changed(32, "\7", 1), MEDIA_BAD_FORMAT},
        {"short format", changed(16, "\4", 1), MEDIA_BAD_FORMAT},
        {"huge chunk before the sound", changed(12, "junk\xFF\xFF\xFF\xFF", 8), MEDIA_FILE_DAMAGED},
        {"sound first", whole.substr(0, 12) + whole.substr(36), MEDIA_FILE_DAMAGED},
        {"too much promised", changed(40, "\xFF\xFF\xFF\xFF", 4), 0},
        {"cut", whole.substr(0, whole.size() - 1), 0},
    };
    Device device;
    for (const auto& [name, content, error] : cases) {
        const check::Case row(name);
        write(soundFile(), content);
        CHECK_EQUAL(device.load(soundFile()), error);
    }
    // The 160 bytes lost one, and the half sample that remained is dropped as well, which leaves
    // 158.
    CHECK(device.samples() == samples.substr(0, samples.size() - 2));
    CHECK_EQUAL(device.load(folder()), MEDIA_FILE_DAMAGED);
    const std::string pipe = folder() + "/pipe";
    CHECK_EQUAL(mkfifo(pipe.c_str(), 0600), 0);
    // Opening a pipe that nobody writes to would normally block, so the device has to refuse it
    // without waiting for data.
    CHECK_EQUAL(device.load(pipe), MEDIA_FILE_DAMAGED);
}
