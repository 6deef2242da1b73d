// The menu bar of a frame. It goes with its object, which is best a member of the frame.
//
// Where a control in the frame has the same letter as a menu, Alt with it leads to the control; to
// one on a notebook's page only while the user is in that page.
//
//   struct LetterWindow : IFrameWindow
//   {
//       LetterWindow() : IFrameWindow("Letter", 1)
//       {
//           menu.addText(10, "~Letter").addSubmenu(10);
//           menu.addText(11, "~Print...\tCtrl+P", 10).addSeparator(10).addText(12, "~Close", 10);
//       }
//       IMenuBar menu{this};
//   } window;
#pragma once
#include "imenu.hpp"

class IFrameWindow;

class IMenuBar : public IMenu
{
public:
    using Style = IStyleOf<IMenuBar>;
    static constexpr Style newMenuBar{0, 1}; // empty, in place of the one that the frame has
    // The one that there is, which stays when the object goes. There may be one object for it at a
    // time, so a frame that works on its menu while a dialog is open keeps one.
    static constexpr Style wrapExisting{0, 2};
    static constexpr Style classDefaultStyle = newMenuBar;
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    explicit IMenuBar(IFrameWindow* owner, const Style& style = defaultStyle());
    // From a resource, in place of the one that the frame has.
    IMenuBar(const IResourceId& menu, IFrameWindow* owner);
    ~IMenuBar() override;

    // Another menu from a resource takes the place of this one.
    virtual IMenuBar& setMenu(const IResourceId& menu);

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
};
