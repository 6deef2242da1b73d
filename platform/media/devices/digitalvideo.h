// Plays, records and edits films.
#pragma once
#include "platform/media/devices/editor.h"
#include "platform/media/film/film.h"
#include "platform/media/film/videoscreen.h"

class DigitalVideo : public Editor<Film>
{
public:
    using Editor::Editor;
    // The run has to end here, while the overrides and members of this class still exist: its
    // thread calls playOn or recordOn and uses screen, speed and taken.
    ~DigitalVideo() override { halt(END_ABORTED); }

private:
    // In percent.
    enum Speed : uint32_t { lowest = 25, slow = 50, normal = 100, fast = 200, highest = 400 };

    // Places are times.
    uint32_t timeAt(size_t place) const override { return static_cast<uint32_t>(place); }
    size_t placeAt(uint32_t time) const override { return time; }

    uint32_t perform(MediaRequest& request) override;
    uint32_t performOwn(MediaRequest& request) override;
    void finish() override;
    void stop() override;
    uint32_t playAtSpeed(MediaRequest& request);
    uint32_t step(const MediaRequest& request) override;
    // playOn goes over to playBackOn when the goal lies before the position.
    bool playsBackwards() const override { return true; }
    void playOn(SoundRun& run, const Film& what) const override;
    void playBackOn(SoundRun& run, const Film& what) const;
    void recordOn(SoundRun& run) override;
    const SoundFormat& soundFormat() const override { return content.format.sound; }
    Film recorded(size_t size) const override;
    Film takeRecorded(size_t size) override;
    // A load does its reading in request.rest and not within performOwn, so the picture is brought
    // up to date from here as well.
    void noteNewContent() override { showPlace(); }
    void showPlace();
    void showStill();

    uint32_t readFile(const char* path, bool readOnly, Film& result) const override;
    uint32_t writeFile(const char* path, const Film& what) const override;
    Film inOwnFormat(const Film& given) const override;

    // Windows.
    uint32_t chooseWindow(const MediaRequest& request);
    uint32_t putPicture(const MediaRequest& request);
    uint32_t tellPlace(const MediaRequest& request) const;

    // Questions and settings.
    uint32_t answerCapability(const MediaRequest& request) const;
    uint32_t answerStatus(const MediaRequest& request) const;
    uint32_t set(const MediaRequest& request);
    uint32_t setSoundFormat(uint32_t item, uint32_t value);
    void enableMonitoring(bool enable);

    // Mutable because playOn is const and yet draws.
    mutable VideoScreen screen{"Video"}, monitorScreen{"Recording"};
    // Null while monitoring is off.
    std::unique_ptr<SoundRun> monitor;
    // SIZE_MAX when there is none, so that the next look draws one.
    size_t shown = SIZE_MAX; // the time of the still picture
    // In percent. Atomic because the thread of a run reads it while a request may set it.
    std::atomic<uint32_t> speed = normal;
    // Shared with the films made from it, which keep their bytes when takeRecorded puts a new
    // buffer here.
    std::shared_ptr<GrowingBytes> taken = std::make_shared<GrowingBytes>(); // by what goes on
};
