#include "istattxt_painting.h"
#include "arabicline.h"
#include "istattxt.hpp"
#include "mirroring.h"
#include "platform/graphics/graphics.h"
#include "platform/window/drawing.h"
#include "platform/window/window.h"

IStaticTextHandler& IStaticTextHandler::instance()
{
    static IStaticTextHandler& handler = *new IStaticTextHandler;
    return handler;
}

static std::uint32_t drawTextFlags(const IStaticText& control)
{
    static constexpr std::uint32_t fromStyle = 0x7F30;
    std::uint32_t flags = control.style() & fromStyle;
    if (control.isUnderscore())
        flags |= TEXT_UNDERSCORE;
    if (control.isStrikeout())
        flags |= TEXT_STRIKEOUT;
    if (!control.isEnabled())
        flags |= TEXT_HALFTONE;
    if (isMirrored(control) && !(flags & TEXT_CENTER))
        flags ^= TEXT_RIGHT;
    return flags;
}

namespace {
struct TextLook
{
    std::int32_t foreground, background, lineHeight;
};

// Letters may reach into the lines beside theirs, so all grounds come before them.
enum class Layer { none, ground, letters };
}

static void fill(SpaceHandle space, PelRect extent, const TextLook& look)
{
    const std::int32_t spare = look.lineHeight - (extent.top - extent.bottom); // of a high line
    extent.top += spare / 2;
    extent.bottom = extent.top - look.lineHeight;
    WinFillRect(space, &extent, look.background);
}

// Answers how much of the text the line takes.
static std::int32_t drawLine(SpaceHandle space, const char* text, std::int32_t length, PelRect area,
                             const TextLook& look, std::uint32_t flags, Layer layer)
{
    if (layer == Layer::letters)
        return WinDrawText(space, length, text, &area, look.foreground, look.background, flags);
    const std::int32_t taken = WinDrawText(space, length, text, &area, look.foreground,
                                           look.background, flags | TEXT_MEASURE);
    if (layer == Layer::ground)
        fill(space, area, look);
    return taken;
}

static constexpr std::uint32_t CLASSIC_ARABIC = 864; // code page

static std::int32_t drawArabicLine(SpaceHandle space, const IString& text, std::int32_t start,
                                   const PelRect& area, const TextLook& look, std::uint32_t flags,
                                   Layer layer)
{
    const char* const characters = text;
    PelRect extent = area;
    const std::int32_t fitting = WinDrawText(space, text.length() - start, characters + start,
                                             &extent, 0, 0, flags | TEXT_MEASURE);
    const bool isAsRead = querySpaceBidi(space) & (BIDI_AS_READ | BIDI_JOINED);
    const std::int32_t length = arabicLineLength(text, start, fitting, isAsRead);
    const std::int32_t last = start + length - 1;
    const bool endsInBreak = last + 1 < static_cast<std::int32_t>(text.length()) &&
                             characters[last] == ' ' && !isKeptBlank(text, last, isAsRead);
    const IString line = IString(characters + start, length - endsInBreak).stripTrailing("\r\n");
    drawLine(space, line, line.length(), area, look, flags & ~TEXT_WORDBREAK, layer);
    return length;
}

void IStaticTextHandler::drawText(const IStaticText& control, const IPresSpaceHandle& space,
                                  Behind behind)
{
    const IString text = control.text();
    if (text.length() == 0)
        return;
    const std::uint32_t flags = drawTextFlags(control);
    TextLook look = {
        static_cast<std::int32_t>(control.foregroundColor().asRGBLong()),
        static_cast<std::int32_t>(control.backgroundColor().asRGBLong()),
        static_cast<std::int32_t>(control.characterSize().height()),
    };
    const bool hasLines = flags & TEXT_WORDBREAK && !(flags & (TEXT_VCENTER | TEXT_BOTTOM));
    const bool isArabic = hasLines && WinQueryCp(QUEUE_CURRENT) == CLASSIC_ARABIC;
    const char* const characters = text;
    const std::int32_t length = text.length();
    const PelRect area = control.textArea().asRECTL();
    if (!(flags & (TEXT_WORDBREAK | TEXT_BOTTOM)) && area.top - area.bottom < 2 * look.lineHeight) {
        // A label stands on one line with the control beside it.
        if (behind == Behind::filled)
            drawLine(space, text, length, area, look, flags | TEXT_VCENTER, Layer::ground);
        drawLabel(space, area, text, look.foreground, flags);
        return;
    }
    const std::uint32_t bidi = querySpaceBidi(space);
    const std::uint32_t lineFlags = flags | (hasLines ? +TEXT_VCENTER : 0u);
    const auto drawLines = [&](Layer layer) {
        PelRect place = area;
        std::int32_t drawn = 0, count = 0;
        do {
            if (hasLines)
                place.bottom = place.top - look.lineHeight;
            if (hasLines && (!drawn || characters[drawn - 1] == '\n'))
                setSpaceBidi(space, bidiOfRows(characters + drawn, bidi));
            drawn += isArabic ? drawArabicLine(space, text, drawn, place, look, lineFlags, layer)
                              : drawLine(space, characters + drawn, length - drawn, place, look,
                                         lineFlags, layer);
            place.top -= look.lineHeight;
            ++count;
        } while (hasLines && place.top > area.bottom && drawn < length);
        return count;
    };
    if (hasLines && needsHighRows(characters))
        look.lineHeight = rowHeightIn(space, text, area.top - area.bottom, drawLines(Layer::none));
    if (behind == Behind::filled)
        drawLines(Layer::ground);
    drawLines(Layer::letters);
}

IBase::Boolean IStaticTextHandler::paintWindow(IPaintEvent& event)
{
    const auto& control = static_cast<const IStaticText&>(*event.window());
    const SpaceHandle space = event.presSpaceHandle();
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    if (control.isFillBackground()) {
        const PelRect all = IRectangle(control.size()).asRECTL();
        WinFillRect(space, &all, control.fillColor().asRGBLong());
    }
    drawText(control, space, Behind::filled);
    return true;
}
