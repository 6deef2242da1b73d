// Bitmaps as graphics: from resources, picture files, other bitmaps or what a context shows. They
// can be turned, scaled and kept in files; one colour may be transparent.
//
//   IGBitmap logo("logo.gif");
//   logo.setTransparentColor(IColor::white).moveTo({10, 10}).drawOn(context);
#pragma once
#include "icolor.hpp"
#include "igraphic.hpp"
#include "ireshndl.hpp"
#include <array>

class IImage;
class IModuleHandle;
class IResourceId;
struct PelOrder;

class IGBitmap : public IGraphic
{
public:
    // The types of picture files. Reading also knows portable bit, grey and pixel maps.
    enum ImageFormat : unsigned char { bmp, gif, pcx, tiff, targa, iff, xbitmap, sprite };
    // How a display with few colours shows the others.
    enum ViewOption : unsigned char { normal, errorDiffusion, halftone };
    // What becomes of the rows and columns that a smaller target has no room for:
    // compressAnd keeps dark lines in sight, compressOr light ones, photographs want the third. An
    // icon that asPointerHandle() makes is smooth where a container shows it smaller.
    enum CompressMode : unsigned char { compressAnd, compressOr, compressIgnore };

    // Shows the same bitmap.
    explicit IGBitmap(const IBitmapHandle& bitmap);
    // Without a library, from the application's user resource library.
    explicit IGBitmap(unsigned long resourceId);
    explicit IGBitmap(const IResourceId& resource);
    // A picture file, of the type that its extension tells or of the given one. What can't be read,
    // as a JPEG that the user opens, is an IAccessError whose text() tells why:
    //   try {
    //       picture = std::make_unique<IGBitmap>(name);
    //   } catch (const IAccessError& error) {
    //       IMessageBox(&frame).show(error.text(), IMessageBox::okButton);
    //   }
    explicit IGBitmap(const IString& fileName);
    IGBitmap(const IString& fileName, ImageFormat format);
    // Parts of a bitmap, without its transparent colour, and of what a context shows.
    IGBitmap(const IGBitmap& other, const IRectangle& area, long rasterOperation = copySource);
    IGBitmap(const IGraphicContext& context, const IRectangle& area);
    IGBitmap(const IGBitmap&) = delete;
    IGBitmap& operator=(const IGBitmap&) = delete;

    IGraphicContext& drawOn(IGraphicContext& context) const override;
    // Only copying leaves out the transparent colour.
    virtual IGraphicContext& drawOn(IGraphicContext& context, long rasterOperation) const;
    // Any part of the bitmap, stretched to fill the target. The target's upper right pel belongs to
    // it, the source's does not.
    virtual IGraphicContext& drawOn(IGraphicContext& context, const IPoint& targetLowerLeft,
                                    const IPoint& targetUpperRight, const IPoint& sourceLowerLeft,
                                    const IPoint& sourceUpperRight,
                                    long rasterOperation = copySource,
                                    CompressMode mode = compressIgnore) const;

    // Takes a file's picture in place of its own. Type 0 to 5 is a format from bmp to iff, 11 an X
    // bitmap, 12 a sprite; -1 goes by the name's extension.
    IGBitmap& loadFromFile(const IString& fileName, int type);
    // A format that holds fewer colours gets the picture in those that come nearest.
    virtual IGBitmap& writeToFile(const IString& fileName, ImageFormat format);
    // That of the file that it came from.
    virtual ImageFormat imageFormat() const { return format; }

    // The corner at the origin's side.
    virtual IGBitmap& moveTo(const IPoint& position) { return place = position, *this; }
    virtual IPoint position() const { return place; }
    // A smaller size leaves out rows and columns, and thin lines with them. A small picture of a
    // drawing keeps its dark lines when it is drawn into a context of that size with compressAnd.
    virtual IGBitmap& sizeTo(const ISize& size);
    virtual ISize size() const;

    virtual IGBitmap& reflectHorizontally(); // left and right change places
    virtual IGBitmap& reflectVertically();
    virtual IGBitmap& transpose();
    virtual IGBitmap& rotateBy270();
    virtual IGBitmap& rotateBy180();
    virtual IGBitmap& rotateBy90(); // clockwise

    // Changes only what is shown: files, new sizes and turns take the picture in all its colours.
    virtual IGBitmap& setViewOption(ViewOption option);
    virtual ViewOption viewOption() const { return view; }

    // With it, what is transparent in a resource's picture file is so here, too; else it is white.
    // Soft edges in the file keep shades of white: pictures for a dark ground want hard ones.
    // A drawing of the program's own has soft edges, which keep shades of the colour around them.
    // Where a context was filled with IColor::pink first, up to its corners, they are hard.
    // What is transparent in a GIF file has the colour that the file gives it, often black: who
    // makes the file chooses one that the drawing lacks.
    virtual IGBitmap& setTransparentColor(const IColor& color);
    virtual IGBitmap& resetTransparentColor();
    virtual IColor transparentColor() const;
    virtual Boolean hasTransparentColor() const { return transparent.has_value(); }

    virtual IBitmapHandle handle() const { return bitmap; }
    // A mouse pointer or icon. What is transparent here is not so there. It keeps every pel, 48 MB
    // for a photograph of 12 million: who shows many as icons calls sizeTo() before, for about five
    // times the icon's size, which looks the same.
    // It is the caller's and stays, so that an icon that is drawn anew each second fills the
    // memory. To have it go with the last of its handles (igbcache.hpp), make these behind the
    // entry: one that was there before isn't counted.
    //   const unsigned long icon = bitmap.asPointerHandle();
    //   IResourceLibrary::pointerRefTable().add(
    //       new IGBitmapCache::Entry(IGBitmapCache::noResource, icon, {}));
    //   IPointerHandle shown(icon);
    virtual IPointerHandle asPointerHandle() const;

    // The bitmaps of these calls are the caller's, too, and go with the last of their handles when
    // they are entered in the same order:
    //   const unsigned long copy = IGBitmap::copyBitmap(bitmap.handle());
    //   IResourceLibrary::bitmapRefTable().add(
    //       new IGBitmapCache::Entry(IGBitmapCache::noResource, copy, {}));
    //   IBitmapHandle shown(copy);
    static IBitmapHandle copyBitmap(const IBitmapHandle& bitmap);
    // Of a program or library. Size 0 by 0 is the picture's own. One answers an empty handle when
    // there is none, the other throws.
    static IBitmapHandle tryToLoadBitmap(unsigned long id, const IModuleHandle& module,
                                         const ISize& size = {});
    static IBitmapHandle loadBitmap(unsigned long id, const IModuleHandle& module,
                                    const ISize& size = {});

private:
    static constexpr long copySource = 0xCC;

    void loadFile(const IString& fileName, int type);
    IImage image() const;
    // Shows the new one from now on. The name is that of the file that it came from.
    void show(unsigned long newBitmap, const IString& name = {});
    IGBitmap& reorder(const PelOrder& order);
    void cutOut() const;
    // Points as the public form takes them.
    IGraphicContext& draw(IGraphicContext& context, const std::array<IPoint, 4>& points,
                          long rasterOperation, unsigned option) const;

    IBitmapHandle bitmap;
    IBitmapHandle allColors; // the bitmap before its colours were reduced, where they were
    IPoint place;
    std::optional<IColor> transparent;
    // White where the bitmap is transparent, and the bitmap with black there; made when needed.
    mutable IBitmapHandle mask, opaquePart;
    ViewOption view = normal;
    ImageFormat format = bmp;
};
