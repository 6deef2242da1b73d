// The base of the windows that place other windows. A canvas knows how much room its children need,
// and lays them out when that changes; the classes derived from it decide how.
//
// The children may be frames, and the canvas asks for their room too, wherever the user moves them.
// That can push what lies below the canvas out of a small window; setMinimumSize() prevents it.
//
// What a canvas needs for new controls it tells the one around it when it is painted. A dialog that
// grows by them at once asks the inner canvas for its minimumSize() first, and then the outer one.
//
// Keys move the focus among the children as in a dialog, also into canvases inside a canvas. Their
// order is that in which the children were made, wherever these lie. The children's commands go on
// to the canvas's owner. A canvas is a tab stop while it holds one: a class that uses keys itself
// overrides isTabStop(), as enableTabStop() doesn't last. Each canvas begins a group: the arrow
// keys go through tiles of a class of your own that calls disableGroup() in its constructor.
//
// A letter that no control takes presses the button that has it, also without the Alt key. So a
// drawing that keeps the keyboard when it is clicked, as on the page of a notebook, gives it back
// to the field where the user types: field.setFocus() on IMouseClickEvent::up.
//
// A layout that goes by the canvas's own size, as one from the top downwards or in rows that fill
// it, has to follow that, too: where the flags have sizeChanged, its setLayoutChanged() adds
// layoutNeeded | layoutWhenVisible.
//
//   struct Steps : ICanvas // from the lower left corner upwards
//   {
//       using ICanvas::ICanvas;
//       ICanvas& layout() override
//       {
//           if (!isLayoutChanged(layoutNeeded))
//               return *this;
//           IPoint corner;
//           place([&](IWindowPosBuffer& places) {
//               ChildCursor child(*this);
//               for (child.setToFirst(); child.isValid(); child.setToNext())
//                   if (IWindow* window = windowWithHandle(childAt(child))) {
//                       const IRectangle area(corner, window->minimumSize());
//                       places.moveSizeTo(window, area);
//                       corner = area.topRight();
//                   }
//           });
//           const bool isNew = layoutSize() != ISize(corner);
//           return setLayoutSize(corner).setLayoutChanged(isNew ? minimumSizeChanged : 0);
//       }
//       ICanvas& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override
//       {
//           return ICanvas::setLayoutChanged(withLayoutFor(flags), flagsToClear);
//       }
//   };
#pragma once
#include "icontrol.hpp"
#include "iwposbuf.hpp"
#include <functional>
#include <optional>

class ICanvas : public IControl
{
public:
    using Style = IStyleOf<ICanvas>;
    static constexpr Style classDefaultStyle{0x80000000, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    ICanvas(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
            const Style& style = defaultStyle());
    ~ICanvas() override;

    // With layoutNeeded the children are placed anew before the canvas is painted or shown next;
    // with layoutWhenVisible as well, soon.
    ICanvas& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;

    // Whether any child is one. A control of your own, derived from this class and without such
    // children, gets focus and keys when it answers true.
    Boolean isTabStop() const override;
    IWindowHandle defaultPushButton() const override;
    // The one that the enclosing frame keeps.
    IWindowHandle frameDefaultButton() const;
    IWindowHandle matchForMnemonic(unsigned short character) const override;
    enum ColorArea { background };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    ICanvas& setColor(ColorArea area, const IColor& color);
    IColor backgroundColor() const override;

    ISize calcMinimumSize() const override;
    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;

protected:
    // For derived classes, which initialize the window when all is ready for its first events.
    ICanvas();
    void initialize(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                    const IStyleBits& style);
    // The same with the bits of the window's style. Extended ones are set before; these don't
    // count.
    void initialize(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                    unsigned long style, unsigned long extendedStyle);

    // Places the children if that is needed. This one leaves them where they are.
    virtual ICanvas& layout();
    // The same. False when somebody who heard of it has deleted the canvas.
    bool survivesLayout();
    // Lays out what has changed in the canvas and in those inside it: one that got new controls
    // tells only then what it needs. True when nothing is left.
    static bool settle(ICanvas& canvas);
    // Lays the canvas out and answers its background, or nothing when it has gone over that.
    std::optional<IColor> readyToPaint();
    // What every layout begins with. The answer takes the children's places and is then applied.
    virtual IWindowPosBuffer prepareChildrenForLayout();

    // While a layout runs, the children tell of changes that it makes itself. Whoever is asked or
    // hears of something meanwhile may delete the canvas; then the layout is over.
    class RunningLayout
    {
    public:
        explicit RunningLayout(ICanvas& canvas) : canvas(&canvas), window(canvas.handle())
        {
            ++canvas.layoutDepth;
        }
        ~RunningLayout()
        {
            if (!isOver())
                --canvas->layoutDepth;
        }
        RunningLayout(const RunningLayout&) = delete;
        RunningLayout& operator=(const RunningLayout&) = delete;
        bool isOver() const { return windowWithHandle(window, true) != canvas; }

    private:
        ICanvas* const canvas;
        const IWindowHandle window;
    };
    // The flags with a child's new minimum size turned into a layout, unless one runs.
    unsigned long withLayoutFor(unsigned long flags) const;
    // The same for a child that is new since the latest layout.
    unsigned long withLayoutForNewChild(unsigned long flags) const;
    // Moves the children all at once, and paints them afterwards.
    void place(const std::function<void(IWindowPosBuffer& places)>& putChildren);

    // What the latest layout found, and what it needed.
    unsigned long numberOfChildren() const { return childCount; }
    ISize layoutSize() const { return neededSize; }
    ICanvas& setLayoutSize(const ISize& size) { return neededSize = size, *this; }
    // Whether the children's order is that of their creation.
    Boolean areChildrenOrdered() const { return isOrdered; }
    // For canvases that put each child into its place among the others themselves.
    void keepChildrenOrder() { isOrdered = true; }

private:
    friend class ICanvasHandler;

    void askForLayout();
    void tellCanvasesAround();
    void layOutInner() const;
    void proposeDefaultButton();

    ISize neededSize;
    unsigned long childCount = 0;
    unsigned layoutDepth = 0;
    bool isOrdered;
    bool isSettled = false;           // with all canvases inside it
    bool isLayoutAsked = false;       // by painting all
    bool paintsBehindChildren = true; // the next time
};
