/*
 * Keeps the tracks of an audio disc and an editable list of the track numbers to play. A cursor
 * holds a pointer to its contents, an index and the change counter it was placed under, so that
 * one from before an insertion or removal is refused instead of reading the wrong entry. An entry
 * is a track number, which leads to a record in the table that copies share.
 */
#include "immcdcon.hpp"
#include "iexcept.hpp"
#include "platform/media/disctable.h"
#include <algorithm>
#include <cstring>
#include <numeric>

// ---- Cursors

IMMAudioCDContents::Cursor::Cursor(const IMMAudioCDContents& contents) : contents(&contents)
{
    if (contents.numberOfEntries() > 0)
        placeAt(0);
}

IBase::Boolean IMMAudioCDContents::Cursor::isValid() const
{
    return isPlaced && contents && index < contents->numberOfEntries() &&
           changes == contents->changes;
}

// Takes over the current change counter, so setToFirst(), setToLast() and setToPosition() can make
// an outdated cursor valid again. Without contents only the index moves.
void IMMAudioCDContents::Cursor::placeAt(std::uint32_t entry)
{
    index = entry;
    if (!contents)
        return;
    isPlaced = true;
    changes = contents->changes;
}

void IMMAudioCDContents::Cursor::setToFirst() { placeAt(0); }

void IMMAudioCDContents::Cursor::setToLast()
{
    // With no entries the index wraps to 4294967295, which isValid() refuses.
    if (contents)
        placeAt(static_cast<std::uint32_t>(contents->numberOfEntries() - 1));
}

void IMMAudioCDContents::Cursor::setToPosition(unsigned long position)
{
    if (!contents)
        return;
    if (position >= 1 && position <= contents->numberOfEntries())
        placeAt(static_cast<std::uint32_t>(position - 1));
    else
        invalidate();
}

void IMMAudioCDContents::Cursor::setToNext()
{
    // An outdated cursor isn't moved on, since its index may now stand for another entry.
    // Otherwise the list is a ring: of 3 entries, index 2 is position 3 and goes on to index 0.
    if (!isValid())
        invalidate();
    else if (position() < contents->numberOfEntries())
        placeAt(index + 1);
    else
        setToFirst();
}

void IMMAudioCDContents::Cursor::setToPrevious()
{
    if (!isValid())
        invalidate();
    else if (index > 0)
        placeAt(index - 1);
    else
        setToLast();
}

// ---- Contents

IMMAudioCDContents::IMMAudioCDContents(void* records, const IString& discId,
                                       unsigned long numberOfTracks)
    : disc(discId), trackCount(static_cast<std::uint32_t>(numberOfTracks))
{
    // The bytes were made as char[], so a shared_ptr<char[]> has to delete them; table shares that
    // ownership and only points at them as DiscTrack. The caller mustn't free them any more.
    const std::shared_ptr<char[]> bytes(static_cast<char*>(records));
    table = {bytes, reinterpret_cast<const DiscTrack*>(bytes.get())};
    // A disc without tracks gets no program, so isValid() is false. With 3 tracks the program is
    // 1, 2, 3.
    if (trackCount) {
        program.emplace(trackCount);
        std::iota(program->begin(), program->end(), 1);
    }
}

IMMAudioCDContents::IMMAudioCDContents(const IMMAudioCDContents& other)
    : IVBase(other), disc(other.disc), table(other.table), trackCount(other.trackCount)
{
    // The change counter isn't copied and starts at 0, as no cursor points to the copy yet. A
    // program without entries isn't taken along: the copy's isValid() is false, while
    // numberOfEntries() is 0 in both.
    if (other.numberOfEntries() > 0)
        program = other.program;
}

IMMAudioCDContents& IMMAudioCDContents::operator=(const IMMAudioCDContents& other)
{
    if (this == &other)
        return *this;
    // Copying first means that running out of memory for the program leaves this object as it was.
    // The counter goes up because existing cursors were placed in the old program.
    IMMAudioCDContents copy(other);
    disc = copy.disc;
    table.swap(copy.table);
    trackCount = copy.trackCount;
    program.swap(copy.program);
    ++changes;
    return *this;
}

void IMMAudioCDContents::requireTrack(unsigned long track, const ICaller& caller) const
{
    if (track == 0 || track > numberOfTracks())
        IException::assertParameter("newTrack && newTrack<= numberOfTracks()",
                                    IExceptionLocation::in("immcdda", caller));
}

void IMMAudioCDContents::requireEntry(const Cursor& cursor, const ICaller& caller) const
{
    // A valid cursor of another copy is refused too, even where its index would fit.
    if (!cursor.isValid() || cursor.contents != this)
        IException::assertParameter("cursor.isValid()", IExceptionLocation::in("immcdda", caller));
}

void IMMAudioCDContents::requireValid(const ICaller& caller) const
{
    if (!isValid())
        IException::assertState("isValid()", IExceptionLocation::in("immcdda", caller));
}

// ---- What the disc says

const DiscTrack& IMMAudioCDContents::recordAt(const Cursor& cursor, const ICaller& caller) const
{
    requireEntry(cursor, caller);
    // Entries count tracks from 1 and the table counts from 0: an entry with track 3 reads
    // table[2]. Entries get into the program only if they are from 1 to trackCount, which keeps
    // this index within the table.
    return table[(*program)[cursor.index] - 1];
}

unsigned long IMMAudioCDContents::track(const Cursor& cursor) const
{
    requireEntry(cursor, "IMMAudioCDContents::track(const Cursor&) const");
    return (*program)[cursor.index];
}
IMMTime IMMAudioCDContents::startOfTrack(const Cursor& cursor) const
{
    return IMMTime(recordAt(cursor, "IMMAudioCDContents::startOfTrack(const Cursor&) const").start);
}
IMMTime IMMAudioCDContents::endOfTrack(const Cursor& cursor) const
{
    return IMMTime(recordAt(cursor, "IMMAudioCDContents::endOfTrack(const Cursor&) const").end);
}
std::uint8_t IMMAudioCDContents::controlInformation(const Cursor& cursor) const
{
    return recordAt(cursor, "IMMAudioCDContents::controlInformation(const Cursor&) const").control;
}
std::uint16_t IMMAudioCDContents::country(const Cursor& cursor) const
{
    return recordAt(cursor, "IMMAudioCDContents::country(const Cursor&) const").country;
}
std::uint32_t IMMAudioCDContents::owner(const Cursor& cursor) const
{
    return recordAt(cursor, "IMMAudioCDContents::owner(const Cursor&) const").owner;
}
std::uint32_t IMMAudioCDContents::serialNumber(const Cursor& cursor) const
{
    return recordAt(cursor, "IMMAudioCDContents::serialNumber(const Cursor&) const").serialNumber;
}

IMMTime IMMAudioCDContents::timeAt(unsigned long track, Boolean start) const
{
    static constexpr ICaller here =
        "IMMAudioCDContents::timeAt(unsigned long,IBase::Boolean) const";
    requireValid(here);
    if (track == 0 || track > numberOfTracks())
        IException::assertParameter("track && track<= numberOfTracks()",
                                    IExceptionLocation::in("immcdda", here));
    const DiscTrack& record = table[track - 1];
    return IMMTime(start ? record.start : record.end);
}

// ---- The program

IMMAudioCDContents& IMMAudioCDContents::replaceEntryAt(unsigned long newTrack, const Cursor& cursor)
{
    static constexpr ICaller here =
        "IMMAudioCDContents::replaceEntryAt(unsigned long,const Cursor&)";
    requireTrack(newTrack, here);
    requireEntry(cursor, here);
    (*program)[cursor.index] = static_cast<std::uint32_t>(newTrack);
    // The counter isn't raised: the length is the same, so cursors still fit their entries.
    return *this;
}

// A program without entries stays empty.
IMMAudioCDContents& IMMAudioCDContents::addEntryAsFirst(unsigned long newTrack)
{
    static constexpr ICaller here = "IMMAudioCDContents::addEntryAsFirst(unsigned long)";
    requireTrack(newTrack, here);
    requireValid(here);
    if (!program->empty())
        program->insert(program->begin(), static_cast<std::uint32_t>(newTrack));
    ++changes;
    return *this;
}

IMMAudioCDContents& IMMAudioCDContents::addEntryAsNext(unsigned long newTrack, const Cursor& cursor)
{
    static constexpr ICaller here =
        "IMMAudioCDContents::addEntryAsNext(unsigned long,const Cursor&)";
    requireTrack(newTrack, here);
    requireEntry(cursor, here);
    program->insert(program->begin() + cursor.index + 1, static_cast<std::uint32_t>(newTrack));
    ++changes;
    return *this;
}

IMMAudioCDContents& IMMAudioCDContents::removeEntryAt(const Cursor& cursor)
{
    requireEntry(cursor, "IMMAudioCDContents::removeEntryAt(const Cursor&)");
    program->erase(program->begin() + cursor.index);
    ++changes;
    return *this;
}

IString IMMAudioCDContents::storedProgram() const
{
    // Braces make a single word that holds the count, where parentheses would make that many
    // zeros. The program 3, 1 becomes the words 2, 3, 1, which are 12 bytes.
    Program words{static_cast<std::uint32_t>(numberOfEntries())};
    if (program)
        words.insert(words.end(), program->begin(), program->end());
    return IString(words.data(), words.size() * sizeof words[0]);
}

IMMAudioCDContents& IMMAudioCDContents::restoreProgram(const IString& bytes)
{
    Program words(bytes.length() / sizeof(Program::value_type));
    std::memcpy(words.data(), static_cast<const char*>(bytes), words.size() * sizeof words[0]);
    // Emptiness is tested first, or size() - 1 would wrap. For the words 2, 3, 1 the count 2 is
    // not above 2 and the tracks are 3 and 1; words beyond the count are ignored.
    if (words.empty() || words[0] > words.size() - 1)
        return *this;
    const Program stored(words.begin() + 1, words.begin() + 1 + words[0]);
    // One bad track refuses the whole program. A count of 0 passes and gives a program without
    // entries.
    if (std::ranges::all_of(stored, [this](auto track) { return track && track <= trackCount; })) {
        program = stored;
        ++changes;
    }
    return *this;
}
