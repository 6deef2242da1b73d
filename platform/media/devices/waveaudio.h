// Plays, records and edits a sound.
#pragma once
#include "platform/media/devices/editor.h"
#include "platform/media/sound/sound.h"

// Gives the shared editor what is special to wave audio: how a place in bytes and a time turn into
// each other, how sound is read, written, converted, played and recorded, and how questions and
// settings are answered. What is recorded gathers in taken until takeRecorded hands it out and
// starts a new store.
class WaveAudio : public Editor<Recording>
{
public:
    using Editor::Editor;
    // Halts here and not in a base class: once this destructor is done, taken is gone and virtual
    // calls no longer reach playOn and recordOn of this class.
    ~WaveAudio() override { halt(END_ABORTED); }

private:
    // Places are offsets in bytes, always between two frames.
    uint32_t timeAt(size_t place) const override;
    size_t placeAt(uint32_t time) const override;

    uint32_t performOwn(MediaRequest& request) override;
    void playOn(SoundRun& run, const Recording& what) const override;
    void recordOn(SoundRun& run) override;
    const SoundFormat& soundFormat() const override { return content.format; }
    Recording recorded(size_t size) const override { return {content.format, {taken, 0, size}}; }
    Recording takeRecorded(size_t size) override
    {
        // Made before taken is replaced, so the result refers to the old bytes and the next
        // recording grows in a store of its own.
        const Recording all = recorded(size);
        taken = std::make_shared<GrowingBytes>();
        return all;
    }

    // The sound.
    uint32_t readFile(const char* path, bool readOnly, Recording& result) const override;
    uint32_t writeFile(const char* path, const Recording& what) const override;
    Recording inOwnFormat(const Recording& given) const override;
    uint32_t copy(const MediaRequest& request) override;
    uint32_t paste(const MediaRequest& request) override;
    uint32_t handOut(const MediaRequest& request, const Recording& part) const override;

    // Questions and settings.
    uint32_t inform(const MediaRequest& request) const;
    uint32_t answerCapability(const MediaRequest& request) const;
    uint32_t answerStatus(const MediaRequest& request) const;
    uint32_t answerConnector(const MediaRequest& request);
    uint32_t set(const MediaRequest& request);
    uint32_t setFormat(const MediaRequest& request);

    std::shared_ptr<GrowingBytes> taken = std::make_shared<GrowingBytes>(); // by what goes on
    std::atomic<bool> isConnected = true;
};
