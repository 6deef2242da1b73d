/*
 * Plays an audio disc by its program, one entry at a time. play() without times starts the entry
 * at the cursor and asks for a notification; when that arrives, handleCommandNotify() moves the
 * cursor and plays the next entry if leadsOn is set. The cursor points to the table, so it is
 * placed anew when the table is replaced and cleared before the table goes. Scanning moves only a
 * remembered position, to which endScan() brings the device. Titles and programs are kept in a
 * profile under the disc's identifier.
 */
#include "immcdda.hpp"
#include "devicesteps.h"
#include "devicetimer.h"
#include "immcdhdr.hpp"
#include "platform/media/disctable.h"
#include "platform/media/mediaservices.h"

constinit const INotificationId IMMAudioCD::positionTimerId = "IMMAudioCD::positionTimerId";
constinit const INotificationId IMMAudioCD::trackStartedId = "IMMAudioCD::trackStartedId";

static constexpr char driveType[] = "CDAUDIO";

IMMAudioCD::IMMAudioCD(IProfile* profile, Boolean openNow, unsigned long deviceNumber,
                       Boolean shareable)
    : IMMRemovableMedia(driveType, openNow, deviceNumber, shareable)
{
    // The profile comes first, since setting up the table looks for a stored program in it. The
    // handler is attached only after the base constructor has run, so with openNow a pending table
    // is read here as well.
    prepare(profile);
    if (openNow)
        readPendingTable();
}
IMMAudioCD::IMMAudioCD(unsigned long deviceId, const IString& alias)
    : IMMRemovableMedia(deviceId, alias)
{
    prepare(nullptr);
}

void IMMAudioCD::prepare(IProfile* profile)
{
    setProfile(profile);
    handler = std::make_unique<IMMAudioCDHandler>();
    handler->isOwn = true;
    handler->handleEventsFor(this);
}

IMMAudioCD::~IMMAudioCD()
{
    // The companions are waited for before anything is taken apart, and both timers are stopped
    // because their functions call back into this object.
    waitForCompanions();
    handler->stopHandlingEventsFor(this);
    for (ITimer* const timer : {&scanTimer, &positionTimer})
        if (timer->isStarted())
            timer->stop();
}

IBase::Boolean IMMAudioCD::isValidDeviceName(const IString& name) const
{
    // IString counts from 1, so the name has to begin with the type: cdaudio01 gives 1 and passes,
    // mycdaudio gives 3 and doesn't.
    return IString::upperCase(name).indexOf(driveType) == 1;
}

void IMMAudioCD::requireDisc(const IExceptionLocation& location) const
{
    requireOpen(location);
    if (!isMediaPresent())
        IException::assertState("isMediaPresent()", location);
}

// ---- The disc

static constexpr unsigned long idLength = 8;

IString IMMAudioCD::discId(CallType call) const
{
    const IMMDeviceSteps steps(*this);
    const IExceptionLocation here =
        IExceptionLocation::in("immcdda", "IMMAudioCD::discId(IMMDevice::CallType) const");
    requireDisc(here);
    return discText(INFORM_DISC_ID, idLength, call, here);
}
IString IMMAudioCD::upc(CallType call) const
{
    return discText(
        INFORM_PRODUCT_CODE, idLength, call,
        IExceptionLocation::in("immcdda", "IMMAudioCD::upc(IMMDevice::CallType) const"));
}
unsigned long IMMAudioCD::numberOfTracks(CallType call) const
{
    return statusOf(
        STATUS_TRACKS, call,
        IExceptionLocation::in("immcdda", "IMMAudioCD::numberOfTracks(IMMDevice::CallType) const"));
}
IString IMMAudioCD::uniqueDiscIdentifier() const
{
    const IMMDeviceSteps steps(*this);
    // discId() insists on a disc, so its presence is asked first. The result names the disc's part
    // of the profile.
    return isMediaPresent() ? "IMMAudioCD" + discId() : IString();
}

IString IMMAudioCD::titleFor(const char* key) const
{
    const IString disc = uniqueDiscIdentifier();
    // A missing title is an empty string and no error. A track's key is its number as text, so the
    // title of track 3 is under "3".
    return settings->containsKeyName(key, disc) ? settings->elementWithKey(key, disc) : IString();
}
IString IMMAudioCD::discTitle() const
{
    const IMMDeviceSteps steps(*this);
    requireDisc(IExceptionLocation::in("immcdda", "IMMAudioCD::discTitle() const"));
    return titleFor(discTitleKey);
}
IString IMMAudioCD::trackTitle(unsigned long track) const
{
    const IMMDeviceSteps steps(*this);
    requireDisc(IExceptionLocation::in("immcdda", "IMMAudioCD::trackTitle(unsigned long) const"));
    return titleFor(IString(track));
}
IMMAudioCD& IMMAudioCD::setDiscTitle(const IString& title)
{
    const IMMDeviceSteps steps(*this);
    requireDisc(IExceptionLocation::in("immcdda", "IMMAudioCD::setDiscTitle(const IString&)"));
    settings->addOrReplaceElementWithKey(discTitleKey, title, uniqueDiscIdentifier());
    return *this;
}
IMMAudioCD& IMMAudioCD::setTrackTitle(const IString& title, unsigned long track)
{
    const IMMDeviceSteps steps(*this);
    requireDisc(IExceptionLocation::in("immcdda",
                                       "IMMAudioCD::setTrackTitle(const IString&,unsigned long)"));
    settings->addOrReplaceElementWithKey(IString(track), title, uniqueDiscIdentifier());
    return *this;
}
IMMAudioCD& IMMAudioCD::setProfile(IProfile* profile)
{
    // Without a profile the object makes and owns one for the user's settings. One that is passed
    // in stays the caller's and has to last as long as it is in use here.
    ownProfile = profile ? nullptr : std::make_unique<IProfile>(IProfile::userProfile());
    settings = profile ? profile : ownProfile.get();
    return *this;
}

// ---- The program

IMMAudioCDContents IMMAudioCD::getTableFromDisc()
{
    const IMMDeviceSteps steps(*this);
    const IExceptionLocation here =
        IExceptionLocation::in("immcdda", "IMMAudioCD::getTableFromDisc()");
    requireDisc(here);
    unsigned long count = numberOfTracks();
    auto size = static_cast<std::uint32_t>(count * sizeof(DiscTrack));
    auto records = std::make_unique<char[]>(size);
    MediaText request{{}, records.get(), size};
    unsigned long error = send(MEDIA_DISC_TABLE, wait, request, userParameter());
    if (error == MEDIA_BUFFER_TOO_SMALL) { // another disc has come meanwhile
        records = std::make_unique<char[]>(request.size);
        request.buffer = records.get();
        size = request.size;
        error = send(MEDIA_DISC_TABLE, wait, request, userParameter());
    }
    requireSuccess(error, here);
    // size is what was allocated and request.size what the services report; the smaller one keeps
    // the count within the buffer.
    count = std::min(size, request.size) / sizeof(DiscTrack);
    return IMMAudioCDContents(records.release(), uniqueDiscIdentifier(), count);
}

IMMAudioCD& IMMAudioCD::setTableOfContents(const IMMAudioCDContents& newTable)
{
    const IMMDeviceSteps steps(*this);
    forgetScan();
    const IMMAudioCDContents copy = newTable; // which may be the table that goes
    table.emplace(copy);
    const IString disc = uniqueDiscIdentifier();
    // A stored program takes precedence over the one in newTable. If its bytes don't fit the disc,
    // restoreProgram() leaves newTable's in place.
    if (settings->containsKeyName(discProgramKey, disc))
        table->restoreProgram(settings->elementWithKey(discProgramKey, disc));
    // Placed only now, because the cursor points to this table and restoreProgram() outdates
    // earlier cursors. An empty program leaves it invalid, and then there is no entry to go to.
    cursor = IMMAudioCDContents::Cursor(*table);
    if (!cursor.isValid())
        return *this;
    seekToEntry();
    tell(trackStartedId, trackTime());
    return *this;
}

// Nothing may go on that needs the table.
IMMAudioCD& IMMAudioCD::clearTableOfContents()
{
    forgetScan();
    // Only suspended, so that wantsPositions survives and takeNewDisc() can start the timer again
    // for the next disc.
    suspendPositionTimer();
    cursor = IMMAudioCDContents::Cursor();
    table.reset();
    return *this;
}

IMMAudioCDContents IMMAudioCD::program() const { return table ? *table : IMMAudioCDContents(); }

IMMAudioCD& IMMAudioCD::setProgram(const IMMAudioCDContents& program)
{
    const IMMDeviceSteps steps(*this);
    const IExceptionLocation here =
        IExceptionLocation::in("immcdda", "IMMAudioCD::setProgram(const IMMAudioCDContents&)");
    requireDisc(here);
    if (mode() == playing)
        stop();
    if (uniqueDiscIdentifier() != program.discId())
        IException::assertParameter("uniqueDiscIdentifier() == prog.discId()", here);
    // Stored before the table is set, because setTableOfContents() reads the program back from the
    // profile and would otherwise bring back the old one.
    settings->addOrReplaceElementWithKey(discProgramKey, program.storedProgram(), program.discId());
    return setTableOfContents(program);
}

IMMAudioCD& IMMAudioCD::enableRepeat(Boolean enable)
{
    repeats = enable;
    return *this;
}
IMMAudioCD& IMMAudioCD::enableAutoPlay(Boolean enable)
{
    playsNewDiscs = enable;
    return *this;
}

void IMMAudioCD::readTable()
{
    isTablePending = false;
    setTimeFormat(IMMTime::trackMinSecFrameFormat);
    setTableOfContents(getTableFromDisc());
}

void IMMAudioCD::takeNewDisc()
{
    if (table)
        return;
    const IMMDeviceSteps steps(*this);
    readTable();
    if (wantsPositions)
        startPositionTimer();
    if (playsNewDiscs)
        play();
}

void IMMAudioCD::readPendingTable()
{
    if (!isTablePending || !isOpen())
        return;
    const IMMDeviceSteps steps(*this);
    setTimeFormat(IMMTime::trackMinSecFrameFormat);
    // Without a disc isTablePending stays true, so a later call can still read the table.
    if (isMediaPresent())
        readTable();
}

// ---- Places

template <class Work>
void IMMAudioCD::inFormat(IMMTime::Format format, const Work& work)
{
    // What a time's number means depends on the device's format, so the format is switched for the
    // work and put back even when the work throws.
    const IMMTime::Format before = timeFormat();
    if (before == format)
        return work();
    setTimeFormat(format);
    try {
        work();
    } catch (...) {
        setTimeFormat(before);
        throw;
    }
    setTimeFormat(before);
}

IMMTrackMinSecFrameTime IMMAudioCD::trackTime()
{
    unsigned long time = 0;
    inFormat(IMMTime::trackMinSecFrameFormat, [&] { time = position(); });
    return {*table, time};
}

void IMMAudioCD::tell(const INotificationId& id, const IMMTrackMinSecFrameTime& time)
{
    // The lambda has its own copy of the time but only a reference to the id, which has to be an
    // object that lasts, as the two static ids do.
    IMMDeviceSteps::notify(
        *this, [this, &id, time] { notifyObservers(INotificationEvent(id, *this, true, &time)); });
}

void IMMAudioCD::seekToEntry()
{
    inFormat(IMMTime::mediaTimeFormat, [this] { seek(table->startOfTrack(cursor)); });
}

IMMAudioCD& IMMAudioCD::goToEntry(unsigned long position)
{
    cursor.setToPosition(position);
    if (!cursor.isValid())
        IException::assertState(
            "fAudioCDData->cursor.isValid()",
            IExceptionLocation::in("immcdda", "IMMAudioCD::goToEntry(unsigned long)"));
    goToCursor();
    return *this;
}
IMMAudioCD& IMMAudioCD::goToEntry(IMMAudioCDContents::Cursor entry)
{
    const IExceptionLocation here =
        IExceptionLocation::in("immcdda", "IMMAudioCD::goToEntry(IMMAudioCDContents::Cursor)");
    if (!entry.isValid())
        IException::assertParameter("reqCursor.isValid()", here);
    // The entry may come from a copy of the table, so only its position counts: position 2 goes to
    // the second entry of the device's own program, whatever track the copy has there.
    cursor.setToPosition(entry.position());
    if (!cursor.isValid())
        IException::assertState("fAudioCDData->cursor.isValid()", here);
    goToCursor();
    return *this;
}

IBase::Boolean IMMAudioCD::goToCursor()
{
    const IMMDeviceSteps steps(*this);
    const IExceptionLocation here = IExceptionLocation::in("immcdda", "IMMAudioCD::goToCursor()");
    requireDisc(here);
    if (!table)
        IException::assertState("fAudioCDData->toc", here);
    if (!cursor.isValid())
        IException::assertState("fAudioCDData->cursor.isValid()", here);
    // Not endScan(), whose seek to the scanned position would be undone at once by the seek to the
    // entry.
    forgetScan();
    const bool wasPlaying = mode() == playing;
    if (wasPlaying)
        stop();
    seekToEntry();
    tell(trackStartedId, trackTime());
    if (wasPlaying)
        playEntry(IMMTime());
    return true;
}

IMMAudioCD& IMMAudioCD::moveOneTrack(Boolean forward, unsigned long count)
{
    const IMMDeviceSteps steps(*this);
    const IExceptionLocation here =
        IExceptionLocation::in("immcdda", "IMMAudioCD::moveOneTrack(IBase::Boolean,unsigned long)");
    requireDisc(here);
    if (!table)
        IException::assertState("fAudioCDData->toc", here);
    // With 4 entries, 2 steps forward from position 3 lead over 4 to 1. A count of 0 goes back to
    // the start of the current entry.
    for (; count > 0; --count)
        moveCursor(forward);
    goToCursor();
    return *this;
}

// The program is a circle.
void IMMAudioCD::moveCursor(bool forward)
{
    if (forward)
        cursor.next();
    else
        cursor.previous();
    // next() and previous() wrap by themselves, so what follows is for a cursor that was invalid
    // before: it starts at the first entry, or at the last when going backward. In an empty
    // program it stays invalid, which goToCursor() refuses.
    if (cursor.isValid())
        return;
    cursor = IMMAudioCDContents::Cursor(*table);
    if (!forward)
        cursor.setToLast();
}

// ---- Playing

IMMAudioCD& IMMAudioCD::play(const IMMTime& from, const IMMTime& to, Boolean resume, CallType call)
{
    const IMMDeviceSteps steps(*this);
    requireDisc(IExceptionLocation::in(
        "immcdda",
        "IMMAudioCD::play(const IMMTime&,const IMMTime&,IBase::Boolean,IMMDevice::CallType)"));
    // Brings the device to the scanned position first, so that playing can start from there.
    endScan();
    const bool hasTimes = from.isValid() || to.isValid();
    if (!hasTimes && table && table->numberOfEntries() == 0) // the user wants none of its tracks
        return *this;
    if (call == wait)
        startPositionTimer();
    // Going on after a pause keeps leadsOn from the play that was paused, so a stretch with its
    // own times doesn't run on into the program.
    if (!resume || mode() != paused)
        leadsOn = !hasTimes;
    if (hasTimes || !cursor.isValid())
        IMMPlayableDevice::play(from, to, resume, call);
    else
        inFormat(IMMTime::mediaTimeFormat, [&] { playProgram(call); });
    if (call == wait && mode() == paused)
        stopPositionTimer();
    else if (!lastError())
        startPositionTimer();
    return *this;
}

// Each entry is played for itself.
void IMMAudioCD::playEntry(const IMMTime& from)
{
    inFormat(IMMTime::mediaTimeFormat,
             [&] { play(from, table->endOfTrack(cursor), true, notify); });
    // A play() with times turns leadsOn off, as for a stretch the user chose. Here the times are
    // those of an entry, and the program has to go on after it.
    leadsOn = true;
}

void IMMAudioCD::playProgram(CallType call)
{
    // Expects the media time format, in which the position can be compared with the table's times.
    // A position on either border of the track still counts as inside. From before the track the
    // program starts over at its first entry, from behind it at its last.
    IMMTime start(position());
    const bool isBefore = start < table->startOfTrack(cursor);
    if (isBefore || start > table->endOfTrack(cursor)) {
        if (isBefore)
            cursor.setToFirst();
        else
            cursor.setToLast();
        start = table->startOfTrack(cursor);
    }
    // It is notify whatever call says, since the notification at the end of the entry is what
    // leads to the next one.
    IMMPlayableDevice::play(start, table->endOfTrack(cursor), call != noWait, notify);
}

IMMAudioCD& IMMAudioCD::stop(CallType call)
{
    const IMMDeviceSteps steps(*this);
    requireDisc(IExceptionLocation::in("immcdda", "IMMAudioCD::stop(IMMDevice::CallType)"));
    endScan();
    stopPositionTimer();
    IMMPlayableDevice::stop(call);
    return *this;
}

IMMAudioCD& IMMAudioCD::pause(CallType call)
{
    const IMMDeviceSteps steps(*this);
    requireDisc(IExceptionLocation::in("immcdda", "IMMAudioCD::pause(IMMDevice::CallType)"));
    IMMPlayableDevice::pause(call);
    // For a call with notify, handleCommandNotify() stops the timer when the command has ended.
    if (!lastError() && call == wait && mode() == paused)
        stopPositionTimer();
    return *this;
}

IMMAudioCD& IMMAudioCD::resume(Boolean evenIfPaused, CallType call)
{
    const IMMDeviceSteps steps(*this);
    if (evenIfPaused || mode() != paused)
        IMMPlayableDevice::resume(call != noWait, wait);
    if (mode() == playing)
        startPositionTimer();
    return *this;
}

void IMMAudioCD::handleCommandNotify(IMMNotifyEvent& event)
{
    const IMMDeviceSteps steps(*this);
    const bool isSuccess = event.notificationType() == IMMNotifyEvent::successful;
    switch (event.command()) {
    case IMMNotifyEvent::open:
        isTablePending = true;
        return readPendingTable();
    case IMMNotifyEvent::play:
        // The notification of a play that goToCursor() has stopped can arrive when the next one is
        // already running; acting on it would skip an entry.
        if (isOpen() && mode() == playing) // something else, meanwhile
            return;
        stopPositionTimer();
        if (isSuccess && leadsOn)
            playNextEntry();
        return;
    case IMMNotifyEvent::stop:
    case IMMNotifyEvent::pause:
        if (isSuccess)
            stopPositionTimer();
        return;
    case IMMNotifyEvent::resume:
        if (isSuccess && isOpen() && mode() == playing)
            startPositionTimer();
        return;
    default:
        return;
    }
}

// After the last entry the device stays at its start, unless the program repeats.
void IMMAudioCD::playNextEntry()
{
    if (!isOpen() || !table || !cursor.isValid() || !isMediaPresent())
        return;
    // Without repeat the cursor stays at the last entry, for example at position 5 of 5; with it
    // moveCursor() goes round to 1.
    const bool goesOn = repeats || cursor.position() != table->numberOfEntries();
    if (goesOn)
        moveCursor(true);
    seekToEntry();
    // Read before playing starts, as the position moves on afterwards. Observers are told only
    // after the play command has gone out.
    const IMMTrackMinSecFrameTime start = trackTime();
    if (goesOn)
        playEntry(table->startOfTrack(cursor));
    tell(trackStartedId, start);
}

// ---- Scanning

IMMAudioCD& IMMAudioCD::startScanning(Scan direction)
{
    const IMMDeviceSteps steps(*this);
    requireDisc(direction == Scan::forward
                    ? IExceptionLocation::in("immcdda", "IMMAudioCD::startScanningForward()")
                    : IExceptionLocation::in("immcdda", "IMMAudioCD::startScanningBackward()"));
    endScan();
    if (!table || !cursor.isValid())
        return *this;
    if (mode() != stopped)
        stop();
    scanPosition.emplace(trackTime());
    scan = direction;
    static constexpr unsigned long interval = 100;
    scanTimer.start(
        IReference<ITimerFn>(new IMMTimerFn<IMMAudioCD>(*this, &IMMAudioCD::scanTimerTick)),
        interval);
    return *this;
}

// The device stays where it is.
void IMMAudioCD::forgetScan()
{
    scan = Scan::none;
    if (scanTimer.isStarted())
        scanTimer.stop();
}

void IMMAudioCD::endScan()
{
    if (scan == Scan::none)
        return;
    // The timer is stopped before the seek, so that no tick moves the position any more.
    // scanPosition itself is left alone by forgetScan(), and the seek needs it.
    forgetScan();
    inFormat(IMMTime::trackMinSecFrameFormat, [this] { seek(*scanPosition); });
}

void IMMAudioCD::scanTimerTick()
{
    if (scan == Scan::none || !isOpen())
        return;
    const IMMDeviceSteps steps(*this);
    static constexpr unsigned long second = 3000;
    const bool forward = scan == Scan::forward;
    if (forward)
        *scanPosition += IMMTime(second);
    else
        *scanPosition -= IMMTime(second);
    // When the step leaves a time that isn't valid, the scan goes on in the neighbouring entry: at
    // its start when going forward, at its end when going backward.
    if (!scanPosition->isValid()) {
        moveCursor(forward);
        const IMMMinSecFrameTime offset =
            forward ? IMMTime(0) : table->endOfTrack(cursor) - table->startOfTrack(cursor);
        // The track takes the lowest byte, followed by minutes, seconds and frames. The offset has
        // its minutes lowest, so it moves up by one byte: going backward into track 2, which lasts
        // 3 minutes 5 seconds, 0x000503 becomes 0x050300 and with the track 0x050302.
        scanPosition.emplace(*table, table->track(cursor) | offset.commandValue() << 8);
        tell(trackStartedId, *scanPosition);
    }
    tell(positionTimerId, *scanPosition);
}

// ---- The position

IMMAudioCD& IMMAudioCD::startPositionTimer()
{
    // Set even if the timer already runs, since takeNewDisc() goes by it.
    wantsPositions = true;
    if (!positionTimer.isStarted())
        positionTimer.start(IReference<ITimerFn>(
            new IMMTimerFn<IMMAudioCD>(*this, &IMMAudioCD::positionTimerTick)));
    return *this;
}
IMMAudioCD& IMMAudioCD::suspendPositionTimer()
{
    if (positionTimer.isStarted())
        positionTimer.stop();
    return *this;
}
IMMAudioCD& IMMAudioCD::stopPositionTimer()
{
    wantsPositions = false;
    return suspendPositionTimer();
}
void IMMAudioCD::positionTimerTick()
{
    const IMMDeviceSteps steps(*this);
    // trackTime() needs the table, which clearTableOfContents() takes away; a tick without one is
    // passed over.
    if (table && isOpen())
        tell(positionTimerId, trackTime());
}
