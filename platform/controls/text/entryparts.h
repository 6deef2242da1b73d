// What the files of the entry field share.
#pragma once
#include "platform/controls/entryfield.h"
#include "platform/controls/text/orderedline.h"
#include "platform/controls/text/textfield.h"
#include <optional>

namespace entry {

struct EntryField : TextField
{
    EntryField() : TextField(ES_READONLY, EntryData{}.limit) {}

    size_t first = 0; // visible character

    void showCursor(WindowHandle window) override;
    size_t positionAt(WindowHandle window, PelPoint point) override;
    bool useKey(WindowHandle window, const KeyStroke& stroke) override;
    bool replaceSelection(WindowHandle window, std::string_view added,
                          bool isTyped = false) override;
    void replaceAll(WindowHandle window, std::string text) override;
    std::string copied(WindowHandle window) override;
    bool isHidden(WindowHandle window) const override { return hasStyle(window, ES_UNREADABLE); }
};

inline EntryField& fieldOf(WindowHandle window) { return dataOf<EntryField>(window); }

// Where the characters are. Where letters take their places from their neighbours, the whole line
// is laid out and moves behind the field; else only what is in sight is measured.
class Line
{
public:
    Line(WindowHandle window, SpaceHandle space);

    int32_t width(size_t from, size_t to) const;
    // A cursor behind the text may stand in the edge.
    int32_t room() const { return widthOf(area); }
    int32_t xOf(size_t position) const;
    size_t positionAt(int32_t x) const;
    // The first character in sight when a cursor is to be seen, too, and when no room is to be left
    // behind the text.
    size_t firstWith(size_t cursor) const;
    size_t firstWithoutGap() const;

    // Of the text that is drawn, as it is shown.
    int32_t left() const { return start; }
    std::string shown() const;
    std::vector<Span> spans(size_t from, size_t to) const;

    const PelRect area;

private:
    std::string part(size_t from, size_t to) const;
    size_t firstReaching(size_t position) const;
    int32_t startOfText(WindowHandle window) const;

    const EntryField& field;
    const SpaceHandle space;
    const bool isUnreadable;
    std::optional<OrderedLine> ordered;
    const int32_t start; // of the first visible character, or of the ordered line
};

void paint(WindowHandle window);
void useRoom(WindowHandle window);
bool fits(WindowHandle window); // the whole text, also in a field that has no size yet

}
