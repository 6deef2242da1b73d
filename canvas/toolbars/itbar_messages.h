// What tool bars and the windows in them tell each other.
#pragma once

enum ToolBarMessage : unsigned long {
    TBM_SHOWBITMAP = 0xFFE7, // the view: bitmap, text or both
    TBM_SHOWTEXT,
    TBM_SHOWBOTH,
    TBM_QUERYBITMAP, // whether it shows
    TBM_QUERYTEXT,
    TBM_REQUEST = 0xFFED // a ToolBarRequest and what it needs
};

// The buttons in the title of a floating tool bar.
enum ToolBarFrameButton : unsigned long { TBF_PIN = 0x7102, TBF_FOLD = 0x7105 };

enum ToolBarRequest : unsigned long {
    TBR_HIDE = 1,
    TBR_SETLOCATION, // without going there
    TBR_ALLOWDRAG = 4,
    TBR_MOVE,     // to a location
    TBR_GOBEHIND, // a window at the same side, or 0: behind all, and start a row
    TBR_ISMEMBER, // 1: a tool bar, or a button of one
    TBR_GOBEFORE, // an IToolBar at the same side
};
