// A window that a frame places beside its title bar, its menu bar or its client, with a line in
// between. Extensions in the same place lie one inside the other, the first at the edge.
#pragma once
#include "iguihndl.hpp"
#include "ilnseq.hpp"
#include "irect.hpp"

class IWindow;
class IWindowPosRecord;

class IFrameExtension
{
public:
    enum Location : unsigned char {
        leftOfTitleBar,
        rightOfTitleBar,
        leftOfMenuBar,
        rightOfMenuBar,
        leftOfClient,
        rightOfClient,
        aboveClient,
        belowClient
    };
    enum SeparatorType : unsigned char { none, thinLine, thickLine };

    enum SizeKind : unsigned char { pixels, share, minimum };

    // As large as the window needs, so many pixels, or a share of the room.
    IFrameExtension(IWindow* window, Location location, SeparatorType separator);
    IFrameExtension(IWindow* window, Location location, unsigned long pixels,
                    SeparatorType separator);
    IFrameExtension(IWindow* window, Location location, double proportion, SeparatorType separator);
    virtual ~IFrameExtension() = default;

    IWindow* window() const { return extension; }
    Location location() const { return place; }
    SeparatorType separator() const { return line; }
    SizeKind sizeKind() const { return kind; }

    // Each is 0 unless the size was set that way. A new one shows after the next layout:
    // IFrameWindow::setExtensionSize() sets it and makes that.
    virtual unsigned long pixelSize() const;
    virtual double proportion() const;
    virtual void setSize(unsigned long pixels);
    virtual void setProportion(double proportion);
    virtual void useMinimumSize();

    // All in the window system's coordinates.
    virtual ISize sizeFor(const ISize& available) const;
    // The client with the room for the extension, and without it.
    virtual IRectangle frameRectFor(const IRectangle& client) const;
    virtual IRectangle clientRectFor(const IRectangle& frame) const;
    // Takes its room from the part that it lies against, and answers its own place.
    virtual IWindowPosRecord placeIn(IWindowPosRecord& reference);
    // The id of that part.
    virtual unsigned long referenceId() const;
    // Other names of these four.
    IRectangle frameRectFromClient(const IRectangle& client) const { return frameRectFor(client); }
    IRectangle clientRectFromFrame(const IRectangle& frame) const { return clientRectFor(frame); }
    IWindowPosRecord placeAgainst(IWindowPosRecord& reference);
    unsigned long referenceControlId() const { return referenceId(); }

    virtual unsigned long separatorWidth() const;
    virtual void drawSeparator(const IPresSpaceHandle& space) const;

    // Whether the window needs another size than it has.
    bool isOutgrown() const;

private:
    bool isVertical() const { return place == aboveClient || place == belowClient; }
    // Along the axis on which the extension takes room.
    long extentOf(const ISize& size) const { return isVertical() ? size.height() : size.width(); }
    // What the extension takes of so much room.
    long extentIn(long room) const;
    IRectangle withEdgeMoved(const IRectangle& rectangle, long outwards) const;

    IWindow* extension;
    Location place;
    SeparatorType line;
    SizeKind kind = minimum;
    unsigned long pixelCount = 0;
    double shareOfRoom = 0;
    IRectangle lastPlace;
};

// Of a frame, which owns them.
using IFrameExtensionList = ILinkedSequence<IFrameExtension*>;
