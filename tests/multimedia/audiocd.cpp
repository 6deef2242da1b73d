/*
 * Drives an audio CD device with discs made up for each test and checks which tracks it reports,
 * and in what order. A Listener gathers the track numbers as a string while messages are
 * dispatched, for the device learns of the end of play or of getting the drive through them. Timer
 * ticks are called by hand where a test must control each step. Later tests close or destroy the
 * device from within its own notifications, and a destroyed device must not be touched again.
 */
#include "immcdda.hpp"
#include "immcdhdr.hpp"
#include "iobservr.hpp"
#include "tests/multimedia/disc.h"
#include "tests/multimedia/mortaldevice.h"

// WinGetMsg waits until there is a message, so a loop around this rests between events, but hangs
// if the awaited one never comes.
static void dispatchNext()
{
    QueueMessage message;
    WinGetMsg(0, &message, 0, 0, 0);
    WinDispatchMsg(0, &message);
}

// Hears which tracks start.
struct Listener : IObserver
{
    // The device knows this object by reference until the destructor takes it back. A Listener is
    // therefore declared after its device, so that it goes first, and cannot be copied.
    explicit Listener(IMMAudioCD& device) : device(device)
    {
        device.enableNotification().addObserver(*this);
    }
    ~Listener() { device.removeObserver(*this); }
    Listener(const Listener&) = delete;

    IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
    {
        const unsigned long data = event.eventData();
        // Only with this id are the data read as the address of a time.
        if (event.id() == IMMAudioCD::trackStartedId)
            tracks += IString(reinterpret_cast<IMMTrackMinSecFrameTime*>(data)->track());
        return *this;
    }
    // Characters are counted, which equals tracks only while the track numbers have one digit.
    void waitFor(unsigned count) const
    {
        while (tracks.length() < count)
            dispatchNext();
    }
    IMMAudioCD& device;
    IString tracks;
};

// The tracks 3 and 1.
static IMMAudioCDContents twoTracks(const IMMAudioCD& device)
{
    // From 1 2 3 the first entry is removed, leaving 2 3; the first then becomes 3 and the last 1,
    // which gives 3 1.
    IMMAudioCDContents program = device.program();
    program.removeEntryAt(IMMAudioCDContents::Cursor(program));
    program.replaceEntryAt(3, IMMAudioCDContents::Cursor(program));
    IMMAudioCDContents::Cursor last(program);
    last.setToLast();
    program.replaceEntryAt(1, last);
    return program;
}

TEST("a disc's program is played in its order, and is there again with the disc")
{
    const TestDisc disc;
    for (const char* const name : {"a", "b", "c"})
        disc.addTrack(name, 2);
    {
        // This device is gone before the next one opens, so the titles and the program found below
        // can only come from what was stored for the disc.
        IMMAudioCD device;
        CHECK(device.numberOfTracks() == 3 && device.program().numberOfEntries() == 3);
        CHECK(device.timeFormat() == IMMTime::trackMinSecFrameFormat && device.position() == 1);
        CHECK_EQUAL(device.discId().length(), 8);
        device.setDiscTitle("Songs").setTrackTitle("Third", 3).setProgram(twoTracks(device));
        CHECK_THROWS(IInvalidParameter, device.setProgram(IMMAudioCDContents()));
    }

    IMMAudioCD device;
    CHECK(device.discTitle() == "Songs" && device.trackTitle(3) == "Third");
    CHECK_EQUAL(device.trackTitle(1), "");
    // Three numbers of 32 bits, lowest byte first: the count 2, then the tracks 3 and 1.
    CHECK_EQUAL(IString::charsToHex(device.profile().elementWithKey(IMMAudioCD::discProgramKey,
                                                                    device.uniqueDiscIdentifier())),
                "020000000300000001000000");
    // The stored program begins with track 3, and the low byte of a position is the track.
    CHECK_EQUAL(device.position(), 3);

    Listener listener(device);
    device.play();
    listener.waitFor(2); // the next entry, and the last one's start when all has been played
    CHECK_EQUAL(listener.tracks, "11");
    CHECK(device.mode() == IMMDevice::stopped && device.position() == 1);
    device.enableRepeat().play();
    // The count includes the two tracks heard before. Repeating starts at track 1, goes round to 3
    // and comes to 1 again.
    listener.waitFor(4);
    CHECK_EQUAL(listener.tracks, "1131");
    device.stop();
    CHECK(!device.isPositionTimerEnabled());

    IMMAudioCDContents program = device.program();
    while (program.numberOfEntries() > 0)
        program.removeEntryAt(IMMAudioCDContents::Cursor(program));
    // A program emptied entry by entry is accepted, unlike the default one above, and reading the
    // table again does not refill it.
    device.setProgram(program).setTableOfContents(device.getTableFromDisc());
    CHECK_EQUAL(device.program().numberOfEntries(), 0);
    CHECK_EQUAL(device.play().mode(), IMMDevice::stopped);
}

TEST("the user moves and scans through the program as through a circle")
{
    const TestDisc disc;
    for (const char* const name : {"a", "b", "c"})
        disc.addTrack(name, 2);
    IMMAudioCD device;
    Listener listener(device);
    // Two steps forward from 2 pass 3 and end at 1, and one back from there is 3. The track passed
    // on the way is not reported.
    device.goToEntry(2).moveForward(2).moveBackward();
    CHECK_EQUAL(listener.tracks, "213");
    CHECK_THROWS(IInvalidRequest, device.goToEntry(4));
    CHECK_THROWS(IInvalidRequest, device.goToEntry(0));

    device.goToEntry(3).startScanningForward();
    // Track 3 has a length of 2, so three ticks carry the scan over its end and round to track 1;
    // the fourth goes into that track.
    for (int i = 0; i < 3; ++i)
        device.scanTimerTick();
    CHECK_EQUAL(listener.tracks, "21331");
    device.scanTimerTick();
    device.stop();
    CHECK_EQUAL(device.position(), 0x00010001); // one second into the first track
    // Two ticks back pass the start of track 1 and go round to track 3, the last of the program.
    device.startScanningBackward();
    device.scanTimerTick();
    device.scanTimerTick();
    device.stop();
    CHECK_EQUAL(listener.tracks, "213313");

    // The jump reports track 2 once; the tick and the play that follow stay in it and add nothing.
    device.startScanningForward().goToEntry(2);
    device.scanTimerTick();
    device.play();
    CHECK_EQUAL(listener.tracks, "2133132");
    CHECK((device.position() & 0xFF) >= 2); // a quick disc has gone on
    // Ticks that come after the drive was closed must neither move nor report anything.
    device.startScanningForward().close();
    for (int i = 0; i < 3; ++i)
        device.scanTimerTick();
    CHECK_EQUAL(listener.tracks, "2133132");
}

TEST("a new disc brings its table and plays if it shall")
{
    const TestDisc disc;
    IMMAudioCD device;
    device.enableAutoPlay();
    CHECK(!device.program().isValid() && device.uniqueDiscIdentifier() == "");
    CHECK_THROWS(IInvalidRequest, device.play());
    disc.addTrack("a", 60);
    // The check finds the new disc, takes its table and, with automatic play enabled, starts it.
    device.checkMedia();
    CHECK(device.program().numberOfEntries() == 1 && device.mode() == IMMDevice::playing);
    device.pause();
    CHECK_EQUAL(device.mode(), IMMDevice::paused);
    device.resume();
    CHECK_EQUAL(device.mode(), IMMDevice::playing);
    disc.takeOut();
    device.checkMedia();
    // The table goes at once with the disc, while the position timer is still enabled, so a tick
    // without a disc has to be borne.
    CHECK(!device.program().isValid() && device.isPositionTimerEnabled());
    device.positionTimerTick();
    CHECK_THROWS(IInvalidRequest, device.moveForward());

    IMMAudioCDHandler handler;
    // Passed as a pointer to its base class the device is refused; the tests below pass it as an
    // IMMAudioCD.
    CHECK_THROWS(IInvalidRequest,
                 handler.handleEventsFor(static_cast<IMMRemovableMedia*>(&device)));
}

TEST("a drive that is opened again or gets another disc has the new table")
{
    const TestDisc disc;
    disc.addTrack("a", 2);
    disc.addTrack("b", 2);
    IMMAudioCD device;
    device.close();
    // The time format has to be set anew by this way of opening too, since closing ended the first
    // session.
    device.openOnThread("CDAUDIO", true);
    CHECK(device.timeFormat() == IMMTime::trackMinSecFrameFormat);

    Listener listener(device);
    disc.addTrack("c", 2); // within a second
    device.checkMedia();
    CHECK_EQUAL(device.program().numberOfEntries(), 3);
    // The new table has reported track 1 already; the jump reports 2 and the last call 2 once
    // more.
    device.goToEntry(2).moveOneTrack(true, 0);
    CHECK_EQUAL(listener.tracks, "122");
}

TEST("a disc that was taken out while the drive was not in use leaves no table")
{
    const TestDisc disc;
    disc.addTrack("a", 2);
    IMMAudioCD device;
    CHECK(device.program().isValid());
    device.release();
    CHECK(testRun());
    disc.takeOut();
    // The disc went while the device did not hold the drive. It finds that out only after getting
    // the drive back, which takes messages.
    device.acquire();
    while (device.program().isValid()) // until the device has the drive
        dispatchNext();
}

TEST("a drive that was closed or lost its disc hears of its last track without going on")
{
    for (const bool isClosed : {true, false}) {
        const TestDisc disc;
        disc.addTrack("a", 2);
        disc.addTrack("b", 2);
        IMMAudioCD device;
        device.play();
        // No messages are dispatched here on purpose: the news of the track's end stays in the
        // queue and arrives only after the drive is closed or empty.
        while (device.mode() == IMMDevice::playing)
            ;
        if (isClosed)
            device.close();
        else
            disc.takeOut();
        CHECK(testRun());
        CHECK(!device.isPositionTimerEnabled());
    }
}

TEST("a stretch that the program chooses is played to its end, and its times are valid")
{
    const TestDisc disc;
    disc.addTrack("a", 60);
    disc.addTrack("b", 4);
    IMMAudioCD device;
    device.setTimeFormat(IMMTime::mediaTimeFormat);
    Listener listener(device);
    device.play(IMMTime(3000), IMMTime(90000)).pause().resume(true, IMMDevice::notify);
    CHECK(device.isPositionTimerEnabled());
    // The timer serves as the sign of play: it is disabled once the message about the end has been
    // handled.
    while (device.isPositionTimerEnabled())
        dispatchNext();
    CHECK_EQUAL(device.position(), 90000);
    device.goToEntry(2);
    // Only the jump reports a track, for a stretch with its own bounds does not follow the
    // program.
    CHECK_EQUAL(listener.tracks, "2");
}

TEST("several devices use one drive, and each serves its program when it has it")
{
    const TestDisc disc;
    disc.addTrack("a", 60);
    IMMAudioCD one, two(nullptr, true, 1);
    for (IMMAudioCD* const device : {&one, &two})
        device->play();
    // The program's id has ten characters in front of the device's own.
    CHECK_EQUAL(one.discId(), one.program().discId().subString(11));
    CHECK(testRun()); // comes to an end
    // Both have asked for the drive, yet they must not go on taking it from each other: one keeps
    // it when the messages run out.
    CHECK(one.isAcquired() && !two.isAcquired());

    IMMAudioCD shared(two.deviceId(), two.alias());
    // The device id belongs to two, which goes after shared and still has to close it.
    shared.setCloseOnDestroy(false);
    CHECK(!shared.program().isValid());
    shared.acquire();
    while (!shared.program().isValid()) // until the device has the drive
        dispatchNext();
}

TEST("a program's handler has the table of the disc that it hears of")
{
    struct : IMMAudioCDHandler
    {
        void mediaLoaded() override
        {
            // The base class comes first, so that the program read next is already that of the new
            // disc.
            IMMAudioCDHandler::mediaLoaded();
            heard += IString(device->program().numberOfEntries());
        }
        void mediaRemoved() override
        {
            IMMAudioCDHandler::mediaRemoved();
            heard += device->program().isValid() ? "?" : "-";
        }
        IMMAudioCD* device = nullptr;
        IString heard;
    } handler;
    const TestDisc disc;
    disc.addTrack("a", 2);
    IMMAudioCD device;
    // Set before handling begins, since both overrides use the pointer without testing it.
    handler.device = &device;
    handler.handleEventsFor(&device);
    Listener listener(device);
    disc.addTrack("b", 2);
    device.checkMedia();
    // An added track counts as another disc: the old one is reported as removed, then one with 2
    // entries as loaded.
    CHECK_EQUAL(handler.heard, "-2");
    CHECK_EQUAL(listener.tracks, "1");
    handler.stopHandlingEventsFor(&device);
}

TEST("handlers of the program only listen to a drive")
{
    const TestDisc disc;
    for (const char* const name : {"a", "b", "c"})
        disc.addTrack(name, 2);
    IMMAudioCD device;
    Listener listener(device);
    IMMAudioCDHandler handler;
    handler.handleEventsFor(&device);
    device.play();
    listener.waitFor(3);
    // Tracks 2 and 3 follow the first, and 3 comes again at the end of the program. A handler that
    // moved the device on as well would change this.
    CHECK_EQUAL(listener.tracks, "233");
    handler.stopHandlingEventsFor(&device);
    disc.takeOut();
    while (device.program().isValid())
        dispatchNext();
}

TEST("a drive may be closed when it tells that a track starts")
{
    const TestDisc disc;
    struct : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            // The close happens in the midst of the device's own call, which has to find the drive
            // closed when this returns.
            if (event.id() == IMMAudioCD::trackStartedId)
                device.close();
            return *this;
        }
        IMMAudioCD device;
    } owner;
    owner.device.enableAutoPlay().enableNotification().addObserver(owner);
    disc.addTrack("a", 2);
    owner.device.checkMedia();
    CHECK(!owner.device.isOpen());
    owner.device.openOnThread("CDAUDIO", true);
    // Opening leads to a track's start once more, so the observer has closed the drive again when
    // the messages have run.
    CHECK(testRun() && !owner.device.isOpen());
    owner.device.removeObserver(owner);
}

TEST("a drive may go when it tells that a track starts")
{
    const TestDisc disc;
    for (const char* const name : {"a", "b"})
        disc.addTrack(name, 2);
    struct : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            // Destroys the device while its own method is still running. The observer lives
            // outside it, so returning a reference to owner stays valid.
            if (event.id() == IMMAudioCD::trackStartedId)
                device.reset();
            return *this;
        }
        std::unique_ptr<IMMAudioCD> device;
    } owner;
    const auto renew = [&]() -> IMMAudioCD& {
        owner.device = std::make_unique<IMMAudioCD>();
        owner.device->enableNotification().addObserver(owner);
        return *owner.device;
    };
    renew().startScanningForward();
    // The pointer is tested before each tick, because the tick that reaches a new track destroys
    // the device.
    while (owner.device)
        owner.device->scanTimerTick();
    // goToEntry reports track 2 and so ends the device; the reference it returns must not be used.
    renew().play().goToEntry(2);
    CHECK(!owner.device);
    disc.takeOut();
    // The device is made with the drive empty, so that the track's start comes from checkMedia and
    // automatic play.
    renew().enableAutoPlay();
    disc.addTrack("a", 2);
    owner.device->checkMedia();
    CHECK(!owner.device);
}

TEST("a drive may go whatever it tells of")
{
    const TestDisc disc;
    for (const char* const name : {"a", "b"})
        disc.addTrack(name, 2);
    // Lambdas without captures, so that they fit a table of plain function pointers; each enters
    // the device by another call.
    static constexpr void (*uses[])(IMMAudioCD&) = {
        [](IMMAudioCD& device) { device.play(); },
        [](IMMAudioCD& device) { device.play(IMMTime(0), IMMTime(), true, IMMDevice::wait); },
        [](IMMAudioCD& device) { device.resume(); },
        [](IMMAudioCD& device) { device.moveForward(); },
        [](IMMAudioCD& device) { device.setTableOfContents(device.program()); },
        [](IMMAudioCD& device) { device.discTitle(); },
        [](IMMAudioCD& device) { device.startScanningForward(); },
        [](IMMAudioCD& device) { device.positionTimerTick(); },
        [](IMMAudioCD& device) { device.release(); },
    };
    for (const auto use : uses)
        MortalDevice<IMMAudioCD>::outlives([=](const std::unique_ptr<IMMAudioCD>& device) {
            use(*device);
            // Messages run at least once after the call, and device is tested before its mode, as
            // it may be gone by then.
            do
                CHECK(testRun());
            while (device && device->mode() == IMMDevice::playing);
        });
}
