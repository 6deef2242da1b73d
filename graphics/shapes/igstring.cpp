/*
 * Keeps a text with its starting point and, if wanted, a font and a clipping rectangle of its own,
 * until a graphic context draws it. The setters only store; drawOn() passes the whole object to
 * the context. Font and rectangle are optionals, so having none stays distinct from having a
 * default one.
 */
#include "igstring.hpp"
#include "igrafctx.hpp"
#include "ireslib.hpp"

IGString::IGString(const IString& text, const IPoint& position) : characters(text), start(position)
{}

IGString::IGString(const IString& text, const IPoint& position, const IFont& font)
    : characters(text), start(position), ownFont(font)
{}

// Written out because a defaulted copy would take the clipping rectangle along.
IGString::IGString(const IGString& other)
    : IGraphic(other), characters(other.characters), start(other.start), ownFont(other.ownFont)
{}

IGString& IGString::operator=(const IGString& other)
{
    IGraphic::operator=(other);
    characters = other.characters;
    start = other.start;
    ownFont = other.ownFont;
    return *this;
}

IBase::Boolean IGString::operator==(const IGString& other) const
{
    // The clipping rectangle takes no part, so a copy equals its source even when only the source
    // has one.
    return hasFont() == other.hasFont() && characters == other.characters && start == other.start &&
           IGraphic::operator==(other);
}

IGraphicContext& IGString::drawOn(IGraphicContext& context) const { return context.draw(*this); }

IGString& IGString::setText(const char* text) { return characters = text, *this; }
IGString& IGString::setText(const IResourceId& text)
{
    // Goes on through the virtual setText() for characters, so a class that overrides that one
    // sees resource texts too. The loaded string lives until the call returns.
    return setText(text.resourceLibrary().loadString(text));
}
IString IGString::text() const { return characters; }

IGString& IGString::setFont(const IFont& font) { return ownFont = font, *this; }
IFont IGString::font() const { return ownFont ? *ownFont : IFont(); }
IBase::Boolean IGString::hasFont() const { return ownFont.has_value(); }
IGString& IGString::resetFont() { return ownFont.reset(), *this; }

IGString& IGString::moveTo(const IPoint& position) { return start = position, *this; }
IPoint IGString::position() const { return start; }

IGString& IGString::setClippingRect(const IRectangle& rectangle) { return clip = rectangle, *this; }
// An empty answer may also be a rectangle that was set; hasClippingRect() tells the two apart.
IRectangle IGString::clippingRect() const { return clip.value_or(IRectangle()); }
IGString& IGString::resetClippingRect() { return clip.reset(), *this; }
IBase::Boolean IGString::hasClippingRect() const { return clip.has_value(); }
