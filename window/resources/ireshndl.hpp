// Handles of bitmaps and pointers. A picture that the library shares goes with the last of its
// handles; any other belongs to who made it, and these classes leave it alone.
//
//   #include <imoushdr.hpp>
//   struct Busy : IMouseHandler
//   {
//       Boolean mousePointerChange(IMousePointerEvent& event) override
//       {
//           return event.setMousePointer(ISystemPointerHandle(ISystemPointerHandle::wait)), true;
//       }
//   };
#pragma once
#include "ihandle.hpp"

class IBitmapHandle : public IHandle
{
public:
    IBitmapHandle(unsigned long bitmap = 0);
    IBitmapHandle(const IBitmapHandle& other);
    IBitmapHandle& operator=(IBitmapHandle other);
    ~IBitmapHandle();
};

// Icons are pointers as well.
class IPointerHandle : public IHandle
{
public:
    IPointerHandle(unsigned long pointer = 0);
    IPointerHandle(const IPointerHandle& other);
    IPointerHandle& operator=(IPointerHandle other);
    ~IPointerHandle();
};

// The pictures that the system draws its own windows with.
class ISystemBitmapHandle : public IBitmapHandle
{
public:
    enum Identifier {
        systemMenu,
        systemMenuPressed,
        upArrow,
        upArrowPressed,
        upArrowDisabled,
        downArrow,
        downArrowPressed,
        downArrowDisabled,
        rightArrow,
        rightArrowPressed,
        rightArrowDisabled,
        leftArrow,
        leftArrowPressed,
        leftArrowDisabled,
        menuCheckMark,
        menuCascade,
        checkBoxes,
        comboBoxArrow,
        buttonCorners,
        minimizeButton,
        minimizeButtonPressed,
        maximizeButton,
        maximizeButtonPressed,
        restoreButton,
        restoreButtonPressed,
        childSystemMenu,
        childSystemMenuPressed,
        drive,
        file,
        folder,
        treeExpand,
        treeCollapse,
        program,
        sizeBox,
        libraryBitmap // from the library's own resources
    };

    explicit ISystemBitmapHandle(Identifier identifier);
};

class ISystemPointerHandle : public IPointerHandle
{
public:
    enum Identifier {
        arrow,
        text,
        wait,
        move,
        sizeNWSE,
        sizeNESW,
        sizeWE,
        sizeNS,
        application,
        information,
        question,
        error,
        warning,
        notAllowed,
        singleFile,
        multipleFiles,
        folder,
        program,
        drag // from the library's own resources
    };

    // The shared pointer, or a copy of its own.
    explicit ISystemPointerHandle(Identifier identifier, Boolean copy = false);
};
