// A hundred thousand records in a container against what a program would keep by itself: a list,
// and a map that finds the places in it.
#include "platform/controls/container.h"
#include "bench/race.h"
#include "platform/window/testscreen.h"
#include <list>
#include <string.h>
#include <string>
#include <unordered_map>
#include <vector>

// Fills a container window by messages and a list with a map by hand, then sorts both and walks
// through them. The first race leaves both sides empty, so they are filled once more for the other
// two. The records only point to their texts, which therefore live in main until the end.
static constexpr uint32_t RECORDS = 100000;

struct Entry
{
    std::string text;
    uint32_t attributes = 0;
};

static WindowHandle container;

// Lets callers pass numbers, pointers and functions alike, as each is cast to the one word that a
// message carries.
template <class First, class Second>
static MessageWord ask(uint32_t message, First p1, Second p2)
{
    return WinSendMsg(container, message, (MessageWord)p1, (MessageWord)p2);
}

// The same disorder each time.
static std::vector<std::string> texts()
{
    std::vector<std::string> all;
    // The product stays far below 64 bits. Number 1 gives 2654435761 % 1000003 = 427799. As
    // 1000003 is a prime above RECORDS, no two texts are equal.
    for (uint64_t number = 1; number <= RECORDS; ++number)
        all.push_back("Record " + std::to_string(number * 2654435761 % 1000003));
    return all;
}

// The records come as a chain linked by next, and one text is taken for each, so there must be at
// least RECORDS texts. They must outlive the records, which keep bare pointers to the characters.
static void fill(const std::vector<std::string>& texts)
{
    auto* const first = reinterpret_cast<RecordCore*>(ask(CM_ALLOCRECORD, 0, RECORDS));
    auto text = texts.begin();
    for (RecordCore* record = first; record; record = record->next)
        record->text = text++->c_str();
    const RecordInsertion how{sizeof how, CONTAINER_END, nullptr, true, 1, RECORDS};
    ask(CM_INSERTRECORD, first, &how);
}

// A count of 0 means all records, and CHANGE_FREE gives back their memory as well, so that the
// next fill can allocate anew.
static void empty() { ask(CM_REMOVERECORD, 0, halves(0, CHANGE_FREE)); }

// The sign turns the order around: -1 makes a smaller text come last.
static int32_t compare(const RecordCore* one, const RecordCore* other, void* sign)
{
    return strcmp(one->text, other->text) * *static_cast<int*>(sign);
}

int main()
{
    testScreenOpen(800, 600);
    WinCreateMsgQueue(WinInitialize(0), 0);
    container = WinCreateWindow(WINDOW_DESKTOP, className(CLASS_CONTAINER), "", WS_VISIBLE, 0, 0,
                                400, 400, 0, WINDOW_TOP, 0, nullptr, nullptr);
    const ContainerInfo info{.attributes = VIEW_NAME};
    ask(CM_SETCNRINFO, &info, INFO_ATTRIBUTES);

    const std::vector<std::string> all = texts();
    std::list<Entry> list;
    std::unordered_map<const Entry*, std::list<Entry>::iterator> places;
    const auto fillList = [&] {
        for (const std::string& text : all) {
            // List nodes never move, so the address used as key and the stored iterator both stay
            // valid while the list grows and when it is sorted.
            list.push_back({text});
            places[&list.back()] = std::prev(list.end());
        }
    };
    const auto emptyList = [&] {
        // The map goes first, as it holds iterators into the list.
        places.clear();
        list.clear();
    };
    race(
        "insert and remove a record", RECORDS,
        [&] {
            fill(all);
            empty();
        },
        [&] {
            fillList();
            emptyList();
        });

    fill(all);
    fillList();
    // One sign for each side, so that each turns its own order around after every pass and never
    // sorts what is already in the wanted order.
    int sign = 1, listSign = 1;
    race(
        "sort", RECORDS,
        [&] {
            ask(CM_SORTRECORD, compare, &sign);
            sign = -sign;
        },
        [&] {
            list.sort([&](const Entry& one, const Entry& other) {
                return one.text.compare(other.text) * listSign < 0;
            });
            listSign = -listSign;
        });
    race(
        "find the next and ask about it", RECORDS,
        [] {
            MessageWord record = ask(CM_QUERYRECORD, 0, halves(ORDER_FIRST, ORDER_OF_ITEMS));
            // Each answer is the starting point of the next question, and 0 after the last record
            // ends the loop.
            for (; record; record = ask(CM_QUERYRECORD, record, halves(ORDER_NEXT, ORDER_OF_ITEMS)))
                ask(CM_QUERYRECORDINFO, &record, 1);
        },
        [&] {
            // Looks up the place by address although the walk already has the entry, to match a
            // program that knows only the record.
            for (const Entry& entry : list)
                keep(places.find(&entry)->second->attributes);
        });
}
