// The dialogs in which users choose files and fonts. They lie in a module that programs load when
// they first need one. The caller's record holds what the dialog starts with and what the user has
// chosen.
#pragma once
#include "platform/dialogs/dialogids.h"
#include "platform/graphics/fonts.h"
#include "platform/kernel/modules.h"
#include "platform/window/namedbits.h"
#include "platform/window/window.h"

inline constexpr char STANDARD_DIALOGS[] = "PANELDLG";

// Of both dialogs.
enum StandardDialogFlag : uint32_t {
    SDF_CENTER = 0x1, // on the owner; else where the record says
    SDF_CUSTOM = 0x2, // from the program's own template, with these ids as far as it needs them
    SDF_HELPBUTTON = 0x8,
    SDF_APPLYBUTTON = 0x10,
    SDF_MODELESS = 0x40,
};

// ---- Files

enum FileDialogFlag : uint32_t {
    FDS_ENABLEFILELB = 0x800, // the list is of use when a file is to be written, too
    FDS_MULTIPLESEL = 0x400,
    FDS_SAVEAS_DIALOG = 0x200,
    FDS_OPEN_DIALOG = 0x100,
    FDS_FILTERUNION = 0x4, // files that fit the pattern or the type, not only those that fit both
};

// Which styles of the class can set. 0xA0 has no effect.
constexpr uint32_t FDS_OPTIONS = namedBits<StandardDialogFlag> | namedBits<FileDialogFlag> | 0xA0;

constexpr uint32_t operator|(StandardDialogFlag one, FileDialogFlag other)
{
    return uint32_t{one} | other;
}

enum FileDialogMessage : uint32_t {
    FDM_FILTER = 0x1028, // p1: name; 0: the file is not listed
    FDM_VALIDATE,        // p1: full name; 0: the user has to choose another one
};

struct FileDialogState;

struct FileDialogRecord
{
    uint32_t size = sizeof(FileDialogRecord);
    uint32_t flags = 0;
    void* user = nullptr;
    int32_t answer = 0; // the button that ended it
    int32_t result = 0; // 0: no error
    const char* title = nullptr;
    const char* okText = nullptr;
    WindowProcedure procedure = nullptr; // calls WinDefFileDlgProc for all that it doesn't do
    const char* firstType = nullptr;
    const char* const* types = nullptr; // ended by a null pointer, as the drives are
    const char* firstDrive = nullptr;
    const char* const* drives = nullptr;
    ModuleHandle module = 0; // of the program's own template
    char file[4096] = "";    // a name or a pattern; then the full name
    char** files = nullptr;  // all that were chosen, for WinFreeFileDlgList
    uint32_t fileCount = 0;
    uint16_t templateId = 0;
    int16_t x = 0, y = 0;
    int16_t type = -1; // among the types
    FileDialogState* state = nullptr;
};

// ---- Fonts

enum FontDialogFlag : uint32_t {
    FNTS_RESETBUTTON = 0x20,
    FNTS_INITFROMFATTRS = 0x80,
    FNTS_BITMAPONLY = 0x100,
    FNTS_VECTORONLY = 0x200,
    FNTS_FIXEDWIDTHONLY = 0x400,
    FNTS_PROPORTIONALONLY = 0x800,
    FNTS_NOSYNTHESIZEDFONTS = 0x1000, // bold and italic only where the family has such a font
};

// Which styles of the class can set.
constexpr uint32_t FNTS_OPTIONS = namedBits<StandardDialogFlag> | namedBits<FontDialogFlag>;

constexpr uint32_t operator|(StandardDialogFlag one, FontDialogFlag other)
{
    return uint32_t{one} | other;
}
// The user wants to see the choice, which the record holds by then; the dialog goes on.
constexpr uint32_t FNTM_APPLY = 0x1030;
enum FontDialogResult : uint32_t { FNTF_SCREENFONTSELECTED = 0x4, FNTF_PRINTERFONTSELECTED = 0x8 };

struct FontDialogState;

struct FontDialogRecord
{
    uint32_t size = sizeof(FontDialogRecord);
    SpaceHandle screen = 0, printer = 0; // whose fonts are offered
    const char* title = nullptr;
    const char* preview = nullptr;
    const char* sizes = nullptr;         // separated by blanks
    WindowProcedure procedure = nullptr; // calls WinDefFontDlgProc for all that it doesn't do
    char* family = nullptr;
    Fixed pointSize = 0;
    uint32_t flags = 0;
    uint32_t chosen = 0;                        // FontDialogResult
    int32_t foreground = -27, background = -47; // of the preview
    void* user = nullptr;
    int32_t answer = 0, result = 0; // as with files
    int32_t emHeight = 0, xHeight = 0, externalLeading = 0;
    ModuleHandle module = 0;
    FontAttributes attributes{.usRecordLength = sizeof(FontAttributes)};
    int16_t nominalPointSize = 0;
    uint16_t weight = 5, width = 5; // 5: normal
    int16_t x = 0, y = 0;
    uint16_t templateId = 0;
    uint16_t familySize = 0; // of the buffer
    FontDialogState* state = nullptr;
};

LAYER_CALLS_BEGIN
// A modal dialog has ended when these return; of a modeless one they answer the window. 0: refused.
MessageWord WinFileDlg(WindowHandle parent, WindowHandle owner, FileDialogRecord* record);
MessageWord WinFontDlg(WindowHandle parent, WindowHandle owner, FontDialogRecord* record);
MessageWord WinDefFileDlgProc(WindowHandle dialog, uint32_t message, MessageWord p1,
                              MessageWord p2);
MessageWord WinDefFontDlgProc(WindowHandle dialog, uint32_t message, MessageWord p1,
                              MessageWord p2);
bool WinFreeFileDlgList(char** files);
LAYER_CALLS_END
