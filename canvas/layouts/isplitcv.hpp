// Divides its area among its children, side by side or one above the other. The user moves the bars
// between them.
//
// The children lie in the order of their creation.
//
// A bar is two dark lines with grey between them. One thin light line, with the same place to grab:
//
//   ISplitCanvas parts(1, &frame, &frame);
//   parts.setSplitBarEdgeColor(parts.backgroundColor());
//   parts.setSplitBarThickness(ISplitCanvas::edge, 2);
//   parts.setSplitBarThickness(ISplitCanvas::middle, 1);
//
// A hidden child leaves its part of the area empty; a share of 0 gives its room to the others. Who
// brings it back sets the shares of all: those of the others count pels once the user has moved a
// bar, and 25 beside them is next to nothing.
//
// It asks for no room itself: in a set canvas it needs a setMinimumSize(), and a window that is to
// show all of it at first goes by the minimumSize() of the children.
//
//   #include <ilistbox.hpp>
//   #include <imle.hpp>
//   IListBox list(2, &parts, &parts);
//   IMultiLineEdit text(3, &parts, &parts);
//   parts.setSplitWindowPercentage(&list, 30).setSplitWindowPercentage(&text, 70);
#pragma once
#include "icanvas.hpp"
#include "icolor.hpp"
#include "ikeysset.hpp"

class ISplitCanvas : public ICanvas
{
public:
    using Style = IStyleOf<ISplitCanvas>;
    static constexpr Style verticalSplit{0, 0x1}; // side by side
    static constexpr Style horizontalSplit{0, 0x2};
    static constexpr Style noSplitBars{0, 0x4};
    static constexpr Style classDefaultStyle{0x80000000, 0x1};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    static const INotificationId orientationId;

    ISplitCanvas(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
                 const Style& style = defaultStyle());
    ~ISplitCanvas() override;

    enum class Orientation { horizontalSplit, verticalSplit };
    virtual ISplitCanvas& setOrientation(Orientation orientation);
    Orientation orientation() const;

    // How much of the area a child gets, as a share of what all of them have. One without a value
    // gets the average of the others. Once the user has moved a bar, the values are pels: what is
    // to last until the program runs again is adjustedSplitWindowPercentage().
    virtual ISplitCanvas& setSplitWindowPercentage(IWindow* child, unsigned long value);
    unsigned long splitWindowPercentage(IWindow* child) const;
    // For the next layout, and only for a child that has a value.
    ISplitCanvas& storeSplitWindowValue(IWindow* child, unsigned long value);
    // In percent.
    unsigned long adjustedSplitWindowPercentage(IWindow* child);

    // A bar has a middle between two edges.
    enum SplitBarArea { edge, middle };
    virtual ISplitCanvas& setSplitBarThickness(SplitBarArea area, unsigned long thickness);
    unsigned long splitBarThickness(SplitBarArea area) const
    {
        return area ? middleThickness : edgeThickness;
    }
    virtual IColor splitBarEdgeColor() const { return edgeColor; }
    virtual IColor splitBarMiddleColor() const { return middleColor; }
    virtual ISplitCanvas& setSplitBarEdgeColor(const IColor& color);
    virtual ISplitCanvas& setSplitBarMiddleColor(const IColor& color);
    virtual ISplitCanvas& resetSplitBarEdgeColor();
    virtual ISplitCanvas& resetSplitBarMiddleColor();
    using ICanvas::color, ICanvas::setColor;
    IColor color(SplitBarArea area) const;
    ISplitCanvas& setColor(SplitBarArea area, const IColor& color);

    ISplitCanvas& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;

protected:
    ISplitCanvas& layout() override;

private:
    friend class ISplitCanvasHandler;

    struct Share
    {
        unsigned long window;
        unsigned long value;
        unsigned long percent = 0;
    };
    using Children = std::vector<IWindow*>;

    Children children() const; // in the order of their creation
    Share* shareOf(const IWindow& child);
    void setValue(const IWindow& child, unsigned long value);
    void adjustShares();
    std::vector<long> divide(long length, const Children& children) const;
    long barThickness() const;

    IKeySortedSet<Share, &Share::window> shares;
    unsigned long edgeThickness, middleThickness;
    IColor edgeColor = IColor::darkGray, middleColor = IColor::paleGray;
};
