/*
 * Compiles a DIALOG entry into the bytes of a dialog template. compileDialog reads the frame's
 * title, place and options, then calls readItem until the closing brace; readItem finds the item's
 * word in itemWords for its class and first style bits. The take functions return true if they
 * consumed something, so that loops can accept options in whatever order they come. Parts are
 * gathered in writers of their own, as the output has another order than the source.
 */
#include "compile.h"
#include "platform/controls/button.h"
#include "platform/controls/combobox.h"
#include "platform/controls/entryfield.h"
#include "platform/controls/multilineedit.h"
#include "platform/controls/scrollbar.h"
#include "platform/controls/spinbutton.h"
#include "platform/controls/static.h"
#include "platform/window/frames.h"
#include "writer.h"

static constexpr Option frameFlags[] = {
    {"TITLEBAR", FCF_TITLEBAR},   {"SYSMENU", FCF_SYSMENU},       {"MINBUTTON", FCF_MINBUTTON},
    {"MAXBUTTON", FCF_MAXBUTTON}, {"HIDEBUTTON", FCF_HIDEBUTTON},
};
static constexpr Option frameStyles[] = {
    {"DLGBORDER", FS_DLGBORDER},
    {"BORDER", FS_BORDER},
    {"SIZEBORDER", FS_SIZEBORDER},
    {"VISIBLE", WS_VISIBLE},
};

// What the words for items stand for.
static constexpr struct ItemWord
{
    const char* word;
    // A windowClass of 0 makes readItem ask for CLASS. The style is what STYLE and the option
    // words add their bits to.
    uint32_t windowClass, style;
    bool showsPicture = false;
} itemWords[] = {
    {"TEXT", CLASS_STATIC, SS_TEXT | TEXT_MNEMONIC | TEXT_VCENTER},
    {"GROUPBOX", CLASS_STATIC, SS_GROUPBOX | TEXT_MNEMONIC},
    {"ICONITEM", CLASS_STATIC, SS_ICON, true},
    {"BITMAPITEM", CLASS_STATIC, SS_BITMAP, true},
    {"PUSHBUTTON", CLASS_BUTTON, BS_PUSHBUTTON},
    {"CHECKBOX", CLASS_BUTTON, BS_AUTOCHECKBOX},
    {"RADIO", CLASS_BUTTON, BS_AUTORADIOBUTTON},
    {"THREESTATE", CLASS_BUTTON, BS_AUTO3STATE},
    {"ENTRY", CLASS_ENTRYFIELD, ES_AUTOSCROLL | ES_MARGIN},
    {"MULTILINE", CLASS_MLE, MLS_WORDWRAP | MLS_BORDER | MLS_VSCROLL},
    {"LIST", CLASS_LISTBOX, 0},
    {"COMBO", CLASS_COMBOBOX, CBS_DROPDOWN},
    {"SPIN", CLASS_SPINBUTTON, SPBS_NUMERICONLY | SPBS_JUSTLEFT | SPBS_MASTER},
    {"TEXTSPIN", CLASS_SPINBUTTON, SPBS_JUSTLEFT | SPBS_MASTER},
    {"SCROLLBAR", CLASS_SCROLLBAR, SBS_HORZ},
    {"CONTROL", 0, 0},
};
static constexpr Option itemStyles[] = {
    {"TABSTOP", WS_TABSTOP},
    {"GROUP", WS_GROUP},
    {"DISABLED", WS_DISABLED},
    {"DEFAULT", BS_DEFAULT},
};

// What a push button shows in place of its text.
static constexpr Option facePictures[] = {{"BITMAP", BS_BITMAP}, {"ICON", BS_ICON}};

static void readPair(Script& script, Writer& writer)
{
    writer.put32(script.number(-0x8000, 0x7FFF));
    script.expect(",");
    writer.put32(script.number(-0x8000, 0x7FFF));
}

static void readPlace(Script& script, Writer& writer)
{
    script.expect("AT");
    readPair(script, writer);
    script.expect("SIZE");
    readPair(script, writer);
}

// The range takes signed and unsigned spellings: in takeStyle, -1 and 0xFFFFFFFF become the same
// 32 bits.
static int64_t anyNumber(Script& script) { return script.number(INT32_MIN, UINT32_MAX); }

// Bits are added and can't be cleared: STYLE 0 leaves the defaults of the item word in place.
static bool takeStyle(Script& script, uint32_t& style)
{
    const bool isStyle = script.take("STYLE");
    if (isStyle)
        style |= static_cast<uint32_t>(anyNumber(script));
    return isStyle;
}

// Its id, and a text or a number.
static bool takeParameter(Script& script, Writer& parameters)
{
    if (!script.take("PARAM"))
        return false;
    parameters.put32(script.id());
    Writer value;
    if (script.isText())
        value.putBytes(script.text() + '\0');
    else
        value.put32(anyNumber(script));
    parameters.putBlock(value.bytes());
    return true;
}

static bool takeControlData(Script& script, std::string& data)
{
    if (!script.take("CONTROLDATA"))
        return false;
    // The bytes stand without commas, and a second CONTROLDATA adds to the first. At the end of
    // the source number() throws, which ends a block that was left open.
    for (script.expect("{"); script.inBlock();)
        data += static_cast<char>(script.number(0, 0xFF));
    return true;
}

static const ItemWord& readItemWord(Script& script)
{
    for (const ItemWord& word : itemWords)
        if (script.take(word.word))
            return word;
    script.unexpected("an item, } or an option");
}

// The order is fixed up to SIZE, as in: PUSHBUTTON 5 "Go" BITMAP 7 AT 10, 20 SIZE 40, 12 TABSTOP.
// This gives id 5, picture 7 and a style of WS_VISIBLE, BS_PUSHBUTTON, BS_BITMAP and WS_TABSTOP.
// The options behind SIZE may be mixed.
static std::string readItem(Script& script)
{
    const ItemWord& word = readItemWord(script);
    const uint16_t id = script.id();
    uint16_t picture = word.showsPicture ? script.id() : 0;
    const std::string text = script.isText() ? script.text() : "";
    uint32_t style = WS_VISIBLE | word.style;
    // Check boxes and radio buttons share CLASS_BUTTON, so the style has to be compared too.
    const bool isPushButton = word.windowClass == CLASS_BUTTON && word.style == BS_PUSHBUTTON;
    if (isPushButton && takeOption(script, facePictures, style))
        picture = script.id();

    uint32_t windowClass = word.windowClass;
    std::string className;
    if (!windowClass) {
        script.expect("CLASS");
        if (script.isText())
            className = script.text();
        else
            windowClass = static_cast<uint32_t>(script.number(CLASS_FRAME, UINT32_MAX));
    }

    Writer place, parameters;
    std::string controlData;
    // One STYLE may stand ahead of AT; more of them may follow SIZE.
    takeStyle(script, style);
    readPlace(script, place);
    while (takeOption(script, itemStyles, style) || takeStyle(script, style) ||
           takeParameter(script, parameters) || takeControlData(script, controlData))
        ;

    Writer item;
    item.put32(windowClass);
    // A class number of 0 in the output tells that a name follows it.
    if (!windowClass)
        item.putText(className);
    item.put16(id);
    item.put32(style);
    item.putBytes(place.bytes());
    item.putText(text);
    item.put16(picture);
    item.putBlock(parameters.bytes());
    item.putBlock(controlData);
    return item.bytes();
}

std::string compileDialog(Script& script)
{
    const std::string title = script.isText() ? script.text() : "";
    Writer place, parameters;
    readPlace(script, place);
    // PIXELS has to stand right behind the place; among the options it would be a syntax error.
    const bool isInPels = script.take("PIXELS");
    uint32_t style = 0, flags = 0;
    while (takeOption(script, frameFlags, flags) || takeOption(script, frameStyles, style) ||
           takeStyle(script, style) || takeParameter(script, parameters))
        ;

    // The count precedes the items in the output but is known after them, so they wait here.
    Writer items;
    int itemCount = 0;
    for (script.expect("{"); script.inBlock(); ++itemCount)
        items.putBytes(readItem(script));

    Writer dialog;
    dialog.put32(style);
    dialog.put32(flags);
    dialog.put16(isInPels);
    dialog.putBytes(place.bytes());
    dialog.putText(title);
    dialog.putBlock(parameters.bytes());
    dialog.put16(itemCount);
    dialog.putBytes(items.bytes());
    return dialog.bytes();
}
