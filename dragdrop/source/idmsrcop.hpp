// A drag at the window it comes from. The window's item provider adds the items, then it begins.
#pragma once
#include "idmoper.hpp"

class IDMSourceBeginEvent;
struct DragImage;

class IDMSourceOperation : public IDMOperation
{
public:
    using Handle = IReference<IDMSourceOperation>;

    // What hangs on the pointer: the pictures of three items and a sign for more, those of all
    // items, or one picture of the system's.
    enum ImageStyle : unsigned char { stackedImages, allImages, systemImage };

    explicit IDMSourceOperation(IDMSourceBeginEvent& event, ImageStyle style = systemImage);
    ~IDMSourceOperation() override;

    // The one that the user has chosen, as soon as the drag is under way.
    unsigned long operation() const override;

    virtual ImageStyle imageStyle() const { return style; }
    virtual void setImageStyle(ImageStyle imageStyle) { style = imageStyle; }
    // How far each picture is moved from the one before, in percent of its size.
    virtual void setStackingPercentage(const ISize& percentage) { stacking = percentage; }
    ISize stackingPercentage() const { return stacking; }
    IPoint imageOffset() const { return nextImage; }
    // From the pointer to the dragged object, as a container tells it.
    virtual IPoint pointerOffset() const { return grip; }
    virtual void setPointerOffset(const IPoint& offset) { grip = offset; }

    // The user drags until this returns. Without a drop the operation has no items any more.
    void begin();
    Boolean isCompleted() const { return wasDropped; }
    // Leaves room for the picture.
    void storeImageOffset(const IDMImage* image);

    // Of this process; empty when the items of the drag are gone.
    static Handle operationFrom(DragInfo* info);

private:
    void record(unsigned position);
    std::vector<DragImage> makeImages();
    bool isTargetGone() const;

    ImageStyle style;
    ISize stacking{50, 50};
    IPoint nextImage, grip;
    Boolean wasDropped = true;
    std::uint32_t targetProcess = 0;
};
