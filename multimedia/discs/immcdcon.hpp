// The table of an audio disc, with the program: the tracks that are to be played, in their order.
// Copies share the table; each has a program of its own.
//
//   #include <immcdda.hpp>
//   IMMAudioCD player;
//   IMMAudioCDContents tracks = player.program();
//   player.setProgram(tracks.addEntryAsFirst(3)); // begins with track 3
#pragma once
#include "immtime.hpp"
#include "istring.hpp"
#include <memory>
#include <optional>
#include <vector>

struct DiscTrack;

class IMMAudioCDContents : public IVBase
{
public:
    // An entry of the program. Adding and removing entries takes its validity away.
    class Cursor : public IVBase
    {
    public:
        Cursor() = default;
        explicit Cursor(const IMMAudioCDContents& contents); // which has to outlive the cursor

        Boolean isValid() const;
        unsigned long position() const { return index + 1ul; } // from 1

        // The first entry comes after the last one.
        virtual void invalidate() { isPlaced = false; }
        virtual void setToFirst();
        virtual void setToNext();
        virtual void setToPrevious();
        virtual void setToLast();
        virtual void setToPosition(unsigned long position);
        virtual void next() { setToNext(); }
        virtual void previous() { setToPrevious(); }

    private:
        friend IMMAudioCDContents;
        void placeAt(std::uint32_t entry);

        const IMMAudioCDContents* contents = nullptr;
        std::uint32_t index = 0;
        std::uint32_t changes = 0; // that the contents had gone through when the cursor was placed
        Boolean isPlaced = false;
    };

    IMMAudioCDContents() = default;
    // Takes over the records, which the media services have written into bytes made by new[]. The
    // program has each track once.
    IMMAudioCDContents(void* records, const IString& discId, unsigned long numberOfTracks);
    IMMAudioCDContents(const IMMAudioCDContents& other);
    IMMAudioCDContents& operator=(const IMMAudioCDContents& other);

    Boolean isValid() const { return program.has_value(); }
    IString discId() const { return disc; }
    unsigned long numberOfTracks() const { return trackCount; }
    unsigned long numberOfEntries() const { return program ? program->size() : 0; }

    // Of an entry.
    unsigned long track(const Cursor& cursor) const;
    IMMTime startOfTrack(const Cursor& cursor) const;
    IMMTime endOfTrack(const Cursor& cursor) const;
    std::uint8_t controlInformation(const Cursor& cursor) const;
    std::uint16_t country(const Cursor& cursor) const;
    std::uint32_t owner(const Cursor& cursor) const;
    std::uint32_t serialNumber(const Cursor& cursor) const;

    // Where a track of the disc starts or ends, whether or not it is in the program.
    IMMTime timeAt(unsigned long track, Boolean start) const;

    IMMAudioCDContents& replaceEntryAt(unsigned long newTrack, const Cursor& cursor);
    IMMAudioCDContents& addEntryAsFirst(unsigned long newTrack);
    IMMAudioCDContents& addEntryAsNext(unsigned long newTrack, const Cursor& cursor);
    IMMAudioCDContents& removeEntryAt(const Cursor& cursor);

    // The program as bytes that last: the number of entries and then their tracks, four bytes each.
    // Bytes that are no program of this disc change nothing.
    IString storedProgram() const;
    IMMAudioCDContents& restoreProgram(const IString& bytes);

private:
    using Program = std::vector<std::uint32_t>;

    void requireTrack(unsigned long track, const ICaller& caller) const;
    void requireEntry(const Cursor& cursor, const ICaller& caller) const;
    void requireValid(const ICaller& caller) const;
    const DiscTrack& recordAt(const Cursor& cursor, const ICaller& caller) const;

    IString disc;
    std::shared_ptr<const DiscTrack[]> table;
    std::uint32_t trackCount = 0;
    std::optional<Program> program;
    std::uint32_t changes = 0; // of the program's length
};
