// Holds the tool bars at one side of a frame. It is an extension of the frame, made for the first
// tool bar there and gone with the last.
#pragma once
#include "iframext.hpp"
#include "isetcv.hpp"

class IFrameWindow;

class IToolBarContainer : public ISetCanvas
{
public:
    using Style = IStyleOf<IToolBarContainer>;
    static constexpr Style classDefaultStyle{0x80000000, 0x804};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    // A location is an IFrameExtension::Location beside the client.
    IToolBarContainer(unsigned long id, IFrameWindow* frame, unsigned long location,
                      const Style& style = defaultStyle());
    ~IToolBarContainer() override;

    // The one at that side of the frame, or null.
    static IToolBarContainer* containerAt(IFrameWindow* frame, unsigned long location);

    // Moves all its tool bars to another side.
    virtual IToolBarContainer& setExtensionLocation(unsigned long location);
    IToolBarContainer& setPosition(unsigned long location)
    {
        return setExtensionLocation(location);
    }
    IFrameExtension::Location extensionLocation() const { return side; }

    IToolBarContainer& setLayoutChanged(unsigned long flags,
                                        unsigned long flagsToClear = 0) override;

private:
    void lieAt(IFrameExtension::Location location);

    IFrameExtension::Location side;
};
