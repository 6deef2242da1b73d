/*
 * Lets the user choose a font by family, size and style, with a sample that follows the changes.
 * The dialog's items hold the current choice: choiceIn reads them into a FontChoice, show writes
 * one back, and preview passes the choice to the sample window as a font name. WinDefFontDlgProc
 * fills the dialog through start, previews on messages from items once isReady is set, and hands
 * choose to commonProcedure. choose measures the font that the sample window has, so the preview
 * must be up to date by then.
 */
#include "platform/controls/button.h"
#include "platform/controls/listbox.h"
#include "platform/dialogs/commondialog.h"
#include "platform/graphics/graphics.h"
#include <algorithm>
#include <stdlib.h>
#include <string.h>
#include <vector>

enum : int32_t { NORMAL_WEIGHT = 5, BOLD_WEIGHT = 7 };

struct FontChoice
{
    std::string family;
    double points = 10;
    uint16_t selection = 0; // FontSelection

    // As windows take it: in whole points, like the font that the program gets.
    std::string text() const
    {
        // Bold italic "Courier" at 10.5 points gives "10.Courier.Bold.Italic"; the fraction is cut
        // off, not rounded.
        std::string name = std::to_string(static_cast<int32_t>(points)) + "." + family;
        static constexpr struct
        {
            FontSelection bit;
            const char* word;
        } words[] = {{FONT_BOLD, ".Bold"},
                     {FONT_ITALIC, ".Italic"},
                     {FONT_UNDERSCORE, ".Underscore"},
                     {FONT_STRIKEOUT, ".Strikeout"}};
        for (const auto& [bit, word] : words)
            if (selection & bit)
                name += word;
        return name;
    }
};

struct FontDialogState
{
    FontChoice first; // to go back to
    // While start fills the items, their messages must not cause a preview: first isn't known yet,
    // and firstChoice may still need the font that the sample window began with.
    bool isReady = false;
};

static constexpr auto& recordOf = dialogRecord<FontDialogRecord>;

static constexpr struct
{
    FontDialogItem item;
    FontSelection bit;
} styleItems[] = {{FONTDLG_BOLD, FONT_BOLD},
                  {FONTDLG_ITALIC, FONT_ITALIC},
                  {FONTDLG_UNDERSCORE, FONT_UNDERSCORE},
                  {FONTDLG_STRIKEOUT, FONT_STRIKEOUT}};

// ---- The choice as the items show it

// What no item says is as in the beginning.
static FontChoice choiceIn(WindowHandle dialog)
{
    FontChoice choice = recordOf(dialog).state->first;
    const int32_t selected = selectedAfter(dialog, FONTDLG_FAMILIES);
    if (const std::string family = listText(dialog, FONTDLG_FAMILIES, selected); !family.empty())
        choice.family = family;
    // Text that is no number gives 0 and leaves the first size in force. 0.5 becomes 1, and 5000
    // becomes 999.
    if (const double points = atof(textOfItem(dialog, FONTDLG_SIZE).c_str()); points > 0)
        choice.points = std::clamp(points, 1.0, 999.0);
    // A style whose item is missing from the template keeps its bit from the first choice.
    for (const auto& [item, bit] : styleItems)
        if (WinWindowFromID(dialog, item)) {
            choice.selection &= ~bit;
            choice.selection |= tellItem(dialog, item, BM_QUERYCHECK) ? bit : 0;
        }
    return choice;
}

// Takes back and switches off what the family has no font for.
static void offerStyles(WindowHandle dialog)
{
    const FontChoice choice = choiceIn(dialog);
    uint16_t possible = choice.selection;
    // Gives up italic first and bold second. If a family has bold but no bold italic, a choice of
    // both ends as bold.
    for (const FontSelection bit : {FONT_ITALIC, FONT_BOLD})
        if (!hasFontFor(choice.family.c_str(), possible))
            possible &= ~bit;
    for (const auto& [item, bit] : styleItems) {
        tellItem(dialog, item, BM_SETCHECK, (possible & bit) != 0);
        // A style stays available if the family has a font for it together with the styles that
        // are still on.
        WinEnableWindow(WinWindowFromID(dialog, item),
                        hasFontFor(choice.family.c_str(), possible | bit));
    }
}

static void preview(WindowHandle dialog)
{
    // Must run before the choice is read, since it may take checks away.
    if (recordOf(dialog).flags & FNTS_NOSYNTHESIZEDFONTS)
        offerStyles(dialog);
    const std::string font = choiceIn(dialog).text();
    WinSetPresParam(WinWindowFromID(dialog, FONTDLG_PREVIEW), PP_FONT,
                    static_cast<uint32_t>(font.size() + 1), font.c_str());
}

static int32_t find(WindowHandle dialog, uint16_t list, const char* text)
{
    return static_cast<int32_t>(tellItem(dialog, list, LM_SEARCHSTRING, halves(0, LIST_FIRST),
                                         reinterpret_cast<MessageWord>(text)));
}

static void show(WindowHandle dialog, const FontChoice& choice)
{
    const int32_t family = find(dialog, FONTDLG_FAMILIES, choice.family.c_str());
    // A family that isn't offered gives a negative index, and the first in the list is selected
    // instead.
    tellItem(dialog, FONTDLG_FAMILIES, LM_SELECTITEM, std::max(family, 0), 1);
    char points[20];
    // "%g" writes 10 as "10", just as the usual sizes are spelled, and 10.5 as "10.5".
    snprintf(points, sizeof points, "%g", choice.points);
    if (const int32_t size = find(dialog, FONTDLG_SIZE, points); size >= 0)
        tellItem(dialog, FONTDLG_SIZE, LM_SELECTITEM, size, 1); // the arrow keys go on from there
    // Sets the text in any case, so that a size that the list lacks is shown, too.
    setTextOfItem(dialog, FONTDLG_SIZE, points);
    for (const auto& [item, bit] : styleItems)
        tellItem(dialog, item, BM_SETCHECK, (choice.selection & bit) != 0);
    // Called directly, because messages from the items cause no preview until start has finished.
    preview(dialog);
}

// ---- What is offered

static void offerFamilies(WindowHandle dialog, const FontDialogRecord& record)
{
    const SpaceHandle space = record.screen ? record.screen : record.printer;
    int32_t count = 0;
    // The first call has no room for fonts and so returns how many there are; the second fetches
    // them. A negative result, which means an error, leaves the list empty.
    count = GpiQueryFonts(space, 1, nullptr, &count, sizeof(FontMetrics), nullptr);
    std::vector<FontMetrics> fonts(std::max(count, 0));
    if (!fonts.empty())
        GpiQueryFonts(space, 1, nullptr, &count, sizeof(FontMetrics), fonts.data());

    std::vector<std::string> families;
    for (const FontMetrics& font : fonts) {
        const bool isFixed = font.fsType & FONT_TYPE_FIXED;
        const bool isOutline = font.fsDefn & FONT_DEFN_OUTLINE;
        // Each flag only leaves fonts out, so asking for both fixed and proportional ones leaves
        // none. strnlen copes with a name that fills its array without a zero at the end.
        if (!(record.flags & FNTS_FIXEDWIDTHONLY && !isFixed) &&
            !(record.flags & FNTS_PROPORTIONALONLY && isFixed) &&
            !(record.flags & FNTS_VECTORONLY && !isOutline) &&
            !(record.flags & FNTS_BITMAPONLY && isOutline))
            families.emplace_back(font.szFacename,
                                  strnlen(font.szFacename, sizeof font.szFacename));
    }
    // A family has several fonts, such as its bold one, and would appear once for each. unique
    // removes only equal neighbours, so the names must be sorted first.
    std::ranges::sort(families);
    families.erase(std::unique(families.begin(), families.end()), families.end());
    for (const std::string& family : families)
        addText(dialog, FONTDLG_FAMILIES, family);
}

static void offerSizes(WindowHandle dialog, const char* sizes)
{
    // A copy, because strtok writes zeros into the text that it splits. It also remembers its
    // place between calls, so nothing called in the loop may use strtok.
    std::string all = sizes ? sizes : "8 9 10 11 12 14 16 18 20 24 28 36 48 72";
    for (char* size = strtok(all.data(), " "); size; size = strtok(nullptr, " "))
        addText(dialog, FONTDLG_SIZE, size);
}

static bool queryPreviewFont(WindowHandle dialog, FontMetrics& metrics)
{
    // The space is borrowed from the window and must be released, whether the query succeeds or
    // not.
    const SpaceHandle space = WinGetPS(WinWindowFromID(dialog, FONTDLG_PREVIEW));
    const bool isKnown = GpiQueryFontMetrics(space, sizeof metrics, &metrics);
    WinReleasePS(space);
    return isKnown;
}

// What the caller says, else the font of windows, which the preview still has.
static FontChoice firstChoice(WindowHandle dialog)
{
    const FontDialogRecord& record = recordOf(dialog);
    FontChoice first;
    FontMetrics usual{};
    // The buffer's size bounds the reading, so the family need not end with a zero.
    if (record.family && *record.family)
        first.family.assign(record.family, strnlen(record.family, record.familySize));
    else if (queryPreviewFont(dialog, usual))
        first = {usual.szFacename, usual.sNominalPointSize / 10.0};
    // The size is fixed-point with 16 bits of fraction: 688128 / 65536 = 10.5. Zero leaves the
    // size found above.
    if (record.pointSize)
        first.points = record.pointSize / 65536.0;
    if (record.flags & FNTS_INITFROMFATTRS)
        first.selection = record.attributes.fsSelection;
    return first;
}

static void start(WindowHandle dialog)
{
    FontDialogRecord& record = recordOf(dialog);
    record.state = new FontDialogState;
    offerFamilies(dialog, record);
    offerSizes(dialog, record.sizes);
    setTextOfItem(dialog, FONTDLG_PREVIEW,
                  record.preview ? record.preview : "The quick brown fox jumps over the lazy dog");
    showItem(dialog, FONTDLG_RESET, record.flags & FNTS_RESETBUTTON);
    showItem(dialog, FONTDLG_APPLY, record.flags & SDF_APPLYBUTTON);
    showItem(dialog, FONTDLG_HELP, record.flags & SDF_HELPBUTTON);

    // The lists must be filled by now, because show searches them. firstChoice must come before
    // show, which changes the sample's font.
    record.state->first = firstChoice(dialog);
    show(dialog, record.state->first);
    record.state->isReady = true;
}

// ---- The end

static void copyName(char* to, size_t size, const std::string& name)
{
    // Clears the whole buffer and copies at most size - 1 characters, so a zero always ends the
    // name: "Courier" in 4 bytes becomes "Cou". The size must not be 0.
    memset(to, 0, size);
    name.copy(to, size - 1);
}

static bool choose(WindowHandle dialog)
{
    FontDialogRecord& record = recordOf(dialog);
    const FontChoice choice = choiceIn(dialog);
    const std::string font = choice.text();
    if (record.family && record.familySize)
        copyName(record.family, record.familySize, choice.family);
    // Both keep the fraction that the font's name drops: 10.5 points become 688128 here and 105
    // tenths below.
    record.pointSize = static_cast<Fixed>(choice.points * 65536);
    record.nominalPointSize = static_cast<int16_t>(choice.points * 10);
    record.weight = choice.selection & FONT_BOLD ? BOLD_WEIGHT : NORMAL_WEIGHT;
    // The screen goes first when the caller gave both, as in offerFamilies.
    record.chosen = record.screen ? FNTF_SCREENFONTSELECTED : FNTF_PRINTERFONTSELECTED;

    FontAttributes& attributes = record.attributes;
    copyName(attributes.szFacename, sizeof attributes.szFacename, choice.family);
    attributes.fsSelection = choice.selection;
    attributes.fsFontUse = FONT_USE_OUTLINE | FONT_USE_TRANSFORMABLE;
    attributes.lMatch = 0;

    FontMetrics metrics{}; // as the preview has it
    // If the query fails, the record keeps the measures it had. The sample is set in whole points,
    // so for 10.5 points these are the measures of 10.
    if (queryPreviewFont(dialog, metrics)) {
        record.emHeight = metrics.lEmHeight;
        record.xHeight = metrics.lXHeight;
        record.externalLeading = metrics.lExternalLeading;
        attributes.lMaxBaselineExt = metrics.lMaxBaselineExt;
        attributes.lAveCharWidth = metrics.lAveCharWidth;
    }
    // Whatever the items show makes a valid choice, so OK is never refused here.
    return true;
}

static void obey(WindowHandle dialog, uint32_t command)
{
    if (command == FONTDLG_RESET)
        show(dialog, recordOf(dialog).state->first);
    if (command == FONTDLG_APPLY) {
        // The record has to be filled before the message goes out, since the program reads the
        // choice from there.
        choose(dialog);
        WinSendMsg(dialog, FNTM_APPLY, 0, 0);
    }
}

MessageWord WinDefFontDlgProc(WindowHandle dialog, uint32_t message, MessageWord p1, MessageWord p2)
{
    switch (message) {
    case WM_INITDLG:
        start(dialog);
        break;
    case WM_CONTROL:
        // Enter or a double click on a family counts as OK. Other messages from items may mean a
        // changed choice and refresh the sample; the state is null until start has made it.
        if (p1 == halves(FONTDLG_FAMILIES, LN_ENTER))
            WinPostMsg(dialog, WM_COMMAND, DIALOG_OK, 0);
        else if (const FontDialogState* state = recordOf(dialog).state; state && state->isReady)
            preview(dialog);
        return 0;
    case WM_COMMAND:
        obey(dialog, lowHalf(p1));
        break;
    }
    return commonProcedure<FontDialogRecord>(dialog, message, p1, p2, choose, FONTDLG_HELP);
}

MessageWord WinFontDlg(WindowHandle parent, WindowHandle owner, FontDialogRecord* record)
{
    // Without a screen or printer space there are no fonts to offer, so the call is refused.
    if (!record || record->size != sizeof *record || (!record->screen && !record->printer))
        return 0;
    return showDialog(parent, owner, *record, WinDefFontDlgProc, 2);
}
