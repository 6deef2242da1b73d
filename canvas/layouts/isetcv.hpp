// Arranges its children in rows or columns, called decks, each child at its minimum size. With a
// text it is a group box around them.
//
// Texts, fields and buttons have different heights: setAlignment(ISetCanvas::centerLeft) makes them
// stand on one line.
//
// A set lies at the top of a cell that is higher than itself: three fields for a date stand above
// the other fields of a row with a button. In an IMultiCellCanvas of their own, whose row is
// expandable, they are on one line with those.
//
// A hidden child keeps its room. setMinimumSize({0, 0}) gives it to the others but for the pad, and
// resetMinimumSize() takes it back.
//
//   #include <ipushbut.hpp>
//   ISetCanvas row(1, &frame, &frame);
//   IPushButton ok(2, &row, &row), cancel(3, &row, &row);
//   row.setPackType(ISetCanvas::expanded).setPad({10, 0});
#pragma once
#include "icanvas.hpp"
#include <vector>

class IResourceId;
class ISetLayout;
struct ISetItem;

class ISetCanvas : public ICanvas
{
public:
    using Style = IStyleOf<ISetCanvas>;
    static constexpr Style horizontalDecks{0, 0x001};
    static constexpr Style verticalDecks{0, 0x002};
    static constexpr Style packTight{0, 0x004};
    static constexpr Style packEven{0, 0x008};
    static constexpr Style packExpanded{0, 0x010};
    static constexpr Style leftAlign{0, 0x020};
    static constexpr Style rightAlign{0, 0x040};
    static constexpr Style centerAlign{0, 0x080};
    static constexpr Style topAlign{0, 0x100};
    static constexpr Style bottomAlign{0, 0x200};
    static constexpr Style centerVerticalAlign{0, 0x400};
    static constexpr Style decksByGroup{0,
                                        0x800}; // a deck begins at each child that starts a group
    static constexpr Style classDefaultStyle{0x80000000, 0x125};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    static const INotificationId deckOrientationId, textId;

    ISetCanvas(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
               const Style& style = defaultStyle());
    ~ISetCanvas() override;

    enum DeckOrientation { horizontal, vertical };
    virtual ISetCanvas& setDeckOrientation(DeckOrientation orientation);
    DeckOrientation deckOrientation() const;
    Boolean hasStyleDecksVertical() const { return deckOrientation() == vertical; }
    // The children are shared out evenly among the decks.
    virtual ISetCanvas& setDeckCount(unsigned long decks);
    unsigned long deckCount() const { return decks; }

    enum PackType {
        tight,   // one child after another
        even,    // the children of all decks line up
        expanded // every child gets the size of the largest
    };
    virtual ISetCanvas& setPackType(PackType type);
    PackType packType() const;

    // Within decks and cells, never of the whole set.
    enum Alignment {
        topLeft,
        topCenter,
        topRight,
        centerLeft,
        centerCenter,
        centerRight,
        bottomLeft,
        bottomCenter,
        bottomRight
    };
    virtual ISetCanvas& setAlignment(Alignment alignment);
    Alignment alignment() const;

    // Around all children, and between neighbours: in a new canvas as wide as a character and half
    // as high. With a pad of -1 neighbours share an edge.
    virtual ISetCanvas& setMargin(const ISize& margin);
    ISize margin() const { return edge; }
    virtual ISetCanvas& setPad(const ISize& pad);
    ISize pad() const { return gap; }
    // More room before a child that starts a group.
    virtual ISetCanvas& setGroupPad(unsigned long pad);
    unsigned long groupPad() const { return groupGap; }

    virtual ISetCanvas& setText(const char* text);
    virtual ISetCanvas& setText(const IResourceId& text);
    virtual IString text() const;

    enum ColorArea { background };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    ISetCanvas& setColor(ColorArea area, const IColor& color);

    ISetCanvas& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;

protected:
    ISetCanvas& layout() override;
    // Widens the size that the layout needs to that of the text.
    virtual void expandForText();

private:
    friend class ISetCanvasResizeHandler;

    ISetCanvas& changeLook(unsigned long newExtendedStyle);
    ISetLayout arrange(std::vector<ISetItem> items, long textLine) const;

    unsigned long decks = 1;
    unsigned long groupGap = 0;
    ISize edge, gap;
    long layoutHeight = 0; // that the children are placed for
};
