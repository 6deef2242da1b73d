// Fonts. A font is a wish, a face with a size and styles, and the font of the window system that
// meets it best. Copies share what they know until one of them changes.
//
// A size or an angle is for a presentation space; without one the desktop's serves.
//
//   IFont font("Helv", 12);
//   font.setBold().setWindowFont(&canvas);
//   const unsigned long width = font.textWidth("Hello");
#pragma once
#include "iguihndl.hpp"
#include "irect.hpp"
#include "istring.hpp"
#include "platform/graphics/drawingrecords.h"
#include <memory>
#include <vector>

struct ICaller;
class IBidiSettings;
class IFontDialog;
class IWindow;

class IFont : public IVBase
{
public:
    enum Direction { defaultDirection, leftToRight, topToBottom, rightToLeft, bottomToTop };
    static constexpr unsigned long iCharArrayWidth = 256;

    // The font of a window, or of the desktop.
    explicit IFont(const IWindow* window = nullptr);
    // The font that a presentation space draws with.
    explicit IFont(const IPresSpaceHandle& space);
    // For a face that isn't installed comes the one that the machine has for it, as Liberation Sans
    // for Arial; for a name that it doesn't know, Courier. A size of 0 is the usual one.
    explicit IFont(const char* faceName, unsigned long pointSize = 0, Boolean nonPropOnly = false,
                   Boolean vectorOnly = false, const IPresSpaceHandle& space = {});
    IFont(const IFont& other);
    IFont& operator=(const IFont& other);
    ~IFont() override;

    virtual IFont& setName(const char* faceName, const IPresSpaceHandle& space = {});
    IString name() const;
    // Points grow with the scale of the screen. For letters as high as something measured in pels,
    // a scalable font takes pels * pointSize() / emHeight(); others come near it.
    virtual IFont& setPointSize(unsigned long points, const IPresSpaceHandle& space = {});
    unsigned long pointSize() const;

    virtual IFont& setBold(Boolean on = true);
    virtual IFont& setItalic(Boolean on = true);
    virtual IFont& setUnderscore(Boolean on = true);
    virtual IFont& setStrikeout(Boolean on = true);
    virtual IFont& setOutline(Boolean on = true);
    virtual IFont& setAllStyles(Boolean on = true);
    Boolean isBold() const;
    Boolean isItalic() const;
    Boolean isUnderscore() const;
    Boolean isStrikeout() const;
    Boolean isOutline() const;

    // For scalable fonts only; others throw.
    virtual IFont& setCharWidth(unsigned long points, const IPresSpaceHandle& space = {});
    virtual IFont& setCharHeight(unsigned long points, const IPresSpaceHandle& space = {});
    virtual IFont& setCharSize(const ISize& points, const IPresSpaceHandle& space = {});
    virtual IFont& setFontAngle(const IPoint& angle, const IPresSpaceHandle& space = {});
    virtual IFont& setFontShear(const IPoint& shear, const IPresSpaceHandle& space = {});
    virtual IFont& setDirection(Direction direction);

    // Which fonts may be chosen.
    virtual IFont& setNonPropOnly(Boolean on = true, const IPresSpaceHandle& space = {});
    virtual IFont& setBitmapOnly(Boolean on = true, const IPresSpaceHandle& space = {});
    virtual IFont& setVectorOnly(Boolean on = true, const IPresSpaceHandle& space = {});
    Boolean isNonPropOnly() const;
    Boolean isBitmapOnly() const;
    Boolean isVectorOnly() const;
    Boolean isBitmap() const;
    Boolean isFixed() const;

    IFont& setFromDialog(const IFontDialog& dialog, const IPresSpaceHandle& space = {});
    virtual Boolean setWindowFont(IWindow* window) const;

    // Between these two calls a space draws with the font.
    virtual IFont& beginUsingFont(const IPresSpaceHandle& space);
    virtual IFont& endUsingFont(const IPresSpaceHandle& space);

    // Measures, in pels.
    ISize maxSize() const;
    unsigned long maxCharHeight() const;
    unsigned long avgCharWidth() const;
    unsigned long xHeight() const;
    unsigned long maxAscender() const;
    unsigned long maxDescender() const;
    unsigned long lowerCaseAscender() const;
    unsigned long lowerCaseDescender() const;
    unsigned long internalLeading() const;
    unsigned long externalLeading() const;
    unsigned long emHeight() const;
    ISize emSize() const;
    ISize subscriptSize() const;
    ISize subscriptOffset() const;
    ISize superscriptSize() const;
    ISize superscriptOffset() const;
    unsigned long charWidth(unsigned char character) const;
    unsigned long textWidth(const char* text) const;
    // The widest word.
    unsigned long minTextWidth(const char* text) const;
    // How many lines the text takes when it is broken at words; 0 when a word is wider than that.
    // A Japanese or Chinese sentence is one word here, but IStaticText breaks it: such a paragraph
    // has room in textWidth(text) / (width - 2 * maxCharHeight()) + 1 lines.
    unsigned long textLines(const char* text, unsigned long width) const;
    unsigned long bidiTextWidth(const char* text, const IBidiSettings& settings) const;
    void copyWidthsArray(char* buffer, unsigned long count) const;

    const FontAttributes* fontAttrs() const;
    const FontMetrics* fontMetrics() const;

    // Lists of what the window system has.
    enum FontKind { bitmapFonts, outlineFonts, allFonts };
    template <class Item>
    class ListCursor;
    class FaceNameCursor;
    class FontCursor;

private:
    friend class IGraphicContext;
    struct Data;

    Data& change();
    void select(const IPresSpaceHandle& space);
    IFont& setTo(const FontAttributes& attributes, unsigned long points,
                 const IPresSpaceHandle& space);
    void applyPointSize(unsigned long points, const IPresSpaceHandle& space);
    void initializeFrom(const IPresSpaceHandle& space);
    void restrict(Boolean toOutline, const IPresSpaceHandle& space);
    void requireScalable(const ICaller& caller) const;
    // From the start of a text, at most: in whatever direction and script, and however slanted.
    double reachOf(const IString& text) const;
    IFont& setStyle(unsigned short bit, Boolean on);
    const FontMetrics& metrics() const;
    const std::vector<std::int32_t>& widths() const;

    std::shared_ptr<Data> data;
    // What spaces were given to draw with, which changes leave behind.
    struct Given
    {
        IPresSpaceHandle space;
        std::shared_ptr<Data> font;
    };
    std::vector<Given> given;
};

// The moves tell whether the cursor stands on something then.
template <class Item>
class IFont::ListCursor : public IVBase
{
public:
    virtual Boolean setToFirst() { return setTo(0); }
    virtual Boolean setToNext() { return setTo(index + 1); }
    virtual Boolean setToPrevious() { return setTo(index - 1); }
    virtual Boolean setToLast() { return setTo(items.size() - 1); }
    virtual Boolean isValid() const { return index < items.size(); }
    virtual void invalidate() { index = items.size(); }

protected:
    std::vector<Item> items;
    unsigned long index = 0;

private:
    Boolean setTo(unsigned long newIndex) { return index = newIndex, isValid(); }
};

// Each face once.
class IFont::FaceNameCursor : public ListCursor<IString>
{
public:
    explicit FaceNameCursor(FontKind kind = allFonts, const IPresSpaceHandle& space = {});
    IString faceName() const;
};

// The sizes of a face, in points.
class IFont::FontCursor : public ListCursor<long>
{
public:
    explicit FontCursor(const char* faceName, const IPresSpaceHandle& space = {});
    long pointSize() const;
};
