// The pictures that the user-interface library brings, by their ids. Programs load them, too, so
// the ids stay. A button whose id is that of a picture shows it, with its text.
#pragma once

namespace LibraryPicture {
enum Id : unsigned long {
    firstId = 0x7000, // programs have ids below

    plain = 0x7101, // for what has no picture of its own
    pinned = 0x7102,
    loose = 0x7103,
    unfold = 0x7106,
    fold = 0x7107,
    systemMenu = 0x7111,
    fastForward = 0x7113,
    rewind = 0x7114,
    record = 0x7115,
    pause = 0x7116,
    softer = 0x7117,
    louder = 0x7118,
    stop = 0x7119,
    stepForward = 0x711A,
    stepBackward = 0x711B,
    mute = 0x711C,
    disc = 0x711D,  // the first of six
    sound = 0x7123, // the first of six
    play = 0x7129,  // the first of five
    eject = 0x712E,
    previousTrack = 0x712F,
    nextTrack = 0x7130,
};
}

// For a tool bar that is dragged, the first of four: at the top, the bottom, the left, the right.
namespace LibraryPointer {
enum Id : unsigned long {
    besideToolBar = 357,
    atSide = 361,

    dragged = 0x7112,
};
}
