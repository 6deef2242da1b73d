#include "ireshndl.hpp"
#include "iapp.hpp"
#include "iexcept.hpp"
#include "ireslib.hpp"
#include "resources/panelres/pictures.h"
#include <iterator>

// ---- Uses

// A picture that can't be deleted stays in its table; the error is logged when it is thrown.
template <class PictureHandle>
static void release(const PictureHandle& picture) noexcept
{
    try {
        IResourceLibrary::removeRef(picture);
    } catch (const IException&) {
    }
}

IBitmapHandle::IBitmapHandle(unsigned long bitmap) : IHandle(bitmap)
{
    IResourceLibrary::addRef(*this);
}
IBitmapHandle::IBitmapHandle(const IBitmapHandle& other) : IBitmapHandle(other.value()) {}
IBitmapHandle::~IBitmapHandle() { release(*this); }

IBitmapHandle& IBitmapHandle::operator=(IBitmapHandle other)
{
    std::swap<IHandle>(*this, other);
    return *this;
}

IPointerHandle::IPointerHandle(unsigned long pointer) : IHandle(pointer)
{
    IResourceLibrary::addRef(*this);
}
IPointerHandle::IPointerHandle(const IPointerHandle& other) : IPointerHandle(other.value()) {}
IPointerHandle::~IPointerHandle() { release(*this); }

IPointerHandle& IPointerHandle::operator=(IPointerHandle other)
{
    std::swap<IHandle>(*this, other);
    return *this;
}

// ---- The system's pictures

// The window system's numbers, in the order of the identifiers. The last identifier of each class
// is a picture of the library's own.
static constexpr unsigned char systemBitmaps[] = {25, 30, 35, 39, 43, 36, 40, 44, 38, 42, 46, 37,
                                                  41, 45, 6,  23, 48, 47, 8,  26, 31, 27, 32, 28,
                                                  33, 29, 34, 15, 16, 17, 18, 19, 22, 24};
static constexpr unsigned char systemPointers[] = {1,  2,  3,  5,  6,  7,  8,  9,  10,
                                                   11, 12, 13, 14, 18, 19, 21, 20, 22};
static_assert(std::size(systemBitmaps) == ISystemBitmapHandle::libraryBitmap);
static_assert(std::size(systemPointers) == ISystemPointerHandle::drag);

static IBitmapHandle bitmapFor(ISystemBitmapHandle::Identifier identifier)
{
    if (identifier < std::size(systemBitmaps))
        return IResourceLibrary::systemBitmap(systemBitmaps[identifier]);
    return IApplication::current().resourceLibrary().loadBitmap(LibraryPicture::systemMenu);
}

static IPointerHandle pointerFor(ISystemPointerHandle::Identifier identifier, bool copy)
{
    if (identifier < std::size(systemPointers))
        return IResourceLibrary::systemPointer(systemPointers[identifier], copy);
    return IApplication::current().resourceLibrary().loadIcon(LibraryPointer::dragged);
}

ISystemBitmapHandle::ISystemBitmapHandle(Identifier identifier)
    : IBitmapHandle(bitmapFor(identifier))
{}

ISystemPointerHandle::ISystemPointerHandle(Identifier identifier, Boolean copy)
    : IPointerHandle(pointerFor(identifier, copy))
{}
