/*
 * Carries out the requests made to a film device and draws its pictures. Each request passes
 * through perform, which hands it on to performOwn by way of the base class and then brings the
 * still picture up to date. Playing and recording happen in playOn and recordOn, on the thread of
 * a run, which move the run's position towards goal. Recorded sound gathers in taken, from which
 * recorded and takeRecorded make films. A second screen can show test pictures on a run of its
 * own.
 */
#include "platform/media/devices/digitalvideo.h"
#include "platform/media/film/avifile.h"
#include "platform/media/film/convertedfilm.h"
#include "platform/media/film/hostfilm.h"
#include "platform/media/film/testpictures.h"
#include "platform/media/sound/mediaclock.h"
#include <utility>

uint32_t DigitalVideo::perform(MediaRequest& request)
{
    static constexpr uint16_t showing[] = {MEDIA_PLAY, MEDIA_RESUME, MEDIA_SEEK,
                                           MEDIA_STEP, MEDIA_LOAD,   MEDIA_REFRESH};
    if (std::ranges::count(showing, request.command))
        screen.mayReturn();
    const uint32_t error = Editor::perform(request);
    // A seek, a step or an edit may have moved the position, so the still is looked at after every
    // request, even one that failed.
    showPlace();
    return error;
}

void DigitalVideo::finish()
{
    screen.clearUncovered();
    monitorScreen.clearUncovered();
}

// For good.
void DigitalVideo::stop()
{
    Editor::stop();
    monitor.reset();
    screen.useWindow(0);
    monitorScreen.useWindow(0);
}

// What is not playing shows the picture where it stands.
void DigitalVideo::showPlace()
{
    // While a run goes on the still counts as none: SIZE_MAX differs from any position in a film,
    // so the first look after the run draws again, even at the place where the last still was.
    if (run)
        shown = SIZE_MAX;
    else if (position != shown && content.size() > 0 && screen.isOpen())
        showStill();
}

uint32_t DigitalVideo::performOwn(MediaRequest& request)
{
    switch (request.command) {
    case MEDIA_PLAY:
        return playAtSpeed(request);
    case MEDIA_INFORMATION:
        return answerText(request, request.has(INFORM_FILE | INFORM_VIDEO_FILE)
                                       ? fileName
                                       : "Orvik digital video");
    case MEDIA_CAPABILITY:
        return answerCapability(request);
    case MEDIA_STATUS:
        return answerStatus(request);
    case MEDIA_SET:
        return set(request);
    case MEDIA_WINDOW:
        return chooseWindow(request);
    case MEDIA_PUT:
        return putPicture(request);
    case MEDIA_WHERE:
        return tellPlace(request);
    case MEDIA_REFRESH:
        screen.refresh();
        return MEDIA_OK;
    }
    // MEDIA_LOAD, MEDIA_RECORD and the editing commands are handled there.
    return Editor::performOwn(request);
}

// ---- Playing

uint32_t DigitalVideo::playAtSpeed(MediaRequest& request)
{
    // The first flag that is set wins, and an exact speed comes before the named ones. Without a
    // flag the speed goes back to normal, whatever the last playing used.
    uint32_t wanted = Speed::normal;
    if (request.has(PLAY_AT_SPEED))
        wanted = request.as<MediaPlay>().speed;
    else if (request.has(PLAY_FAST))
        wanted = Speed::fast;
    else if (request.has(PLAY_SCAN))
        wanted = Speed::highest;
    else if (request.has(PLAY_SLOW))
        wanted = Speed::slow;
    if (wanted < Speed::lowest || wanted > Speed::highest)
        return MEDIA_BAD_PARAMETER;
    // The speed has to be set before play, because the run reads it when it starts. If play
    // refuses, the former one is put back.
    const uint32_t before = speed.exchange(wanted);
    const uint32_t error = play(request);
    if (error)
        speed = before;
    return error;
}

// By pictures.
uint32_t DigitalVideo::step(const MediaRequest& request)
{
    halt(END_ABORTED);
    // The position is turned into the number of a picture, moved by whole pictures and turned back
    // into a time. Going back stops at the first: from picture 3, 5 back is 3 - min(3, 5) = 0,
    // where a plain subtraction would wrap round.
    const size_t count = request.as<MediaCount>().count, now = content.format.pictureAt(position);
    const size_t next = request.has(STEP_BACKWARDS) ? now - std::min(now, count) : now + count;
    position = std::min(content.format.timeOf(next), length());
    return MEDIA_OK;
}

void DigitalVideo::showStill()
{
    shown = position;
    FilmStream stream(content);
    // The position may be the very end, where there is no picture any more, so the last one is
    // shown. The size must not be 0 here, which showPlace sees to.
    if (const Picture* const picture = stream.pictureAt(std::min(position, content.size() - 1)))
        screen.show(content.format, *picture);
}

// At another speed the samples come faster or slower.
void DigitalVideo::playOn(SoundRun& run, const Film& what) const
{
    // A goal that lies before the position means playing backwards.
    if (goal < run.position())
        return playBackOn(run, what);
    const SoundFormat& sound = what.format.sound;
    SoundFormat paced = sound;
    // Only the output is told of the other rate; the samples stay as they are. At 200 percent,
    // sound of 44100 samples a second is put out at 88200, and so lasts half as long.
    paced.samplesPerSecond = sound.samplesPerSecond * speed / Speed::normal;
    SoundOutput output(paced);
    FilmStream stream(what);
    std::vector<int16_t> samples;
    size_t written = run.position();
    // The picture is chosen by where the run is, the sound by the frames that are asked for, so
    // the two need not be of the same moment.
    playTimes(run, output, sound, written, goal, [&](size_t first, size_t frames) {
        if (const Picture* const picture = stream.pictureAt(run.position()))
            screen.show(what.format, *picture);
        samples.resize(frames * sound.channels);
        stream.readSound(first, samples.data(), frames);
        return samples.data();
    });
    passEnd(run, output);
}

// Without sound. What comes too late is passed over.
void DigitalVideo::playBackOn(SoundRun& run, const Film& what) const
{
    constexpr double step = 0.01;
    FilmStream stream(what);
    const size_t from = run.position();
    // How much of the film goes by in a second of the clock: at 50 percent, half of MEDIA_SECOND.
    const double start = mediaSeconds(), pace = double(MEDIA_SECOND * speed) / +Speed::normal;
    while (run.position() > goal && !run.isCancelled()) {
        const auto gone = static_cast<size_t>((mediaSeconds() - start) * pace);
        // The place is worked out anew from the time since the start, so sleeps that last too long
        // don't add up. The limit keeps it from passing the goal: from 5000 to 2000, no more than
        // 3000 is taken off.
        passBack(run, from - std::min(gone, from - goal));
        // Playing back may start at the very end, which has no picture of its own.
        if (const Picture* const picture =
                stream.pictureAt(std::min(run.position(), what.size() - 1)))
            screen.show(what.format, *picture);
        mediaSleep(step);
    }
}

// ---- Recording

void DigitalVideo::recordOn(SoundRun& run)
{
    const SoundFormat& format = content.format.sound;
    constexpr size_t chunk = MEDIA_SECOND / 100;
    std::vector<int16_t> samples;
    const auto source = takeMicrophone();
    const size_t start = run.position();
    size_t heard = 0;
    while (run.position() < goal && !run.isCancelled()) {
        // The frames are counted from the start of the recording, less those already heard, so
        // that fractions aren't lost. At 11025 samples a second a hundredth is 110.25 frames, and
        // a fixed 110 would slowly fall behind the time.
        const size_t next = std::min(run.position() + chunk, goal),
                     frames = format.frameAt(next - start) - heard;
        samples.resize(frames * format.channels);
        if (!source || !source->read(samples.data(), frames))
            return fail(MEDIA_NO_MICROPHONE);
        heard += frames;
        // The bytes are added before the position moves on, because copy asks for a recording as
        // long as the position says while this thread is still at work.
        taken->add(
            {reinterpret_cast<const char*>(samples.data()), samples.size() * sizeof(int16_t)});
        pass(run, next);
    }
}

Film DigitalVideo::recorded(size_t size) const
{
    return {content.format, {testFilm(content.format, taken), 0, size}};
}
Film DigitalVideo::takeRecorded(size_t size)
{
    const Film all = recorded(size);
    // A new buffer rather than an emptied one, since the film just made was given the old one to
    // share.
    taken = std::make_shared<GrowingBytes>();
    return all;
}

void DigitalVideo::enableMonitoring(bool enable)
{
    if (!enable)
        return monitor.reset();
    monitorScreen.mayReturn();
    // A monitor that is already running stays as it is. The work has its own copy of the format,
    // so its thread doesn't read content, which a load may replace.
    if (!monitor)
        monitor = std::make_unique<SoundRun>(
            0,
            [this, format = content.format](SoundRun& run) {
                Picture picture;
                for (size_t i = 0; !run.isCancelled(); ++i) {
                    drawTestPicture(format, i, picture);
                    monitorScreen.show(format, picture);
                    // The length of one picture: with 25 pictures in 1 second, 0.04 s.
                    mediaSleep(double(format.seconds) / format.pictures);
                }
            },
            [] {});
}

// ---- Files

// What the service can't read itself, the host may.
uint32_t DigitalVideo::readFile(const char* path, bool, Film& result) const
{
    const uint32_t error = readAviFile(path, result);
    // A missing file is reported as such without asking the host, because loading takes that error
    // to mean a new film.
    return error && error != MEDIA_FILE_NOT_FOUND ? openHostFilm(path, result) : error;
}
uint32_t DigitalVideo::writeFile(const char* path, const Film& what) const
{
    return writeAviFile(path, what);
}
Film DigitalVideo::inOwnFormat(const Film& given) const
{
    return convertedFilm(given, content.format);
}
