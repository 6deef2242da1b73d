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

// Where the characters are.
class Line
{
public:
    Line(WindowHandle window, SpaceHandle space);

    int32_t width(size_t from, size_t to) const;
    // A cursor behind the text may stand in the edge.
    int32_t room() const { return widthOf(area); }
    int32_t xOf(size_t position) const;
    size_t positionAt(int32_t x) const;
    // The first character with which the line still reaches up to the position.
    size_t firstShowing(size_t position) const;

    int32_t left() const { return start; }
    // From the first visible character to behind the last one, as they are shown.
    std::string shown() const;
    std::vector<Span> spans(size_t from, size_t to) const;

    const PelRect area;

private:
    std::string part(size_t from, size_t to) const;
    size_t mostBytes() const;
    std::optional<OrderedLine> orderedPart(size_t from, size_t to) const;
    void order();
    size_t orderedPositionAt(int32_t x) const;

    const EntryField& field;
    const SpaceHandle space;
    const bool isUnreadable;
    const uint32_t bidi;
    int32_t start; // of the first visible character
    std::optional<OrderedLine> ordered;
    size_t last = 0; // behind the visible characters, when they are ordered
};

void paint(WindowHandle window);
void useRoom(WindowHandle window);
bool fits(WindowHandle window); // the whole text, also in a field that has no size yet

}
