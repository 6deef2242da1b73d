// Shows an icon, with whatever is behind it where the icon is transparent.
//
//   IIconControl warning(1, &canvas, &canvas, ISystemPointerHandle::warning);
#pragma once
#include "ibmpctl.hpp"

class IIconControl : public IBitmapControl
{
public:
    using Style = IStyleOf<IIconControl>;
    static constexpr Style sizeToIcon{0x4, 0}; // each new icon gives the control its size
    static constexpr Style classDefaultStyle{0x80000000, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    IIconControl(unsigned long id, IWindow* parent, IWindow* owner, const IResourceId& icon,
                 const IRectangle& initial = {}, const Style& style = defaultStyle());
    IIconControl(unsigned long id, IWindow* parent, IWindow* owner, unsigned long iconId,
                 const IRectangle& initial = {}, const Style& style = defaultStyle());
    IIconControl(unsigned long id, IWindow* parent, IWindow* owner, const IPointerHandle& icon,
                 const IRectangle& initial = {}, const Style& style = defaultStyle());
    IIconControl(unsigned long id, IWindow* parent, IWindow* owner,
                 ISystemPointerHandle::Identifier icon, const IRectangle& initial = {},
                 const Style& style = defaultStyle());
    // Wrap an icon that exists, as in a dialog. It keeps the icon that the object showed last.
    IIconControl(unsigned long id, IWindow* parent);
    explicit IIconControl(const IWindowHandle& handle);
    ~IIconControl() override;

    virtual IIconControl& setIcon(const IPointerHandle& icon);
    virtual IIconControl& setIcon(const IResourceId& icon);
    virtual IIconControl& setIcon(unsigned long iconId);
    virtual IIconControl& setIcon(ISystemPointerHandle::Identifier icon);
    IPointerHandle icon() const { return shown; }

    // Nothing: what lies behind shows.
    IRectangle layoutRectangle() const override;

    ISize calcMinimumSize() const override;

private:
    friend class IIconControlPaintHandler;
    struct Picture;
    Picture picture() const;
    void wrapIcon();

    IPointerHandle shown;
    bool isSizedToIcon = false;
};
