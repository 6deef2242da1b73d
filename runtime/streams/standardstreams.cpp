// cin, cout, cerr and clog are made when the library attaches, in room that is plain data, and live
// until the process ends.
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/staticinit.hpp"
#include <errno.h>
#include <fcntl.h>
#include <fstream.h>
#include <io.h>
#include <new>
#include <stdio.h>
#include <stdiostream.h>

#define ROOM_FOR(type, name)                                                                       \
    extern char name##Room[sizeof(type)] __asm__("_R_" #name);                                     \
    alignas(type) [[gnu::visibility("default")]] constinit char name##Room[sizeof(type)] = {}

ROOM_FOR(istream_withassign, cin);
ROOM_FOR(ostream_withassign, cout);
ROOM_FOR(ostream_withassign, cerr);
ROOM_FOR(ostream_withassign, clog);

constinit int Iostream_init::initcount = 0;
constinit int Iostream_init::stdstatus = 0;

template <class Type>
struct Room
{
    alignas(Type) char bytes[sizeof(Type)];
};

static constinit Room<filebuf> inputBuffer = {}, outputBuffers[3] = {};

template <class Stream>
static void attach(Stream& stream, Room<filebuf>& buffer, int handle)
{
    new (&stream) Stream;
    stream = new (&buffer) filebuf(handle);
}

static void tieToOutput()
{
    cin.tie(&cout);
    cerr.tie(&cout);
    clog.tie(&cout);
}

Iostream_init::Iostream_init()
{
    if (initcount++ > 0 || stdstatus != 0)
        return;
    int before = errno;
    for (int handle = 0; handle < 3; ++handle)
        _setmode(handle, O_TEXT);
    errno = before;
    attach(cin, inputBuffer, 0);
    attach(cout, outputBuffers[0], 1);
    attach(cerr, outputBuffers[1], 2);
    attach(clog, outputBuffers[2], 2);
    cerr.setf(ios::unitbuf);
    tieToOutput();
    stdstatus = 1;
}

// A stream that failed, or that is on another buffer now, does not write what it left behind.
static void flushStandardStreams()
{
    cout.flush();
    cerr.flush();
    clog.flush();
    for (Room<filebuf>& buffer : outputBuffers)
        reinterpret_cast<filebuf&>(buffer).sync();
}

Iostream_init::~Iostream_init()
{
    if (--initcount == 0)
        flushStandardStreams();
}

static constinit Room<Iostream_init> whole = {};
STATIC_INIT(
    standardStreams, 100, [] { new (&whole) Iostream_init; },
    [] { reinterpret_cast<Iostream_init&>(whole).~Iostream_init(); });

void ios::sync_with_stdio()
{
    if (Iostream_init::stdstatus == 0)
        return;
    if (Iostream_init::stdstatus == 1) {
        OwnMemory memory;
        flushStandardStreams();
        cin.sync();
        cin = new stdiobuf(stdin);
        cout = new stdiobuf(stdout);
        cerr = new stdiobuf(stderr);
        clog = cerr.rdbuf();
    }
    cout.setf(unitbuf | stdiosync);
    cerr.setf(unitbuf | stdiosync);
    clog.setf(unitbuf | stdiosync);
    tieToOutput();
    cin.setf(skipws);
    Iostream_init::stdstatus = 2;
    stdioflush = [] {
        fflush(stdout);
        fflush(stderr);
    };
}
