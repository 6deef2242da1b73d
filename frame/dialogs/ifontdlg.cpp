/*
 * Lets the user choose a font by the platform's font dialog and writes the choice into the font of
 * the settings, if there is one. initialize() fills a record from the settings, the style and that
 * font, then shows the dialog. Messages enter through procedure(), which finds the object by the
 * record. The choice goes back through setChosenFont(), on Apply at once and on OK when the window
 * ends. The other queries read the record and the family name beside it, which both live as long
 * as the object.
 */
#include "ifontdlg.hpp"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "ithread.hpp"
#include "platform/dialogs/standarddialogs.h"
#include "platform/graphics/graphics.h"
#include "styleflags.h"
#include <algorithm>
#include <cstring>

DEFAULT_STYLE(IFontDialog)

IFontDialog::IFontDialog(IWindow* parent, IWindow* owner, IHandler* handler, const Style& style,
                         const Settings& settings)
{
    initialize(parent, owner, style, handler, settings);
}
IFontDialog::IFontDialog(IWindow* parent, IWindow* owner, const Style& style,
                         const Settings& settings)
    : IFontDialog(parent, owner, nullptr, style, settings)
{}
IFontDialog::IFontDialog(IWindow* parent, IWindow* owner, const Settings& settings,
                         const Style& style)
    : IFontDialog(parent, owner, nullptr, style, settings)
{}
IFontDialog::IFontDialog(IWindow* parent, IWindow* owner, const Style& style)
    : IFontDialog(parent, owner, nullptr, style, Settings())
{}

// The desktop's, while the dialog asks for its fonts.
class LentSpace
{
public:
    // A handle of 0 means that nothing was borrowed, and the destructor then releases nothing.
    explicit LentSpace(bool isWanted) : handle(isWanted ? WinGetPS(WINDOW_DESKTOP) : 0) {}
    ~LentSpace()
    {
        if (handle)
            WinReleasePS(handle);
    }
    // A copy would release the same space a second time.
    LentSpace(const LentSpace&) = delete;

    const SpaceHandle handle;
};

void IFontDialog::initialize(IWindow* parent, IWindow* owner, const Style& style,
                             IHandler* programsHandler, const Settings& given)
{
    IThread::current().initializeGUI();
    handler = programsHandler;
    // A copy, since the record keeps pointers to its texts and given may be a temporary. The font
    // in it is still the program's own, as only its address is copied.
    settings = std::make_unique<Settings>(given);
    setExtendedStyle(extendedStyle() | style.extendedBits());
    // Either space alone is enough to do without the desktop's. This must stay in scope until show
    // has returned, and it is released even if an exception is thrown.
    const LentSpace desktop(!settings->screen && !settings->printer);

    record = std::make_unique<FontDialogRecord>();
    // The position 0, 0 stands for none, so a program that sets just that gets a centred dialog.
    record->flags = platformStyleBits(style) | flagIf(settings->position == IPoint(), SDF_CENTER) |
                    flagIf(settings->templateId, SDF_CUSTOM);
    IString name = settings->family;
    unsigned long points = settings->pointSize;
    if (const IFont* const font = settings->font) {
        record->attributes = *font->fontAttrs();
        record->flags |= FNTS_INITFROMFATTRS | flagIf(font->isNonPropOnly(), FNTS_FIXEDWIDTHONLY);
        // The style goes before the font's own kind: no font is of both.
        if (!(record->flags & (FNTS_BITMAPONLY | FNTS_VECTORONLY)))
            record->flags |= font->isVectorOnly() ? FNTS_VECTORONLY : FNTS_BITMAPONLY;
        // The font's face name takes precedence over a family from the settings.
        name = record->attributes.szFacename;
        // The size goes the other way round: one from the settings wins.
        // Settings(&font).setPointSize(12) begins with 12, but setPointSize(12).setFont(&font)
        // begins with the font's size, because setFont() puts 0 here.
        if (!points)
            points = font->pointSize();
    }
    // Copies at most 31 characters. The array starts out zeroed, so the last one stays null even
    // if a longer name is cut. The dialog puts the chosen family into the same array, where
    // fontFamily() reads it.
    std::strncpy(family, name, sizeof family - 1);
    record->family = family;
    record->familySize = sizeof family;
    // Fixed has the whole points in its upper 16 bits: 12 points become 12 * 65536 = 786432.
    // pointSize() shifts them back.
    record->pointSize = static_cast<Fixed>(points << 16);
    record->screen = desktop.handle ? desktop.handle : settings->screen.value();
    record->printer = settings->printer.value();
    record->title = textOrNone(settings->title);
    record->preview = textOrNone(settings->previewText);
    record->sizes = textOrNone(settings->pointSizes);
    record->module = settings->templateModule;
    record->templateId = settings->templateId;
    record->user = this;
    record->procedure = procedure;

    // This and the record must be ready before the call of show, since a modal dialog runs
    // entirely within it.
    setDefaultProcedure(entryPoint("WinDefFontDlgProc"));
    const auto show = reinterpret_cast<decltype(&WinFontDlg)>(entryPoint("WinFontDlg"));
    if (!show(parent ? parent->handle().value() : +WINDOW_DESKTOP,
              owner ? owner->handle().value() : 0, record.get()))
        IException::throwGUIError("WinFontDlg", IEXCEPTION_LOCATION());
}

IFontDialog::~IFontDialog()
{
    // The handlers go silent before WinDestroyWindow() sends its last messages. These still pass
    // through procedure(), so the window must go while the record exists.
    silenceHandlers();
    if (isModeless() && isValid())
        WinDestroyWindow(handle());
    if (record->state)
        finishDialog();
}

unsigned long IFontDialog::procedure(unsigned window, unsigned message, unsigned long parameter1,
                                     unsigned long parameter2)
{
    const auto* record = static_cast<const FontDialogRecord*>(WinQueryWindowPtr(window, 0));
    auto& dialog = *static_cast<IFontDialog*>(record->user);
    // The font is set before the message is dispatched, so a handler's fontApplied() already finds
    // the new one.
    if (message == FNTM_APPLY)
        dialog.setChosenFont();
    return dialog.dispatchMessage(window, message, parameter1, parameter2);
}

void IFontDialog::setChosenFont()
{
    // Without a font the choice is had only from the queries. The font is not owned here: it must
    // live as long as a modeless dialog may still write to it.
    if (settings->font)
        settings->font->setFromDialog(*this);
}

void IFontDialog::windowStarts()
{
    takePlace(settings->position, record->x, record->y);
    IStandardDialog::windowStarts();
}

void IFontDialog::windowEnds()
{
    // After Cancel the font stays as it was, or as the last Apply has set it.
    if (okPressed())
        setChosenFont();
}

unsigned long IFontDialog::platformStyleBits(const IWindow::Style& style,
                                             Boolean extendedOnly) const
{
    // Style bits are handed over as they are, so these constants must equal the platform's flags.
    static_assert(helpButton == SDF_HELPBUTTON && applyButton == SDF_APPLYBUTTON &&
                  modeless == SDF_MODELESS && resetButton == FNTS_RESETBUTTON &&
                  bitmapOnly == FNTS_BITMAPONLY && vectorOnly == FNTS_VECTORONLY &&
                  fixedWidthOnly == FNTS_FIXEDWIDTHONLY &&
                  proportionalOnly == FNTS_PROPORTIONALONLY &&
                  noSynthesizedFonts == FNTS_NOSYNTHESIZEDFONTS);
    // The mask keeps bits that are no font dialog options out of the record's flags.
    return extendedOnly ? IFrameWindow::platformStyleBits(style, true)
                        : style.windowBits() & FNTS_OPTIONS;
}

// ---- What was chosen

long IFontDialog::dialogResult() const { return record->answer; }
long IFontDialog::platformResult() const { return record->result; }
IBase::Boolean IFontDialog::isModeless() const { return record->flags & SDF_MODELESS; }
// Drops a fraction: 10.5 points are 688128, and shifted by 16 that gives 10.
long IFontDialog::pointSize() const { return record->pointSize >> 16; }
long IFontDialog::nominalPointSize() const { return record->nominalPointSize; }
unsigned long IFontDialog::weightClass() const { return record->weight; }
unsigned long IFontDialog::widthClass() const { return record->width; }
long IFontDialog::emHeight() const { return record->emHeight; }
long IFontDialog::xHeight() const { return record->xHeight; }
long IFontDialog::externalLeading() const { return record->externalLeading; }
IString IFontDialog::fontFamily() const { return family; }
const FontAttributes& IFontDialog::fontAttributes() const { return record->attributes; }

// Fonts know no dialogs.
IFont& IFont::setFromDialog(const IFontDialog& dialog, const IPresSpaceHandle& space)
{
    return setTo(dialog.fontAttributes(), dialog.pointSize(), space);
}

// ---- Settings and handler

// A constant font may be set all the same: programs give the address of the one they keep.
IFontDialog::Settings& IFontDialog::Settings::setFont(const IFont* newFont)
{
    font = const_cast<IFont*>(newFont);
    // A null font leaves a size that was set before as it is.
    if (font)
        pointSize = 0; // the font's own, until another is set
    return *this;
}
IFontDialog::Settings& IFontDialog::Settings::setTitle(const IResourceId& text)
{
    takeText(title, text);
    return *this;
}
IFontDialog::Settings& IFontDialog::Settings::setDialogTemplate(const IResourceId& id)
{
    templateModule = id.resourceLibrary().handle();
    templateId = id.id();
    return *this;
}

IBase::Boolean IFontDialogHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != FNTM_APPLY && event.eventId() != WM_DESTROY)
        return false;
    // Null if the event's window is no font dialog; then nothing is called.
    auto* const dialog = dynamic_cast<IFontDialog*>(event.window());
    // Apply is reported for modal and modeless dialogs alike, the end only for modeless ones. A
    // modal dialog's end shows in its constructor returning.
    if (dialog && event.eventId() == FNTM_APPLY)
        fontApplied(dialog);
    else if (dialog && dialog->isModeless())
        modelessDialogEnded(dialog);
    // The event is left unhandled, whatever modelessDialogEnded() answers.
    return false;
}

IBase::Boolean IFontDialogHandler::modelessDialogEnded(IFontDialog*) { return true; }
