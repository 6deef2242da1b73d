// The functions that a library runs when it attaches and detaches. Each library lists them in a
// table of its own:
//
//   STATIC_INIT(streams, 100, makeStandardStreams, destroyStandardStreams);
//
// Lower priorities run earlier; the clean-ups run in exact reverse order.
#pragma once
#include <stdint.h>

struct StaticInitEntry
{
    void (*term)(); // either may be null
    void (*init)();
    uint32_t priority;
    StaticInitEntry* link;
};

#define STATIC_INIT(name, priority, init, term)                                                    \
    [[gnu::section("orvik_static_init"),                                                           \
      gnu::used]] static constinit StaticInitEntry name##StaticInit = {term, init, priority,       \
                                                                       nullptr}

// The linker puts these around the library's table; weak for a library without one.
extern "C" {
[[gnu::visibility("hidden"), gnu::weak]] extern StaticInitEntry __start_orvik_static_init[];
[[gnu::visibility("hidden"), gnu::weak]] extern StaticInitEntry __stop_orvik_static_init[];
}

class StaticInitList
{
public:
    void run(StaticInitEntry* first, StaticInitEntry* end)
    {
        StaticInitEntry* waiting = nullptr;
        for (StaticInitEntry* entry = first; entry != end; ++entry)
            insert(waiting, entry);
        while (StaticInitEntry* entry = waiting) {
            waiting = entry->link;
            if (entry->init)
                entry->init();
            entry->link = done;
            done = entry;
        }
    }

    void undo()
    {
        while (StaticInitEntry* entry = done) {
            done = entry->link;
            if (entry->term)
                entry->term();
        }
    }

private:
    // Before the first entry after the head whose priority is not lower. So entries of one priority
    // run in reverse order of the table, except that one at the very front stays there.
    static void insert(StaticInitEntry*& list, StaticInitEntry* entry)
    {
        StaticInitEntry** place = &list;
        if (list && entry->priority >= list->priority)
            do
                place = &(*place)->link;
            while (*place && (*place)->priority < entry->priority);
        entry->link = *place;
        *place = entry;
    }

    StaticInitEntry* done = nullptr; // newest first
};
