// A push button with a bitmap or an icon. The graphic lies on the button as a control of its own,
// which follows the button's size and its being pressed; or the button draws it itself.
//
//   const ISystemBitmapHandle picture(ISystemBitmapHandle::folder);
//   IGraphicPushButton folder(11, &canvas, &canvas, picture);
#pragma once
#include "ipushbut.hpp"
#include "ireshndl.hpp"
#include <memory>

struct ICaller;
class IIconControl;

class IGraphicPushButton : public IPushButton
{
public:
    using Style = IStyleOf<IGraphicPushButton>;
    static constexpr Style drawnByButton{0x0080, 0};
    static constexpr Style classDefaultStyle{0x80000000, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    IGraphicPushButton(unsigned long id, IWindow* parent, IWindow* owner, unsigned long bitmapId,
                       const IRectangle& initial = {}, const Style& style = defaultStyle());
    IGraphicPushButton(unsigned long id, IWindow* parent, IWindow* owner,
                       const IResourceId& graphic, const IRectangle& initial = {},
                       const Style& style = defaultStyle());
    IGraphicPushButton(unsigned long id, IWindow* parent, IWindow* owner,
                       const IBitmapHandle& bitmap, const IRectangle& initial = {},
                       const Style& style = defaultStyle());
    IGraphicPushButton(unsigned long id, IWindow* parent, IWindow* owner,
                       const IPointerHandle& icon, const IRectangle& initial = {},
                       const Style& style = defaultStyle());
    // Wrap a button that exists, as in a dialog. It keeps the graphic that the object showed last.
    IGraphicPushButton(unsigned long id, IWindow* parent);
    explicit IGraphicPushButton(const IWindowHandle& handle);
    ~IGraphicPushButton() override;

    virtual IGraphicPushButton& setGraphic(const IBitmapHandle& bitmap);
    virtual IGraphicPushButton& setGraphic(const IPointerHandle& icon);
    // A bitmap, or else an icon.
    virtual IGraphicPushButton& setGraphic(const IResourceId& graphic);
    virtual IGraphicPushButton& setGraphic(unsigned long graphicId);
    Boolean isIcon() const { return hasIcon; }
    IBitmapHandle bitmap() const;
    IPointerHandle icon() const;

    virtual IGraphicPushButton& enableDrawnByButton(Boolean enable = true);
    virtual IGraphicPushButton& disableDrawnByButton();
    Boolean isDrawnByButton() const { return drawsItself; }

    IIconControl* graphicControl() const { return graphic.get(); }
    IGraphicPushButton& setMargin(const ISize& margin);
    ISize margin() const { return edge; }

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;

private:
    friend class IGraphicButtonHandler;
    friend class IGraphicButtonResizeHandler;

    template <class Graphic>
    void start(const Graphic& graphic, const IRectangle& initial, const IStyleBits& style);
    void wrapGraphic(const ICaller& caller);
    void addHandlers();
    void placeGraphic(const ISize& buttonSize);
    void showPressed(Boolean pressed);
    // Has the window class draw the graphic, or nothing on the button's face.
    void setControlData(const IHandle& graphic, unsigned long kind);
    void giveGraphicToFace();
    void showGraphic();

    std::unique_ptr<IIconControl> graphic;
    ISize edge{3, 3};
    bool drawsItself = false;
    bool isWrapped = false;
    bool hasIcon = false;
};
