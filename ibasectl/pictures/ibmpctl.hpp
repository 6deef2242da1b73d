// Shows a bitmap, stretched over the whole control, and a text over it if there is one. In a cell
// of an IMultiCellCanvas that grows, an ISetCanvas around the control keeps the picture's
// proportions.
//
//   IBitmapControl folder(1, &canvas, &canvas, ISystemBitmapHandle::folder);
//
// It shows a bitmap's transparent colour, too. So such a picture is drawn on the ground first:
//
//   #include <igbitmap.hpp>
//   #include <igrafctx.hpp>
//   #include <igshapes.hpp>
//   IGBitmap logo("logo.gif");
//   const IRectangle all({}, logo.size());
//   IGraphicContext ground(logo.size());
//   ground.setDrawOperation(IGraphicBundle::fill).setFillColor(canvas.backgroundColor());
//   logo.setTransparentColor(IColor::white).drawOn(ground.draw(IGRectangle(all)));
//   IBitmapControl picture(2, &canvas, &canvas, IGBitmap(ground, all).handle());
#pragma once
#include "ireshndl.hpp"
#include "istattxt.hpp"

class IBitmapControl : public IStaticText
{
public:
    using Style = IStyleOf<IBitmapControl>;
    static constexpr Style sizeToBitmap{0x4, 0}; // each new bitmap gives the control its size
    static constexpr Style classDefaultStyle{0x80000000, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    IBitmapControl(unsigned long id, IWindow* parent, IWindow* owner, const IResourceId& bitmap,
                   const IRectangle& initial = {}, const Style& style = defaultStyle());
    IBitmapControl(unsigned long id, IWindow* parent, IWindow* owner, const IBitmapHandle& bitmap,
                   const IRectangle& initial = {}, const Style& style = defaultStyle());
    IBitmapControl(unsigned long id, IWindow* parent, IWindow* owner, unsigned long bitmapId,
                   const IRectangle& initial = {}, const Style& style = defaultStyle());
    IBitmapControl(unsigned long id, IWindow* parent, IWindow* owner,
                   ISystemBitmapHandle::Identifier bitmap, const IRectangle& initial = {},
                   const Style& style = defaultStyle());
    // Wrap a bitmap that exists, as in a dialog. It keeps the bitmap that the object showed last.
    IBitmapControl(unsigned long id, IWindow* parent);
    explicit IBitmapControl(const IWindowHandle& handle);
    ~IBitmapControl() override;

    // 0: nothing is shown.
    virtual IBitmapControl& setBitmap(const IBitmapHandle& bitmap);
    virtual IBitmapControl& setBitmap(const IResourceId& bitmap);
    virtual IBitmapControl& setBitmap(unsigned long bitmapId);
    virtual IBitmapControl& setBitmap(ISystemBitmapHandle::Identifier bitmap);
    IBitmapHandle bitmap() const { return shown; }

    // A button around the control takes over its font and background.
    IBitmapControl& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;
    // No text over the picture takes no room: a layout doesn't stretch a small one to a line's
    // height.
    ISize displaySize(const char* text = nullptr) const override;

protected:
    // Turn a window of another static kind into one that is painted here, and back. Taking answers
    // the picture that the window had.
    unsigned long takePicture();
    template <class PictureHandle>
    void returnPicture(const PictureHandle& picture);

private:
    void initialize(const IStyleBits& style);

    IBitmapHandle shown;
    bool isSizedToBitmap = false;
    bool isWrapped = false;
};
