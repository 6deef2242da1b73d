/*
 * Fills a record from the settings and the style, shows the platform's file dialog with it and
 * afterwards answers from the same record what was chosen. The constructors all end in
 * initialize(), and a modal dialog is over when that returns. Meanwhile the window's messages
 * enter through procedure(), which finds the object by the record. The record holds bare pointers
 * into the settings and the two lists, so these must stay unchanged as long as it is in use.
 */
#include "ifiledlg.hpp"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "ithread.hpp"
#include "platform/dialogs/standarddialogs.h"
#include "styleflags.h"
#include <cstring>

DEFAULT_STYLE(IFileDialog)

IFileDialog::IFileDialog(IWindow* parent, IWindow* owner, IHandler* handler, const Style& style,
                         const Settings& settings)
{
    initialize(parent, owner, style, handler, settings);
}
IFileDialog::IFileDialog(IWindow* parent, IWindow* owner, const Style& style,
                         const Settings& settings)
    : IFileDialog(parent, owner, nullptr, style, settings)
{}
IFileDialog::IFileDialog(IWindow* parent, IWindow* owner, const Settings& settings,
                         const Style& style)
    : IFileDialog(parent, owner, nullptr, style, settings)
{}
IFileDialog::IFileDialog(IWindow* parent, IWindow* owner, const Style& style)
    : IFileDialog(parent, owner, nullptr, style, Settings())
{}

// Ended by a null pointer. None for an empty list.
static std::vector<const char*> pointersTo(const std::vector<IString>& texts)
{
    // The pointers are borrowed from the strings in texts, which must outlive the list. One type
    // "*.txt" gives two entries, the pattern and the null.
    std::vector<const char*> pointers(texts.begin(), texts.end());
    if (!pointers.empty())
        pointers.push_back(nullptr);
    return pointers;
}
static unsigned long handleOf(const IWindow* window)
{
    return window ? window->handle().value() : 0;
}

void IFileDialog::initialize(IWindow* parent, IWindow* owner, const Style& style,
                             IHandler* programsHandler, const Settings& given)
{
    IThread::current().initializeGUI();
    handler = programsHandler;
    // The pointers below are taken from this copy and not from given, which may be a temporary,
    // such as the Settings() of the shortest constructor.
    settings = std::make_unique<Settings>(given);
    types = pointersTo(settings->types);
    drives = pointersTo(settings->drives);
    setExtendedStyle(extendedStyle() | style.extendedBits());

    record = std::make_unique<FileDialogRecord>();
    record->flags = platformStyleBits(style) |
                    (settings->isSaveAs ? FDS_SAVEAS_DIALOG : FDS_OPEN_DIALOG) |
                    flagIf(!settings->place, SDF_CENTER) | flagIf(settings->templateId, SDF_CUSTOM);
    // procedure() gets from the window to this object by this pointer, so it must be set before
    // the dialog is shown.
    record->user = this;
    record->title = textOrNone(settings->titleText);
    record->okText = textOrNone(settings->okText);
    record->procedure = procedure;
    record->firstType = textOrNone(settings->firstType);
    record->types = types.empty() ? nullptr : types.data();
    record->firstDrive = textOrNone(settings->firstDrive);
    record->drives = drives.empty() ? nullptr : drives.data();
    record->module = settings->templateModule;
    record->templateId = settings->templateId;
    // strcpy() writes a null after the text, so a name exactly as long as the array is already too
    // long.
    if (settings->file.length() >= sizeof record->file)
        IException::assertParameter("fileName.length() < 4096", IEXCEPTION_LOCATION());
    std::strcpy(record->file, settings->file);

    // Must come before the call of show: a modal dialog handles its messages inside that call.
    setDefaultProcedure(entryPoint("WinDefFileDlgProc"));
    const auto show = reinterpret_cast<decltype(&WinFileDlg)>(entryPoint("WinFileDlg"));
    if (!show(parent ? handleOf(parent) : +WINDOW_DESKTOP, handleOf(owner), record.get()))
        IException::throwGUIError("WinFileDlg", IEXCEPTION_LOCATION());
}

IFileDialog::~IFileDialog()
{
    // Comes first because WinDestroyWindow() still sends messages through procedure() to this
    // object, whose derived parts have gone by now.
    silenceHandlers();
    if (isModeless() && isValid())
        WinDestroyWindow(handle());
    if (record->state)
        finishDialog();
    // The list of several files was made by the platform and goes back through its own function.
    // The record that points to it is freed only after this body.
    if (record->files)
        reinterpret_cast<decltype(&WinFreeFileDlgList)>(entryPoint("WinFreeFileDlgList"))(
            record->files);
}

unsigned long IFileDialog::procedure(unsigned window, unsigned message, unsigned long parameter1,
                                     unsigned long parameter2)
{
    // The platform calls this without an object. The window keeps the record's address at offset
    // 0, and the record's user is the dialog.
    const auto* record = static_cast<const FileDialogRecord*>(WinQueryWindowPtr(window, 0));
    return static_cast<IFileDialog*>(record->user)
        ->dispatchMessage(window, message, parameter1, parameter2);
}

void IFileDialog::windowStarts()
{
    // Without a place initialize() has set SDF_CENTER instead, and there is nothing to do here.
    if (settings->place)
        takePlace(*settings->place, record->x, record->y);
    IStandardDialog::windowStarts();
}

unsigned long IFileDialog::platformStyleBits(const IWindow::Style& style,
                                             Boolean extendedOnly) const
{
    // Style bits go to the platform untranslated, so a constant here that differs from its flag
    // must stop the build.
    static_assert(helpButton == SDF_HELPBUTTON && applyButton == SDF_APPLYBUTTON &&
                  modeless == SDF_MODELESS && filterUnion == FDS_FILTERUNION &&
                  multipleSelection == FDS_MULTIPLESEL && enableFileListBox == FDS_ENABLEFILELB);
    return extendedOnly ? IFrameWindow::platformStyleBits(style, true)
                        : style.windowBits() & FDS_OPTIONS;
}

// ---- What was chosen

long IFileDialog::dialogResult() const { return record->answer; }
long IFileDialog::platformResult() const { return record->result; }
IBase::Boolean IFileDialog::isModeless() const { return record->flags & SDF_MODELESS; }
unsigned long IFileDialog::selectedFileCount() const { return record->fileCount; }

IString IFileDialog::fileName(unsigned long index) const
{
    // The first name has a field of its own and needs no list. With a fileCount of 3, indexes 1
    // and 2 are read from the list, and 3 gives an empty string.
    if (index == 0)
        return record->file;
    return record->files && index < record->fileCount ? record->files[index] : "";
}

IString IFileDialog::selectedType() const
{
    // The number counts within the list that initialize() handed over. A negative one, or no list
    // at all, gives an empty string.
    return record->types && record->type >= 0 ? record->types[record->type] : "";
}

// ---- Settings

IFileDialog::Settings& IFileDialog::Settings::setTitle(const IResourceId& text)
{
    takeText(titleText, text);
    return *this;
}
IFileDialog::Settings& IFileDialog::Settings::setOKButtonText(const IResourceId& text)
{
    takeText(okText, text);
    return *this;
}
IFileDialog::Settings& IFileDialog::Settings::setDialogTemplate(const IResourceId& id)
{
    // An id other than 0 is what makes initialize() set SDF_CUSTOM; with 0 the module has no
    // effect on the flags.
    templateModule = id.resourceLibrary().handle();
    templateId = id.id();
    return *this;
}
