/*
 * Carries out the commands that every player shares and hands the rest to performOwn(). While
 * something goes on there is a run, and its position counts; without one, the member position
 * does. begin() stores place, goal, work and the command's pending end, and go() makes a run of
 * them. settle() takes the run down again and brings its place back into position, and pause() and
 * halt() both build on it. The functions near the end are called on the run's own thread and
 * report progress to the run and to the watch.
 */
#include "platform/media/devices/player.h"
#include <algorithm>
#include <utility>

uint32_t Player::perform(MediaRequest& request)
{
    // A run may have come to its end since the last command. It is settled first, so that the
    // command finds the final position and mode() no longer speaks of a run.
    if (run && run->hasEnded())
        settle();
    switch (request.command) {
    case MEDIA_SEEK:
    case MEDIA_STEP: {
        const uint32_t error = request.command == MEDIA_SEEK ? seek(request) : step(request);
        // Both commands have halted the run by now, so position is the place to tell.
        watch.jumpTo(timeAt(position));
        return error;
    }
    case MEDIA_STOP:
        halt(END_ABORTED);
        return MEDIA_OK;
    case MEDIA_PAUSE:
        pause();
        return MEDIA_OK;
    case MEDIA_RESUME:
        // go() takes up position, goal, work and pending as pause() left them, so the command that
        // was paused is still the one whose end is told.
        if (isPaused)
            go();
        return MEDIA_OK;
    case MEDIA_CUE_POINT:
        return setCuePoint(request);
    case MEDIA_POSITION_MESSAGES:
        return setPositionMessages(request);
    case MEDIA_CUE:
        return MEDIA_OK; // nothing has to be made ready
    }
    return performOwn(request);
}

// Fills the stretch even when it answers false, because play() still uses a reversed one for
// devices that play backwards. Only the start is limited to the length here; play() limits the end
// itself.
bool Player::findStretch(const MediaRequest& request, size_t endIfNone, Stretch& stretch) const
{
    const auto& range = request.as<MediaRange>();
    stretch.from = request.has(FROM_GIVEN) ? placeAt(decode(range.from)) : currentPlace();
    stretch.from = std::min(stretch.from, length());
    stretch.to = request.has(TO_GIVEN) ? placeAt(decode(range.to)) : endIfNone;
    return stretch.from <= stretch.to;
}

// ---- Moving

uint32_t Player::play(MediaRequest& request)
{
    Stretch stretch;
    if (!findStretch(request, length(), stretch) && !playsBackwards())
        return MEDIA_BAD_TIME;
    // Comes after the check, so that a refused request leaves what is playing alone, and before
    // begin(), which overwrites the pending end that halt() has to tell.
    halt(END_SUPERSEDED);
    stretch.to = std::min(stretch.to, length());
    begin(stretch, preparePlaying(), request);
    return MEDIA_OK;
}

// Whatever went on before has to be halted already.
void Player::begin(const Stretch& stretch, SoundRun::Work newWork, MediaRequest& request)
{
    position = stretch.from;
    goal = stretch.to;
    work = std::move(newWork);
    pending = std::move(request.end);
    go();
}

// Starts from position, both for a new command and after a pause.
void Player::go()
{
    isPaused = false;
    // Has to be cleared before the run exists, since its thread may call fail() at once. The
    // function below reads it only when the end is told, and holds a share of its own in the end,
    // so settle() can drop pending.
    failure = MEDIA_OK;
    run =
        std::make_unique<SoundRun>(position, work, [this, end = pending] { end->reach(failure); });
}

// Puts an end to the run and keeps what has come of it.
void Player::settle()
{
    if (!run)
        return;
    // Cancelled before its position is read, so that the place kept is the one where it stopped.
    run->cancel();
    const size_t end = run->position();
    // A run that ended by itself tells so through the function from go(). Dropping pending keeps
    // halt() from telling it again.
    if (run->hasEnded())
        pending.reset();
    run.reset();
    // keep() gets the new end while position is still the old start, and it needs both to know the
    // stretch.
    keep(end);
    position = end;
}

void Player::halt(MediaEnd end)
{
    settle();
    isPaused = false;
    // Moving it out leaves pending empty, so an end is told once at most. After a pause pending is
    // still there, so stopping a paused device tells its end too.
    if (const auto ended = std::move(pending))
        ended->reach(end);
}

void Player::pause()
{
    if (run) {
        settle();
        isPaused = pending != nullptr; // else it has just come to its end
    }
}

void Player::interrupt()
{
    // Remembers whether the interruption was what stopped the run. A device that was already
    // paused stays so when goOn() comes.
    isInterrupted = run != nullptr;
    pause();
}

void Player::goOn()
{
    // The second condition fails if the run had just ended or if a stop or seek came in between;
    // then there is nothing to go on with.
    if (std::exchange(isInterrupted, false) && isPaused)
        go();
}

uint32_t Player::seek(const MediaRequest& request)
{
    halt(END_ABORTED);
    if (request.has(TO_GIVEN))
        position = placeAt(decode(request.as<MediaCount>().count));
    else
        position = request.has(SEEK_TO_END) ? length() : 0;
    // A time beyond the end leads to the end and is no error.
    position = std::min(position, length());
    return MEDIA_OK;
}

uint32_t Player::step(const MediaRequest& request)
{
    halt(END_ABORTED);
    // Counted in 64 bits, as count times unit can exceed 32. Going back 3000 from time 1000 takes
    // off only min(1000, 3000) and arrives at 0; going forward is cut to UINT32_MAX and then to
    // the length.
    const uint64_t distance = uint64_t{request.as<MediaCount>().count} * timeUnit(timeFormat),
                   time = timeAt(position);
    const uint64_t next =
        request.has(STEP_BACKWARDS) ? time - std::min(time, distance) : time + distance;
    position =
        std::min(placeAt(static_cast<uint32_t>(std::min<uint64_t>(next, UINT32_MAX))), length());
    return MEDIA_OK;
}

// ---- On the thread of a run

void Player::pass(SoundRun& run, size_t next) const
{
    // The estimate of what has been heard can fall behind the position already reached. Such a
    // step is ignored, so the position never goes back and no stretch is told twice.
    if (next > run.position())
        watch.pass(timeAt(run.position()), timeAt(next));
    run.moveTo(std::max(next, run.position()));
}

void Player::passBack(SoundRun& run, size_t next) const
{
    // The watch wants the earlier time first, so the two ends change places.
    watch.pass(timeAt(next), timeAt(run.position()));
    run.moveTo(next);
}

void Player::playTimes(SoundRun& run, SoundOutput& output, const SoundFormat& format,
                       size_t& written, size_t end, const MakeSamples& makeSamples) const
{
    constexpr size_t chunk = MEDIA_SECOND / 100;
    while (written < end && !run.isCancelled()) {
        // Frames are counted between the two edges and not from the chunk's length. Each chunk
        // begins at the frame where the last one ended, and rounding can't add up.
        const size_t next = std::min(written + chunk, end), first = format.frameAt(written),
                     frames = format.frameAt(next) - first;
        int16_t* const samples = makeSamples(first, frames);
        volume.apply(samples, frames, format.channels);
        output.write(samples, frames);
        written = next;
        // What is written but still waiting hasn't been heard, so the position stays behind by
        // that much: 4410 frames at 44100 a second are 300 units of 1/3000 s.
        const size_t waiting = output.waiting() * MEDIA_SECOND / format.samplesPerSecond;
        pass(run, written - std::min(written, waiting));
    }
}

void Player::passEnd(SoundRun& run, SoundOutput& output) const
{
    if (run.isCancelled())
        return;
    output.finish();
    pass(run, goal);
    // A stretch doesn't include its end, so a cue point exactly at the goal needs one more stretch
    // that begins there.
    watch.pass(timeAt(goal), timeAt(goal) + 1);
}

// ---- Questions and settings

MediaMode Player::mode() const
{
    if (run)
        return modeOfRun();
    return isPaused ? MODE_PAUSED : MODE_STOPPED;
}

uint32_t Player::answerStatus(const MediaRequest& request) const
{
    auto& question = request.as<MediaQuestion>();
    const auto answer = [&](uint32_t value) {
        question.answer = value;
        return MEDIA_OK;
    };
    switch (question.item) {
    case STATUS_LENGTH:
        return answer(encode(timeAt(length())));
    case STATUS_POSITION:
        return answer(encode(timeAt(currentPlace())));
    case STATUS_MODE:
        return answer(mode());
    case STATUS_PAUSED_MODE:
        // There is no run during a pause, so modeOfRun() tells what will go on after it; 0 means
        // not paused.
        return answer(isPaused ? modeOfRun() : 0u);
    case STATUS_VOLUME:
        return answer(volume.levels());
    case STATUS_USE:
        return answer(isInUse());
    case STATUS_TIME_FORMAT:
        return answer(timeFormat);
    case STATUS_SPEED_FORMAT:
        return answer(SPEED_PERCENT);
    case STATUS_AUDIO:
        return answer(volume.isEnabled(question.value));
    }
    return MEDIA_BAD_PARAMETER;
}

uint32_t Player::set(const MediaRequest& request)
{
    const auto& setting = request.as<MediaSetting>();
    const auto newTimeFormat = static_cast<MediaTimeFormat>(setting.timeFormat);
    // Everything is checked before anything is changed, so a refused request has no effect. A time
    // format without a unit is refused, as step() multiplies by that unit.
    if (!request.has(SET_AUDIO | SET_SPEED_FORMAT | SET_TIME_FORMAT) ||
        (request.has(SET_TIME_FORMAT) && !timeUnit(newTimeFormat)) ||
        (request.has(SET_SPEED_FORMAT) && setting.speedFormat != SPEED_PERCENT))
        return MEDIA_BAD_PARAMETER;
    if (request.has(SET_TIME_FORMAT))
        timeFormat = newTimeFormat;
    setSound(request, volume);
    return MEDIA_OK;
}

uint32_t Player::setCuePoint(const MediaRequest& request)
{
    const auto& point = request.as<MediaCuePoint>();
    // The time is also the key under which the point is found again, so turning it off takes the
    // same time.
    const uint32_t time = decode(point.time);
    if (request.has(TURN_ON))
        watch.addCuePoint(time, {point.window, point.userWord});
    else if (!watch.removeCuePoint(time))
        return MEDIA_NO_CUE_POINT;
    return MEDIA_OK;
}

uint32_t Player::setPositionMessages(const MediaRequest& request)
{
    const auto& steps = request.as<MediaCuePoint>();
    // Uses decodeTime() itself and not decode(), which a device may override. An interval of 0
    // can't be turned on because it stands for no steps.
    const uint32_t interval = decodeTime(timeFormat, steps.time);
    if (request.has(TURN_ON) && !interval)
        return MEDIA_BAD_TIME;
    watch.setInterval(request.has(TURN_ON) ? interval : 0, {steps.window, steps.userWord});
    return MEDIA_OK;
}
