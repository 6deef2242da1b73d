// A button for tool bars. It shows a bitmap, a text, or the text below the bitmap; both come from
// the resources with its id, unless the style says otherwise. Buttons of standard size are all
// alike.
//
// The information area of a frame takes its texts by the same ids: IInfoArea::setStringIdOffset()
// parts them.
//
// A style of the program's own begins with defaultStyle(): without its noPointerFocus a click takes
// the keyboard away from where the user works.
//
// The text has a small font of its own, whatever that of the tool bar is. Who enlarges the letters
// gives each button the font, too, and by setStandardTextWidth() the room for it.
//
//   #include <itbar.hpp>
//   IToolBar tools(1, &frame);
//   IToolBarButton print(11, &tools, &tools);
//   print.setText("Print");
//   tools.addAsLast(&print).setButtonView(IToolBar::textOnly); // of all its buttons
#pragma once
#include "icustbut.hpp"
#include "ireshndl.hpp"
#include "itbar.hpp"

class IResourceLibrary;

class IToolBarButton : public ICustomButton
{
public:
    using Style = IStyleOf<IToolBarButton>;
    static constexpr Style bitmapView{0, 0x004};
    static constexpr Style textView{0, 0x008};
    static constexpr Style bitmapAndTextView{0, 0x010};
    static constexpr Style bitmapFromId{0, 0x020};
    static constexpr Style textFromId{0, 0x040};
    static constexpr Style standardSize{0, 0x080};
    static constexpr Style noDragImage{0, 0x100};
    static constexpr Style classDefaultStyle{0x80000800, 0x0E4};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    IToolBarButton(unsigned long id, IWindow* parent, IWindow* owner,
                   const IRectangle& initial = {}, const Style& style = defaultStyle());
    ~IToolBarButton() override;

    virtual IToolBarButton& setView(IToolBar::ButtonView view);
    IToolBar::ButtonView view() const;
    Boolean isBitmapVisible() const;
    Boolean isTextVisible() const;
    Boolean isStandardSize() const;

    // Buttons of standard size make a larger bitmap smaller. One that the resources lack is
    // replaced by a plain picture; id 0 is no bitmap.
    virtual IToolBarButton& setBitmap(const IResourceId& bitmap);
    virtual IToolBarButton& setBitmap(const IBitmapHandle& bitmap);
    virtual IToolBarButton& setBitmap(unsigned long bitmapId);
    // For the time in which the button is latched.
    virtual IToolBarButton& setLatchedBitmap(const IResourceId& bitmap);
    virtual IToolBarButton& setLatchedBitmap(const IBitmapHandle& bitmap);
    virtual IToolBarButton& setLatchedBitmap(unsigned long bitmapId);
    IToolBarButton& setSecondBitmap(const IBitmapHandle& bitmap)
    {
        return setLatchedBitmap(bitmap);
    }
    IToolBarButton& setSecondBitmap(unsigned long bitmapId) { return setLatchedBitmap(bitmapId); }
    IToolBarButton& resetSecondBitmap() { return setLatchedBitmap(0UL); }
    IBitmapHandle bitmap() const;
    IBitmapHandle latchedBitmap() const;
    virtual ISize bitmapSize() const;

    // The colour of the bitmaps that lets the button's own show; black when there is none.
    virtual IToolBarButton& setTransparentColor(const IColor& color);
    virtual IToolBarButton& resetTransparentColor();
    virtual IColor transparentColor() const;
    virtual Boolean hasTransparentColor() const { return transparent.has_value(); }
    static IColor defaultTransparentColor();
    static void setDefaultTransparentColor(const IColor& color);
    static void resetDefaultTransparentColor();
    static Boolean hasDefaultTransparentColor();

    virtual IToolBarButton& enableBitmapDragImage(Boolean enable = true);
    virtual IToolBarButton& disableBitmapDragImage();
    IToolBarButton& enableDragImage(Boolean enable = true) { return enableBitmapDragImage(enable); }
    IToolBarButton& disableDragImage() { return disableBitmapDragImage(); }
    Boolean isBitmapDragImage() const;

    // What all buttons of standard size have room for, in pels. The end of a longer text is cut.
    static ISize standardBitmapSize();
    static void setStandardBitmapSize(const ISize& size);
    static unsigned long standardTextWidth();
    static void setStandardTextWidth(unsigned long width);
    static unsigned long standardTextLines();
    static void setStandardTextLines(unsigned long lines);

    IToolBarButton& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;

    ISize calcMinimumSize() const override;

private:
    friend class IToolBarButtonDrawHandler;

    // A bitmap may be finer than it is shown.
    struct Picture
    {
        IBitmapHandle bitmap;
        ISize size;
        bool isFromLibrary = false;
    };
    static Picture load(const IResourceLibrary& library, unsigned long id);
    static Picture load(const IResourceId& id);
    IToolBarButton& setPicture(Picture& picture, const Picture& newPicture);
    // As much of its size as there is room for, with its proportions.
    ISize shownSize(const Picture& picture) const;

    Picture normal, latched;
    std::optional<IColor> transparent;
};
