// The small frame of a tool bar that floats. Beside its title are two buttons: one pins it to the
// owner, so that it moves along, the other folds the tool bar. Closing the frame hides the tool
// bar.
#pragma once
#include "iframe.hpp"
#include "itbarbut.hpp"
#include "ititle.hpp"

class IToolBarFrame : public IFrameWindow
{
public:
    IToolBarFrame(unsigned long id, IFrameWindow* owner);
    ~IToolBarFrame() override;

    virtual IToolBarFrame& setTitle(const char* text);
    virtual IToolBarFrame& setTitle(const IResourceId& text);
    IString title() const { return titleWindow.text(); }

    // What the button would do next depends on it.
    IToolBarFrame& showExpanded(Boolean expanded);

private:
    friend class IToolBarFrameHandler;

    // Null before it is the client.
    IToolBar* toolBar() const { return dynamic_cast<IToolBar*>(client()); }

    ITitle titleWindow;
    IToolBarButton pinButton, foldButton;
};
