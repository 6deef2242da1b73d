/*
 * Checks the arithmetic of the media time classes and the program of an audio CD, with no device
 * involved. Times count 3000 units a second, and 0xFFFFFFFF stands for an invalid one. The time
 * classes convert that count to and from milliseconds, packed bytes or frames, so most cases
 * compare one value in two forms. The CD tests build contents in memory with discWith(), change
 * the order of the tracks and follow what happens to cursors and to times inside a track.
 */
#include "check.h"
#include "iexcept.hpp"
#include "immcdcon.hpp"
#include "immspeed.hpp"
#include "immtrack.hpp"
#include "platform/media/disctable.h"

static constexpr unsigned long second = 3000, minute = 60 * second, hour = 60 * minute;

TEST("media times read as hours, minutes, seconds and milliseconds")
{
    static constexpr struct
    {
        unsigned long value;
        const char* text;
        unsigned long milliseconds;
    } cases[] = {
        {0, "0:00:00.000", 0},
        {1, "0:00:00.000", 0},
        {2, "0:00:00.001", 1},
        {2999, "0:00:01.000", 1000},
        {2987, "0:00:00.996", 996},
        {25 * hour + 61 * second, "25:01:01.000", 90061000},
        {0xFFFFFFFE, "397:40:55.765", 1431655765},
    };
    for (const auto& [value, text, milliseconds] : cases) {
        const check::Case row(text);
        const IMMTime time(value);
        CHECK(time.isValid());
        CHECK_EQUAL(time.asString(), text);
        CHECK_EQUAL(time.count(), milliseconds);
        CHECK_EQUAL(IMMMillisecondTime(time).commandValue(), milliseconds);
    }
    CHECK_EQUAL(IMMTime(2987).hundredths(), 100);
    // 0x55555555 milliseconds times 3 is exactly 0xFFFFFFFF, the invalid value. An invalid time
    // reads as 0.
    for (const IMMTime& none :
         {IMMTime(), IMMTime(0xFFFFFFFF), IMMTime(IMMMillisecondTime(0x55555555))})
        CHECK(!none.isValid() && none.mediaTime() == 0);

    IMMTime time(5);
    time.setCount(0x55555556);
    // 0x55555556 * 3 doesn't fit in 32 bits. The time reads as 0, not as the 2 that would be left
    // after wrapping.
    CHECK_EQUAL(time.mediaTime(), 0);
}

TEST("each format packs the fields that its devices know")
{
    const IMMTime long1 = IMMTime(hour + minute + second);
    const IMMHourMinSecTime clock(long1);
    CHECK_EQUAL(clock.commandValue(), 0x010101);
    CHECK_EQUAL(clock.asString(), "1:01:01");
    CHECK_EQUAL(clock.count(), 3661);
    // The lowest byte holds the hours: 0x17 is 23 hours, 0x02 is 2 minutes and 0x3B is 59 seconds.
    CHECK_EQUAL(IMMHourMinSecTime(0x3B0217).mediaTime(), 23 * hour + 2 * minute + 59 * second);
    // 50 units short of a full second still round up to it, 51 don't. Hours that don't fit in a
    // byte make the whole value 0, so the 397:40:55 below doesn't keep its minutes and seconds
    // either.
    CHECK_EQUAL(IMMHourMinSecTime(IMMTime(256 * hour - 50)).commandValue(), 0);
    CHECK_EQUAL(IMMHourMinSecTime(IMMTime(256 * hour - 51)).commandValue(), 0x3B3BFF);
    // Near the largest count rounding doesn't start again at 0.
    CHECK_EQUAL(IMMHourMinSecTime(IMMTime(0xFFFFFFFE)).commandValue(), 0);

    const IMMMinSecFrameTime disc(IMMTime(62 * second + 41));
    CHECK_EQUAL(disc.asString(), "1:02.001");
    CHECK_EQUAL(disc.commandValue(), 0x010201);
    // A second has 75 frames of 40 units, so 0x4A, or 74, is the last frame in it.
    CHECK_EQUAL(IMMMinSecFrameTime(0x4A0201).mediaTime(), 62 * second + 74 * 40);
    CHECK_EQUAL(IMMMinSecFrameTime(IMMTime(256 * minute)).commandValue(), 0);
    CHECK(!IMMMinSecFrameTime(0xFFFFFFFF).isValid() && !IMMHourMinSecTime(0xFFFFFFFF).isValid());
}

TEST("films have times in frames")
{
    IMMHourMinSecFrame25Time film(0x18030201); // 1:02:03 and 24 frames
    CHECK_EQUAL(film.mediaTime(), hour + 2 * minute + 3 * second + 24 * 120);
    CHECK_EQUAL(film.asString(), "1:02:03.24");
    CHECK_EQUAL(film.count(), 25 * 3723 + 24);
    film.setCount(25 * 60 + 7);
    CHECK_EQUAL(film.asString(), "0:01:00.07");

    IMMHourMinSecFrameTime any(0, 25);
    film.setMediaTime(58);
    any.setMediaTime(58);
    // 58 units are less than half of a frame of 120. The class with a fixed rate gives frame 0,
    // the one that is told 25 gives frame 1, so the two can't stand in for each other.
    CHECK(film.frames() == 0 && any.frames() == 1);
    CHECK_EQUAL(IMMHourMinSecFrame24Time(0x17000000).mediaTime(), 23 * 125);
    CHECK_EQUAL(IMMHourMinSecFrame30Time(0x1D000000).commandValue(), 0x1D000000);

    IMMHourMinSecFrame30Time none(0xFFFFFFFF);
    CHECK(!none.isValid());
    none.setCount(30);
    CHECK(none.isValid() && none.seconds() == 1);
    // At 24 frames a second a frame has 125 units, so 250 are the 2 in the top byte; the minute is
    // the 1 in the second lowest.
    CHECK_EQUAL(packedHMSFFromMediaTime(minute + 250, 24), 0x02000100);
    CHECK_EQUAL(mediaTimeFromPackedHMSF(0x02000100, 24), minute + 250);
}

TEST("times add, subtract and compare while both are valid")
{
    const IMMTime one(3000), two(6000), none;
    IMMMillisecondTime sum(1000);
    CHECK_EQUAL((one + two).mediaTime(), 9000);
    // A difference below zero wraps: 3000 - 6000 is 2^32 - 3000, which still counts as valid. Only
    // a result of exactly 0xFFFFFFFF, as in the next line, is invalid.
    CHECK_EQUAL((one - two).mediaTime(), 0xFFFFFFFF - 2999);
    CHECK(!(one + IMMTime(0xFFFFFFFF - 3000)).isValid());
    CHECK_EQUAL((sum += two).mediaTime(), 9000);
    CHECK_EQUAL((sum -= one).mediaTime(), 6000);
    CHECK(one < two && two > one && one <= one && one >= one && sum == two && one != two);
    CHECK_THROWS(IInvalidRequest, sum += none);
    CHECK_THROWS(IInvalidRequest, none == one);
    // The addition that threw left the sum as it was.
    CHECK_EQUAL(sum.mediaTime(), 6000);
    try {
        (void)(one < none);
    } catch (const IInvalidRequest& error) {
        CHECK(IString(error.text()).includes("isValid() && time.isValid()"));
    }
    CHECK_EQUAL(IMMSpeed(50).format(), 3);
}

// Tracks of ten seconds, one after the other.
static IMMAudioCDContents discWith(unsigned tracks)
{
    auto* const bytes = new char[tracks * sizeof(DiscTrack)];
    for (unsigned i = 0; i < tracks; ++i)
        reinterpret_cast<DiscTrack*>(bytes)[i] = {0, i * 30000, (i + 1) * 30000, 7, 49, i + 1, 99};
    return {bytes, "disc", tracks};
}

static IString programOf(const IMMAudioCDContents& contents)
{
    IString program;
    IMMAudioCDContents::Cursor cursor(contents);
    // Counts the entries because a cursor goes from the last one back to the first and would never
    // run out. The numbers are joined without a gap, so this suits tracks below 10.
    for (unsigned long i = 0; i < contents.numberOfEntries(); ++i, cursor.next())
        program += IString(contents.track(cursor));
    return program;
}

TEST("the program of a disc changes, and its cursors notice")
{
    using Cursor = IMMAudioCDContents::Cursor;
    IMMAudioCDContents contents = discWith(5);
    const IMMAudioCDContents whole = contents;
    Cursor cursor(contents);
    CHECK(contents.isValid() && contents.numberOfTracks() == 5 && contents.discId() == "disc");
    cursor.previous();
    CHECK(cursor.position() == 5 && contents.owner(cursor) == 5);
    cursor.next();
    CHECK(cursor.position() == 1 && contents.country(cursor) == 49);

    contents.replaceEntryAt(4, cursor);
    // Replacing an entry keeps cursors valid, while adding one, as below, makes them invalid.
    // Track 4 starts after three tracks of 30000 units.
    CHECK(cursor.isValid() && contents.startOfTrack(cursor).mediaTime() == 90000);
    cursor.setToPosition(2);
    contents.addEntryAsNext(5, cursor);
    CHECK(!cursor.isValid());
    CHECK_EQUAL(programOf(contents), "425345");
    CHECK_THROWS(IInvalidParameter, contents.removeEntryAt(cursor));
    CHECK_THROWS(IInvalidParameter, contents.addEntryAsFirst(0));
    CHECK_THROWS(IInvalidParameter, contents.addEntryAsFirst(6));
    // A cursor works only with the contents it was made for, even if the other is a copy.
    CHECK_THROWS(IInvalidParameter, contents.track(Cursor(whole)));
    // The call on the left is evaluated before the argument, so the new cursor is made after the
    // addition, is valid, and points to the 1 just added.
    contents.addEntryAsFirst(1).removeEntryAt(Cursor(contents));
    CHECK_EQUAL(programOf(contents), "425345");
    CHECK_EQUAL(programOf(whole), "12345");

    cursor = Cursor(contents);
    contents = whole;
    CHECK(!cursor.isValid());
    while (contents.numberOfEntries() > 0)
        contents.removeEntryAt(Cursor(contents));
    cursor.setToLast();
    CHECK(contents.isValid() && !cursor.isValid());
    // An emptied program stays empty, though the contents are valid. timeAt goes by the tracks of
    // the disc and still works: track 3 ends at 3 * 30000.
    CHECK_EQUAL(contents.addEntryAsFirst(1).numberOfEntries(), 0);
    CHECK_EQUAL(contents.timeAt(3, false).mediaTime(), 90000);
    CHECK_THROWS(IInvalidParameter, contents.timeAt(6, true));
    CHECK(!discWith(0).isValid() && !IMMAudioCDContents().isValid());
    CHECK_THROWS(IInvalidRequest, IMMAudioCDContents().timeAt(1, true));
}

TEST("a time in a track is valid as long as it stays there")
{
    const IMMAudioCDContents contents = discWith(3);
    IMMTrackMinSecFrameTime time(contents, 2, 0, 3, 25);
    CHECK(time.isValid() && time.commandValue() == 0x19030002);
    CHECK_EQUAL(time.mediaTime(), 30000 + 3 * second + 1000);
    CHECK_EQUAL(time.asString(), "2 0:03.025");
    CHECK_EQUAL((time + IMMTime(2 * second)).asString(), "2 0:05.025");
    time -= IMMTime(second);
    CHECK_EQUAL(time.asString(), "2 0:02.025");
    time -= IMMTime(3 * second);
    CHECK(!time.isValid());
    // The subtraction would lead to before the start of track 2, so the time becomes invalid but
    // keeps its last packed value: frame 25, second 2, minute 0, track 2.
    CHECK_EQUAL(time.commandValue(), 0x19020002);

    CHECK(!IMMTrackMinSecFrameTime(contents, 2, 0, 11, 0).isValid());
    CHECK(!IMMTrackMinSecFrameTime(contents, 4, 0, 1, 0).isValid());
    CHECK(!IMMTrackMinSecFrameTime(contents, 0, 0, 1, 0).isValid());
    CHECK(IMMTrackMinSecFrameTime(contents, 0).isValid());
}
