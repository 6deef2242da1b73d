// Plays, records and edits something that comes from a file and goes there. The content is a value
// with size(), part(from, to) and with(from, to, other); the device's places are those in it.
#pragma once
#include "platform/kernel/files.h"
#include "platform/media/devices/player.h"
#include "platform/media/sound/mediafile.h"
#include "platform/services/filereplacement.h"
#include <algorithm>

// Holds the finished content and a history of whole contents around it. While a recording runs,
// content stays as it was before; the recorded part lies with the derived class, and keep joins
// the two when the run is over. Until then position is the place where the recording began, on
// which length, copy and keep all rely. Changes to the content halt the run first. Besides the
// functions named above, Content needs a format that can be compared and assigned.
template <class Content>
class Editor : public Player
{
protected:
    using Player::Player;

    // A missing file is MEDIA_FILE_NOT_FOUND.
    virtual uint32_t readFile(const char* path, bool readOnly, Content& result) const = 0;
    virtual uint32_t writeFile(const char* path, const Content& what) const = 0;
    virtual Content inOwnFormat(const Content& given) const = 0;
    // Called at the end of loadFrom, when content, position and fileName are already the new ones.
    virtual void noteNewContent() {} // from a file

    // On the thread of a run.
    virtual void playOn(SoundRun& run, const Content& what) const = 0;
    virtual void recordOn(SoundRun& run) = 0;
    // After a pause the recording needs another one. Null when there is none.
    std::unique_ptr<SoundSource> takeMicrophone()
    {
        // The first run of a recording gets the source that record has opened. Moving it out
        // leaves null, so a later run opens one of its own.
        return microphone ? std::move(microphone) : openSource(soundFormat());
    }
    virtual const SoundFormat& soundFormat() const = 0;
    // What the recording has made so far; with the second, when it has stopped, the next one begins
    // anew.
    virtual Content recorded(size_t size) const = 0;
    virtual Content takeRecorded(size_t size) = 0;

    uint32_t performOwn(MediaRequest& request) override;
    uint32_t record(MediaRequest& request);
    uint32_t put(const MediaRequest& request, Content given);
    virtual uint32_t copy(const MediaRequest& request);
    virtual uint32_t paste(const MediaRequest& request);
    virtual uint32_t handOut(const MediaRequest& request, const Content& part) const;
    uint32_t answerStatus(const MediaRequest& request) const;
    // What is there keeps its format.
    uint32_t changeSoundFormat(SoundFormat& own, const SoundFormat& next);
    static bool hasCommand(uint32_t command);

    size_t length() const override;
    SoundRun::Work preparePlaying() override;
    MediaMode modeOfRun() const override
    {
        // Overwriting and inserting look the same from outside.
        return kind == Kind::playing ? MODE_PLAYING : MODE_RECORDING;
    }

    // What was cut or copied last, by any device of the kind.
    struct EditBuffer
    {
        // Guards content, as devices on several threads may share the buffer.
        std::mutex lock;
        Content content;

        void set(Content newContent)
        {
            const std::lock_guard guard(lock);
            content = std::move(newContent);
        }
        Content get()
        {
            const std::lock_guard guard(lock);
            // A copy made under the lock, so the caller can work with it while another device sets
            // a new one.
            return content;
        }
    };
    static EditBuffer& editBuffer()
    {
        // One for each type of Content, made at first use and never destroyed, so devices that are
        // still there when the program ends can go on using it.
        static EditBuffer& only = *new EditBuffer;
        return only;
    }

    // Without what a running recording has added.
    Content content;
    // Empty until something is loaded or saved.
    std::string fileName;

private:
    void keep(size_t end) override;
    Content with(const Content& recorded) const;
    uint32_t load(MediaRequest& request);
    uint32_t loadFrom(const std::string& path, bool readOnly);
    uint32_t save(MediaRequest& request);
    uint32_t saveTo(const std::string& path);
    uint32_t erase(const MediaRequest& request);
    void remember();
    void replace(const Stretch& stretch, const Content& other);
    uint32_t goBack(std::vector<Content>& from, std::vector<Content>& to, MediaError ifEmpty);

    // Whole contents, the latest at the back.
    std::vector<Content> undone, done;
    enum class Kind { playing, overwriting, inserting };
    Kind kind = Kind::playing; // of what goes on or is paused
    // Forbids saving under the same name; another name is still possible.
    bool isReadOnly = false;
    bool lacksMicrophone = false;            // when it last was to record
    std::unique_ptr<SoundSource> microphone; // for the recording that begins
};

template <class Content>
uint32_t Editor<Content>::performOwn(MediaRequest& request)
{
    switch (request.command) {
    case MEDIA_PLAY:
        return play(request);
    case MEDIA_RECORD:
        return record(request);
    case MEDIA_LOAD:
        return load(request);
    case MEDIA_SAVE:
        return save(request);
    case MEDIA_DELETE:
    case MEDIA_CUT:
        return erase(request);
    case MEDIA_COPY:
        return copy(request);
    case MEDIA_PASTE:
        return paste(request);
    case MEDIA_UNDO:
        // Undoing and redoing are the same step with the two histories exchanged.
        return goBack(done, undone, MEDIA_NOTHING_TO_UNDO);
    case MEDIA_REDO:
        return goBack(undone, done, MEDIA_NOTHING_TO_REDO);
    }
    return refuse(request);
}

template <class Content>
uint32_t Editor<Content>::answerStatus(const MediaRequest& request) const
{
    auto& question = request.as<MediaQuestion>();
    switch (question.item) {
    case STATUS_TRACKS:
    case STATUS_MEDIUM:
        question.answer = 1;
        return MEDIA_OK;
    case STATUS_CAN_UNDO:
        question.answer = !done.empty();
        return MEDIA_OK;
    case STATUS_CAN_REDO:
        question.answer = !undone.empty();
        return MEDIA_OK;
    }
    return Player::answerStatus(request);
}

template <class Content>
uint32_t Editor<Content>::changeSoundFormat(SoundFormat& own, const SoundFormat& next)
{
    if (!next.isPossible())
        return MEDIA_BAD_FORMAT;
    if (next == own)
        return MEDIA_OK;
    // length() counts a running recording too, so the format is fixed as soon as the first of it
    // is there. Asking for the format already in use succeeds all the same.
    if (length() > 0)
        return MEDIA_OTHER_FORMAT;
    // A recording may have begun without having got anywhere yet, and it works with the old
    // format.
    halt(END_ABORTED);
    own = next;
    return MEDIA_OK;
}

template <class Content>
bool Editor<Content>::hasCommand(uint32_t command)
{
    static constexpr uint32_t commands[] = {MEDIA_OPEN,    MEDIA_CLOSE,
                                            MEDIA_PLAY,    MEDIA_SEEK,
                                            MEDIA_STOP,    MEDIA_PAUSE,
                                            MEDIA_RESUME,  MEDIA_STEP,
                                            MEDIA_CUE,     MEDIA_CUE_POINT,
                                            MEDIA_SET,     MEDIA_CAPABILITY,
                                            MEDIA_STATUS,  MEDIA_POSITION_MESSAGES,
                                            MEDIA_LOAD,    MEDIA_SAVE,
                                            MEDIA_RECORD,  MEDIA_INFORMATION,
                                            MEDIA_CUT,     MEDIA_COPY,
                                            MEDIA_PASTE,   MEDIA_DELETE,
                                            MEDIA_UNDO,    MEDIA_REDO,
                                            MEDIA_ACQUIRE, MEDIA_RELEASE};
    return std::ranges::count(commands, command) != 0;
}

// ---- Playing and recording

template <class Content>
size_t Editor<Content>::length() const
{
    const size_t size = content.size();
    if (!run || kind == Kind::playing)
        return size;
    // With 1000 there, a start at 400 and the run at 700, inserting makes 1000 + 700 - 400 = 1300.
    // Overwriting stays at 1000 until the run passes the old end.
    return kind == Kind::inserting ? size + run->position() - position
                                   : std::max(size, run->position());
}

template <class Content>
SoundRun::Work Editor<Content>::preparePlaying()
{
    kind = Kind::playing;
    // The run plays its own copy of the content, so its thread never reads the member that
    // requests change.
    return [this, what = content](SoundRun& run) { playOn(run, what); };
}

template <class Content>
uint32_t Editor<Content>::record(MediaRequest& request)
{
    Stretch stretch;
    // No limit at the end of the content, since a recording may go on beyond it.
    if (!findStretch(request, SIZE_MAX, stretch))
        return MEDIA_BAD_TIME;
    // Opened before anything is halted, so that without a microphone the device goes on with what
    // it was doing.
    auto found = openSource(soundFormat());
    lacksMicrophone = !found;
    if (lacksMicrophone)
        return MEDIA_NO_MICROPHONE;
    halt(END_SUPERSEDED);
    microphone = std::move(found);
    // Has to follow halt, so that the remembered content includes what an earlier recording
    // brought. The new kind is set later still, as the earlier run has to be kept by its own.
    remember();
    kind = request.has(RECORD_INSERT) ? Kind::inserting : Kind::overwriting;
    begin(
        stretch, [this](SoundRun& run) { recordOn(run); }, request);
    return MEDIA_OK;
}

template <class Content>
void Editor<Content>::keep(size_t end)
{
    // Playing leaves nothing to keep. After a recording, end less position is how much of it
    // counts.
    if (kind != Kind::playing)
        content = with(takeRecorded(end - position));
}

template <class Content>
Content Editor<Content>::with(const Content& recorded) const
{
    // With 1000 there and 300 recorded at 400, overwriting replaces 400 to 700 and the size stays
    // 1000, while inserting replaces nothing and makes 1300. If 800 are recorded, the replaced
    // part stops at the old end and the size becomes 1200.
    const size_t end = position + recorded.size(),
                 replaced = kind == Kind::inserting ? position : std::min(end, content.size());
    return content.with(position, replaced, recorded);
}

// ---- Files

template <class Content>
uint32_t Editor<Content>::load(MediaRequest& request)
{
    const char* const name = request.as<MediaFile>().name;
    char path[PATH_LIMIT];
    if (!name || hostPath(name, path, sizeof path) != NO_ERROR)
        return MEDIA_FILE_NOT_FOUND;

    // A file that is missing is a new one, which saving makes.
    const bool readOnly = request.has(LOAD_READ_ONLY);
    File file;
    uint64_t size = 0;
    // Opened only so that errors can be told at once; the content is read later, in request.rest.
    const uint32_t error = openMediaFile(path, file, size);
    if (error && (error != MEDIA_FILE_NOT_FOUND || readOnly))
        return error;
    // The path is copied, as the buffer here is gone when the rest is done.
    request.rest = [this, path = std::string(path), readOnly] { return loadFrom(path, readOnly); };
    return MEDIA_OK;
}

template <class Content>
uint32_t Editor<Content>::loadFrom(const std::string& path, bool readOnly)
{
    // Read into a value of its own, so a load that fails leaves the content, its history and its
    // name untouched.
    Content loaded;
    const uint32_t error = readFile(path.c_str(), readOnly, loaded);
    // Decided again as in load, since the file may have come or gone in between.
    if (error && (error != MEDIA_FILE_NOT_FOUND || readOnly))
        return error;
    if (error && !mayBeReplaced(behindOwnLink(path.c_str()).c_str())) // before an hour is recorded
        return MEDIA_FILE_NOT_WRITTEN;
    // From here on nothing fails, so the old content can be given up.
    halt(END_ABORTED);
    content = std::move(loaded);
    position = 0;
    // The remembered contents belong to the former file.
    done.clear();
    undone.clear();
    fileName = path;
    isReadOnly = readOnly;
    lacksMicrophone = false;
    noteNewContent();
    return MEDIA_OK;
}

template <class Content>
uint32_t Editor<Content>::save(MediaRequest& request)
{
    char path[PATH_LIMIT];
    std::string target = fileName;
    if (request.has(SAVE_AS)) {
        const char* const name = request.as<MediaFile>().name;
        if (!name || !*name)
            return MEDIA_NO_FILE_NAME;
        if (hostPathAsGiven(name, path, sizeof path) != NO_ERROR)
            return MEDIA_FILE_NOT_WRITTEN;
        target = path;
    }
    if (target.empty())
        return MEDIA_NO_FILE_NAME;
    // Only the file itself is protected: content loaded read-only can be saved under another name,
    // and saveTo then lifts the restriction.
    if (isReadOnly && target == fileName)
        return MEDIA_READ_ONLY;
    if (lacksMicrophone && content.size() == 0) // the file may hold an earlier recording
        return MEDIA_NO_MICROPHONE;
    // Ends a recording, so that content is complete before saveTo writes it.
    halt(END_ABORTED);
    request.rest = [this, target] { return saveTo(target); };
    return MEDIA_OK;
}

template <class Content>
uint32_t Editor<Content>::saveTo(const std::string& path)
{
    // The name changes only after a success, so a failed save under another name doesn't redirect
    // the next plain one.
    if (const uint32_t error = writeFile(path.c_str(), content))
        return error;
    fileName = path;
    isReadOnly = false;
    return MEDIA_OK;
}

// ---- Undo

template <class Content>
void Editor<Content>::remember()
{
    // Must be called before the change. A new change also drops what could have been redone, which
    // no longer follows from the content.
    done.push_back(content);
    undone.clear();
}

template <class Content>
uint32_t Editor<Content>::goBack(std::vector<Content>& from, std::vector<Content>& to,
                                 MediaError ifEmpty)
{
    // Tested before halting, so an undo with nothing to undo doesn't interrupt the playing.
    if (from.empty())
        return ifEmpty;
    halt(END_ABORTED);
    // The present content goes to the other history before it is overwritten, which is what lets
    // the opposite command bring it back.
    to.push_back(std::move(content));
    content = std::move(from.back());
    from.pop_back();
    // The content brought back may be shorter than the one before.
    position = std::min(position, content.size());
    return MEDIA_OK;
}

template <class Content>
void Editor<Content>::replace(const Stretch& stretch, const Content& other)
{
    remember();
    // Something empty takes on the format of what comes in, which is why put converts only when
    // there is content already.
    if (content.size() == 0 && other.size() > 0)
        content.format = other.format;
    content = content.with(stretch.from, stretch.to, other);
    position = std::min(position, content.size());
}

// ---- Parts

template <class Content>
uint32_t Editor<Content>::handOut(const MediaRequest&, const Content& part) const
{
    editBuffer().set(part);
    return MEDIA_OK;
}

// A recording goes on meanwhile, and is there as far as it has come.
template <class Content>
uint32_t Editor<Content>::copy(const MediaRequest& request)
{
    Stretch stretch;
    // Measured against length(), so a part that a running recording has just added can be copied
    // too.
    if (!findStretch(request, length(), stretch))
        return MEDIA_BAD_TIME;
    const bool isRecording = run && kind != Kind::playing;
    // Joins the content and the recording so far into a value of its own; neither the run nor the
    // member changes.
    const Content now = isRecording ? with(recorded(run->position() - position)) : content;
    return handOut(request, now.part(stretch.from, stretch.to));
}

// Cuts or deletes. A cut that can't hand out the part leaves it where it is.
template <class Content>
uint32_t Editor<Content>::erase(const MediaRequest& request)
{
    // Halted before the stretch is worked out, so that a recording in progress is part of the
    // content that is cut.
    halt(END_ABORTED);
    Stretch stretch;
    if (!findStretch(request, length(), stretch))
        return MEDIA_BAD_TIME;
    // Handed out before anything is removed, so that an error leaves the content and its history
    // as they were.
    if (request.command == MEDIA_CUT)
        if (const uint32_t error = handOut(request, content.part(stretch.from, stretch.to)))
            return error;
    replace({stretch.from, std::min(stretch.to, content.size())}, {});
    return MEDIA_OK;
}

template <class Content>
uint32_t Editor<Content>::paste(const MediaRequest& request)
{
    Content given = editBuffer().get();
    // An empty buffer counts as success, but nothing is halted or remembered.
    return given.size() > 0 ? put(request, std::move(given)) : MEDIA_OK;
}

// With an end the pasted content takes the place of a part, else it moves what follows.
template <class Content>
uint32_t Editor<Content>::put(const MediaRequest& request, Content given)
{
    halt(END_ABORTED);
    Stretch stretch;
    if (!findStretch(request, SIZE_MAX, stretch))
        return MEDIA_BAD_TIME;
    // Formats matter only if there is something to fit in with. Without leave to convert, the
    // paste is refused before any change.
    if (content.size() > 0 && given.format != content.format) {
        if (!request.has(PASTE_CONVERT))
            return MEDIA_OTHER_FORMAT;
        given = inOwnFormat(given);
    }
    // From 100 without an end the stretch is 100 to 100, so nothing is removed and the rest moves
    // back. With an end of 300 the part from 100 to 300 goes, however long the pasted content is.
    stretch.to = request.has(TO_GIVEN) ? std::min(stretch.to, content.size()) : stretch.from;
    replace(stretch, given);
    return MEDIA_OK;
}
