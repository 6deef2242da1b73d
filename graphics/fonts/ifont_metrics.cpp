// The measures of fonts and of texts in them.
#include "ibidiset.hpp"
#include "iexcept.hpp"
#include "ifont_data.h"
#include <cctype>
#include <cmath>
#include <cstring>

namespace {
// A font in use in a space of the desktop, for measuring.
class MeasuringScope
{
public:
    // The space is declared before the font and so exists by now. In the destructor endUsingFont
    // runs first, and only then is the space released.
    explicit MeasuringScope(IFont& font) : font(font) { font.beginUsingFont(handle()); }
    ~MeasuringScope() { font.endUsingFont(handle()); }
    IPresSpaceHandle handle() const { return static_cast<SpaceHandle>(space); }

private:
    IWindowSpace space;
    IFont& font;
};
}

// As level text from left to right, whatever the font's angle and direction.
static unsigned long drawnWidth(const IPresSpaceHandle& space, const char* text)
{
    // Has to follow beginUsingFont, which sets the font's own angle and direction in the space.
    // Box and shear stay in force.
    const PelPoint level = {1, 0};
    GpiSetCharAngle(space, &level);
    GpiSetCharDirection(space, DIRECTION_DEFAULT);
    // Zeros, so that a failed query gives a width of 0.
    PelPoint corners[5]{}; // the last one is where further text would begin
    GpiQueryTextBox(space, text ? std::strlen(text) : 0, text, std::size(corners), corners);
    return corners[4].x;
}

const FontMetrics& IFont::metrics() const
{
    // Measured once for all copies that share the record, until forgetMeasures(). The reference
    // that is returned doesn't outlast a change of the font.
    if (!data->metrics) {
        // The cast is needed because beginning a use writes to the font; the end of the scope
        // takes the entries away again.
        const MeasuringScope scope(const_cast<IFont&>(*this));
        FontMetrics metrics{};
        GpiQueryFontMetrics(scope.handle(), sizeof metrics, &metrics);
        data->metrics = metrics;
    }
    return *data->metrics;
}

const std::vector<std::int32_t>& IFont::widths() const
{
    if (data->widths.empty()) {
        const MeasuringScope scope(const_cast<IFont&>(*this));
        std::vector<std::int32_t> widths(iCharArrayWidth);
        GpiQueryWidthTable(scope.handle(), 0, iCharArrayWidth, widths.data());
        data->widths = std::move(widths);
    }
    return data->widths;
}

double IFont::reachOf(const IString& text) const
{
    // A generous guess without measuring, for a reach that is too short would hide a text that can
    // be seen. "Hello" upright, with 16 as the larger measure, gives (2 * 5 + 8) * 16 = 288; a
    // shear of (1, 1) doubles that. A shear whose y is 0 counts as no slant, to avoid the
    // division.
    constexpr double letterRoom = 2, othersRoom = 4; // for each byte; a few letters are very wide
    const double room = text.isASCII() ? letterRoom : othersRoom;
    const double slant =
        data->shear.y() ? std::abs(double(data->shear.x()) / double(data->shear.y())) : 0;
    return (room * static_cast<double>(text.length()) + 2 * othersRoom) * (1 + slant) *
           static_cast<double>(std::max(maxSize().height(), emSize().width()));
}

IString IFont::name() const { return metrics().szFacename; }
ISize IFont::maxSize() const { return ISize(metrics().lMaxCharInc, metrics().lMaxBaselineExt); }
unsigned long IFont::maxCharHeight() const { return maxSize().height(); }
unsigned long IFont::avgCharWidth() const { return metrics().lAveCharWidth; }
unsigned long IFont::xHeight() const { return metrics().lXHeight; }
unsigned long IFont::maxAscender() const { return metrics().lMaxAscender; }
unsigned long IFont::maxDescender() const { return metrics().lMaxDescender; }
unsigned long IFont::lowerCaseAscender() const { return metrics().lLowerCaseAscent; }
unsigned long IFont::lowerCaseDescender() const { return metrics().lLowerCaseDescent; }
unsigned long IFont::internalLeading() const { return metrics().lInternalLeading; }
unsigned long IFont::externalLeading() const { return metrics().lExternalLeading; }
unsigned long IFont::emHeight() const { return metrics().lEmHeight; }
// The height is that of maxSize(), not the one that emHeight() returns.
ISize IFont::emSize() const { return ISize(metrics().lEmInc, metrics().lMaxBaselineExt); }
ISize IFont::subscriptSize() const
{
    return ISize(metrics().lSubscriptXSize, metrics().lSubscriptYSize);
}
ISize IFont::subscriptOffset() const
{
    return ISize(metrics().lSubscriptXOffset, metrics().lSubscriptYOffset);
}
ISize IFont::superscriptSize() const
{
    return ISize(metrics().lSuperscriptXSize, metrics().lSuperscriptYSize);
}
ISize IFont::superscriptOffset() const
{
    return ISize(metrics().lSuperscriptXOffset, metrics().lSuperscriptYOffset);
}

// Points into the record, so it isn't to be kept beyond a change of the font.
const FontAttributes* IFont::fontAttrs() const { return &data->attributes; }
const FontMetrics* IFont::fontMetrics() const { return &metrics(); }

unsigned long IFont::charWidth(unsigned char character) const { return widths()[character]; }

// The table serves where each byte is a character.
unsigned long IFont::textWidth(const char* text) const
{
    if (!text || !*text)
        return 0;
    const auto& widths = this->widths();
    unsigned long width = 0;
    for (const char* byte = text; *byte; ++byte) {
        // One byte beyond ASCII is enough to drop the sum and have the whole text measured in a
        // space. The temporary scope lives until the return expression is done, so the space is
        // still there for drawnWidth.
        if (*byte & 0x80)
            return drawnWidth(MeasuringScope(const_cast<IFont&>(*this)).handle(), text);
        width += widths[static_cast<unsigned char>(*byte)];
    }
    return width;
}

unsigned long IFont::bidiTextWidth(const char* text, const IBidiSettings& settings) const
{
    const MeasuringScope scope(const_cast<IFont&>(*this));
    // Set in the space before it measures, and gone with that space afterwards.
    settings.apply(scope.handle());
    return drawnWidth(scope.handle(), text);
}

// isspace must not get a negative value, which a plain char beyond ASCII may be.
static bool isBlank(char character) { return std::isspace(static_cast<unsigned char>(character)); }

// Takes the next word off a text that begins with one.
static IString takeWord(const char*& text)
{
    const char* const start = text;
    // Moves the caller's pointer to the blank or the end behind the word. On a blank it would not
    // move at all, and the loops of the callers would never end; hence they test isBlank first.
    while (*text && !isBlank(*text))
        ++text;
    return IString(start, static_cast<unsigned>(text - start));
}

unsigned long IFont::minTextWidth(const char* text) const
{
    unsigned long widest = 0;
    while (text && *text)
        if (isBlank(*text))
            ++text;
        else
            widest = std::max(widest, textWidth(takeWord(text)));
    return widest;
}

unsigned long IFont::textLines(const char* text, unsigned long limit) const
{
    // From here on each word is known to fit on a line of its own.
    if (limit == 0 || limit < minTextWidth(text))
        return 0;
    unsigned long lines = 1, used = 0;
    while (text && *text) {
        // Both are read before the next line moves the pointer on.
        const bool isWord = !isBlank(*text), endsLine = *text == '\n';
        const unsigned long width = isWord ? textWidth(takeWord(text)) : charWidth(*text++);
        // A word that doesn't fit opens the next line; a blank that doesn't fit is swallowed by
        // the break. With words of 30, blanks of 10 and a limit of 75, three words take 2 lines:
        // 30 + 10 + 30 = 70 fits, the second blank breaks the line, and the last word starts at 0.
        if (used + width > limit) {
            ++lines;
            used = isWord ? width : 0;
        } else if (endsLine) {
            // The pointer is already past the line end, so one that closes the text adds no line:
            // "a\n" takes 1, "a\nb" takes 2.
            lines += *text != 0;
            used = 0;
        } else {
            used += width;
        }
    }
    return lines;
}

void IFont::copyWidthsArray(char* buffer, unsigned long count) const
{
    if (!buffer || count > iCharArrayWidth)
        IException::assertParameter(
            "buf && length <= iCharArrayWidth",
            IExceptionLocation::in("ifont", "IFont::copyWidthsArray(char*,unsigned long)"));
    // The count is of entries, not bytes: the buffer needs four bytes for each, 1024 for the whole
    // table.
    std::memcpy(buffer, widths().data(), count * sizeof(std::int32_t));
}
