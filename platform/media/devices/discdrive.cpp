/*
 * Plays a disc, answers questions about it and works its door. Each request first looks whether
 * the disc is still the same: if not, the run is halted, the new disc taken and the position set
 * to 0, so the rest of the code can rely on disc and position belonging together. Playing goes
 * track by track in pieces of some seconds, read as they are needed. The state of the door lies
 * outside the object, so another user of the drive can change it between two requests.
 */
#include "platform/media/devices/discdrive.h"
#include "platform/media/disctable.h"
#include <algorithm>
#include <stdlib.h>
#include <string.h>

// secure_getenv gives null as well when the program runs with raised rights, and then there is no
// drive.
static const char* discPlace() { return secure_getenv("ORVIK_DISC"); }

bool DiscDrive::isThere() { return discPlace() != nullptr; }
std::string DiscDrive::place() { return isThere() ? discPlace() : ""; }

// The door is the same for all who use the drive.
enum : uint32_t { DOOR_OPEN = 1, DOOR_LOCKED = 2 };

void DiscDrive::lookForDisc()
{
    const bool isOpen = deviceLineState(line) & DOOR_OPEN;
    const auto found = discIn(isOpen ? "" : place().c_str(), disc);
    // discIn returns the object it was given when nothing has changed, so comparing pointers is
    // enough.
    if (found == disc)
        return;
    // Halted while disc is still the old one, since the run's places are places on that disc.
    halt(END_ABORTED);
    disc = found;
    // Goes up with each change, the removal of a disc included, so that two discs in a row never
    // have the same number.
    ++discNumber;
    position = 0;
}

uint32_t DiscDrive::perform(MediaRequest& request)
{
    static constexpr uint16_t needDisc[] = {MEDIA_PLAY, MEDIA_SEEK, MEDIA_STEP, MEDIA_DISC_TABLE};
    // Has to come first: the test below and all that follows work with the disc found here.
    lookForDisc();
    if (!hasDisc() && std::ranges::count(needDisc, request.command))
        return MEDIA_NO_MEDIUM;
    return Player::perform(request);
}

uint32_t DiscDrive::performOwn(MediaRequest& request)
{
    switch (request.command) {
    case MEDIA_PLAY:
        return play(request);
    case MEDIA_INFORMATION:
        return inform(request);
    case MEDIA_CAPABILITY:
        return answerCapability(request);
    case MEDIA_STATUS:
        return answerDiscStatus(request);
    case MEDIA_SET:
        return setDrive(request);
    case MEDIA_DISC_TABLE:
        return answerTable(request);
    }
    return refuse(request);
}

// ---- Times within tracks

uint32_t DiscDrive::encode(uint32_t time) const
{
    // Without a disc there is no track to measure from, so the plain form is used.
    if (timeFormat != TIME_TRACK_MIN_SEC_FRAME || !hasDisc())
        return Player::encode(time);
    const size_t track = disc->trackAt(time);
    // The number of the track, from 1, is in the lowest byte and the time within it above. If the
    // second track starts at 30000, the time 33000 becomes 2 with one packed second above it.
    return static_cast<uint32_t>(track + 1) | packDiscTime(time - disc->tracks[track].start) << 8;
}

uint32_t DiscDrive::decode(uint32_t word) const
{
    if (timeFormat != TIME_TRACK_MIN_SEC_FRAME)
        return Player::decode(word);
    const uint32_t track = fieldOf(word, 0);
    // A track that doesn't exist means the end of the disc. This also covers an empty disc, where
    // every number is too high and the length is 0.
    if (track == 0 || track > disc->tracks.size())
        return disc->length();
    return disc->tracks[track - 1].start + unpackDiscTime(word >> 8);
}

// ---- Playing

SoundRun::Work DiscDrive::preparePlaying()
{
    // The work holds the disc itself, so its tracks last as long as the run, even after another
    // disc has taken its place here.
    return [this, what = disc](SoundRun& run) { playOn(run, *what); };
}

void DiscDrive::playOn(SoundRun& run, const Disc& what) const
{
    SoundOutput output(Disc::format);
    // Carried from track to track. Tracks that end before it are skipped, so playing can begin in
    // the middle of the disc.
    size_t written = run.position();
    for (const Disc::Track& track : what.tracks)
        if (written < std::min<size_t>(track.end, goal) && !run.isCancelled())
            playTrack(run, output, track, written);
    passEnd(run, output);
}

void DiscDrive::playTrack(SoundRun& run, SoundOutput& output, const Disc::Track& track,
                          size_t& written) const
{
    constexpr size_t seconds = 10, piece = seconds * MEDIA_SECOND; // that are read at once
    const size_t end = std::min<size_t>(track.end, goal);
    while (written < end && !run.isCancelled()) {
        // Pieces are counted from the start of the track and not from where playing begins. 12 s
        // into a track the piece is number 1, from 10 to 20 s, read as 750 sectors from sector
        // 750; its first 2 s are passed over.
        const size_t number = (written - track.start) / piece, start = track.start + number * piece,
                     next = std::min(start + piece, end), first = Disc::format.frameAt(start);
        std::vector<int16_t> sound =
            track.read(number * seconds * DISC_FRAMES, seconds * DISC_FRAMES);
        // What was read may be short, or empty for a data track. Resizing fills it up with
        // silence, and cuts it where the track or the goal ends sooner.
        sound.resize((Disc::format.frameAt(next) - first) * Disc::format.channels);
        playTimes(run, output, Disc::format, written, next, [&](size_t frame, size_t) {
            // Frames are counted from the start of the disc, but the samples from the start of the
            // piece.
            return sound.data() + (frame - first) * Disc::format.channels;
        });
    }
}

// ---- Questions and settings

// As much of a text as there is room for.
uint32_t DiscDrive::inform(const MediaRequest& request) const
{
    if (request.has(INFORM_PRODUCT))
        return answerText(request, "Orvik disc drive");
    if (!request.has(INFORM_DISC_ID | INFORM_PRODUCT_CODE))
        return MEDIA_BAD_PARAMETER;
    if (!hasDisc())
        return MEDIA_NO_MEDIUM;
    const std::string text = request.has(INFORM_DISC_ID) ? disc->id() : disc->productCode;
    auto& answer = request.as<MediaText>();
    const size_t room = answer.buffer ? answer.size : 0;
    // The closing zero goes along only if it fits. An id of 8 characters needs a size of 9 for
    // that; with 8 it is still a success without the zero, and with 7 the text is cut and the size
    // set to 8. Without a buffer nothing is copied.
    std::copy_n(text.c_str(), std::min(room, text.size() + 1), answer.buffer);
    if (text.size() <= room) // even without an end
        return MEDIA_OK;
    answer.size = static_cast<uint32_t>(text.size());
    return MEDIA_BUFFER_TOO_SMALL;
}

uint32_t DiscDrive::answerCapability(const MediaRequest& request) const
{
    static constexpr uint32_t commands[] = {
        MEDIA_OPEN,    MEDIA_CLOSE,   MEDIA_PLAY,        MEDIA_SEEK,      MEDIA_STOP,
        MEDIA_PAUSE,   MEDIA_RESUME,  MEDIA_INFORMATION, MEDIA_STATUS,    MEDIA_CAPABILITY,
        MEDIA_SET,     MEDIA_STEP,    MEDIA_CUE,         MEDIA_CUE_POINT, MEDIA_POSITION_MESSAGES,
        MEDIA_ACQUIRE, MEDIA_RELEASE, MEDIA_DISC_TABLE};
    static constexpr uint32_t abilities[] = {CAN_EJECT, CAN_LOCK, CAN_PLAY, CAN_SET_VOLUME,
                                             HAS_AUDIO};
    return answerAbility(request, type, commands, abilities);
}

uint32_t DiscDrive::answerDiscStatus(const MediaRequest& request) const
{
    auto& question = request.as<MediaQuestion>();
    // An empty disc has 0 tracks, so this needs no disc.
    if (question.item == STATUS_TRACKS)
        question.answer = static_cast<uint32_t>(disc->tracks.size());
    else if (question.item == STATUS_MEDIUM)
        question.answer = hasDisc();
    else if (question.item == STATUS_MEDIUM_NUMBER)
        question.answer = hasDisc() ? discNumber : 0;
    else if (question.item == STATUS_MODE && !hasDisc())
        question.answer = MODE_NOT_READY;
    else
        return answerStatus(request);
    return MEDIA_OK;
}

uint32_t DiscDrive::answerTable(const MediaRequest& request) const
{
    auto& table = request.as<MediaText>();
    const size_t needed = disc->tracks.size() * sizeof(DiscTrack), room = table.size;
    // Set even when the call fails, so that a caller can ask without a buffer how much room the
    // table needs.
    table.size = static_cast<uint32_t>(needed);
    if (!table.buffer || room < needed)
        return MEDIA_BUFFER_TOO_SMALL;
    char* target = table.buffer;
    for (const Disc::Track& track : disc->tracks) {
        const DiscTrack record{0, track.start, track.end, 0, 0, 0, 0};
        // Copied as bytes, because the caller's buffer need not be aligned for a DiscTrack.
        memcpy(target, &record, sizeof record);
        target += sizeof record;
    }
    return MEDIA_OK;
}

uint32_t DiscDrive::setDrive(const MediaRequest& request)
{
    const uint32_t door = deviceLineState(line);
    // Tested before anything changes, so a refused request leaves the door as it was.
    if (request.has(SET_DOOR_OPEN) && door & DOOR_LOCKED)
        return MEDIA_DOOR_LOCKED;
    // One request changes one thing: the first of these flags that is set counts, the others are
    // passed over.
    if (request.has(SET_DOOR_LOCKED))
        setDeviceLineState(line, door | DOOR_LOCKED);
    else if (request.has(SET_DOOR_UNLOCKED))
        setDeviceLineState(line, door & ~DOOR_LOCKED);
    else if (request.has(SET_DOOR_OPEN))
        setDeviceLineState(line, door | DOOR_OPEN);
    else if (request.has(SET_DOOR_CLOSED))
        setDeviceLineState(line, door & ~DOOR_OPEN);
    else
        return set(request);
    // Looks at once, so that opening the door ends the playing now and not at the next request.
    lookForDisc();
    return MEDIA_OK;
}
