// Shows a list of graphics, and is large enough for all of them. It may have children, too.
//
// List and context stay the program's, and must exist as long as the canvas may be painted.
//
// In an IViewPort with room to spare the drawing lies at the top, and the view port's color
// fillBackground fills the rest. With the style expandableViewWindow it lies at the bottom.
//
//   #include <iglist.hpp>
//   #include <igshapes.hpp>
//   IGEllipse circle({50, 50}, 40);
//   IGList picture;
//   picture.addAsLast(circle);
//   IGraphicListCanvas view(1, &frame, &frame);
//   view.setGraphicList(&picture);
#pragma once
#include "icanvas.hpp"

class IGList;
class IGraphicContext;
class IPaintHandler;

class IGraphicListCanvas : public ICanvas
{
public:
    using Style = IStyleOf<IGraphicListCanvas>;
    static constexpr Style defaultPaint{0, 0x1}; // without it a handler of the program's draws
    static constexpr Style classDefaultStyle{0x90000000, 0x1};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    IGraphicListCanvas(unsigned long id, IWindow* parent, IWindow* owner,
                       const IRectangle& initial = {}, const Style& style = defaultStyle());
    ~IGraphicListCanvas() override;

    virtual IGraphicListCanvas& setGraphicList(IGList* list);
    virtual IGList* graphicList() const { return list; }
    // Null to draw as the window does.
    virtual IGraphicListCanvas& setGraphicContext(IGraphicContext* context);
    virtual IGraphicContext* graphicContext() const { return context; }

    // Serves all canvases with the default paint style.
    static IPaintHandler& paintHandler();

    ISize calcMinimumSize() const override;

private:
    class PaintHandler;

    IGList* list = nullptr;
    IGraphicContext* context = nullptr;
};
