/*
 * Runs children that use cin, cout, cerr and clog and compares what they wrote, alone or mixed
 * with C output. A static object uses cout in its constructor and destructor, before and after
 * main. The last test works on cout itself and puts the old buffer back.
 */
#include "check.h"
#include <iostream.h>
#include <stdio.h>

static struct Early
{
    Early() { ready = cout.good() && cin.tie() == &cout; }
    ~Early()
    {
        // Only converses sets the flag, so other processes end without the extra word.
        if (isSpeaking)
            cout << "last";
    }
    bool ready, isSpeaking = false;
} early;

CHILD(converses)
{
    early.isSpeaking = true;
    int number;
    cout << "number? ";
    cin >> number;
    cout << number * 2 << "\n";
    cerr << "error\n";
    clog << "log";
    return 0;
}

CHILD(mixesOutput)
{
    cout << "1 ";
    ios::sync_with_stdio();
    ios::sync_with_stdio();
    cout << "2 ";
    printf("3 ");
    cout << 4 << ' ';
    printf("5");
    int number;
    char next;
    cin >> number;
    // The 'x' is found only if cin has taken no more than the number from the shared input.
    scanf(" %c", &next);
    cout << number << next;
    return 0;
}

TEST("the standard streams live from the first constructor to the last destructor")
{
    CHECK(early.ready);
    check::Ending ending = check::run(converses, "21\n");
    CHECK(ending.wrote("number? 42\nlast"));
    CHECK_EQUAL(ending.errors, "error\nlog");
}

CHILD(fails)
{
    cout << "before ";
    cout.clear(ios::badbit);
    cout << "lost ";
    clog << "log";
    clog = new streambuf;
    return 0;
}

TEST("what was written before a stream failed, or went to another buffer, is not lost")
{
    check::Ending ending = check::run(fails);
    CHECK_EQUAL(ending.output, "before ");
    CHECK_EQUAL(ending.errors, "log");
}

TEST("output of both kinds keeps its order when asked to")
{
    CHECK(check::run(mixesOutput, "12 x").wrote("1 2 3 4 512x"));
}

TEST("standard streams can be put on another buffer")
{
    streambuf* before = cout.rdbuf();
    streambuf collected;
    cout.width(5);
    cout = &collected;
    CHECK_EQUAL(cout.width(), 0);
    cout << "text";
    CHECK_EQUAL(collected.out_waiting(), 4);
    // Must come before collected is destroyed, as cout outlives it.
    cout = before;
}
