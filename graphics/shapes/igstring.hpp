// Text as a graphic, in the context's font or one of its own. It only turns in a scalable one
// (IFont::setVectorOnly).
//
//   IGString("Hello", {10, 10}, IFont("Tms Rmn", 18)).drawOn(context);
#pragma once
#include "ifont.hpp"
#include "igraphic.hpp"

class IResourceId;

class IGString : public IGraphic
{
public:
    IGString(const IString& text, const IPoint& position);
    IGString(const IString& text, const IPoint& position, const IFont& font);
    // A clipping rectangle is never copied: the copy has none, an assignment leaves it as it was.
    IGString(const IGString& other);
    IGString& operator=(const IGString& other);
    // Whether there is a font counts, not which one.
    Boolean operator==(const IGString& other) const;
    IGraphicContext& drawOn(IGraphicContext& context) const override;

    virtual IGString& setText(const char* text);
    virtual IGString& setText(const IResourceId& text);
    virtual IString text() const;

    virtual IGString& setFont(const IFont& font);
    // The desktop's, unless there is one.
    virtual IFont font() const;
    virtual Boolean hasFont() const;
    virtual IGString& resetFont();

    // Where the text starts, on its base line. With IGraphicContext::setRecoordHeight() the line
    // lies below, by the font's maxCharHeight().
    virtual IGString& moveTo(const IPoint& position);
    virtual IPoint position() const;

    // Nothing is drawn outside it. It is turned and scaled along with the text.
    virtual IGString& setClippingRect(const IRectangle& rectangle);
    virtual IRectangle clippingRect() const;
    virtual IGString& resetClippingRect();
    virtual Boolean hasClippingRect() const;

private:
    friend IGraphicContext; // for long lists

    IString characters;
    IPoint start;
    std::optional<IFont> ownFont;
    std::optional<IRectangle> clip;
};
