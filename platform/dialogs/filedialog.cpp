/*
 * Runs the dialog in which a user picks files to open or a name to save under. WinDefFileDlgProc
 * receives the messages: it lets start fill the dialog, passes events of the lists to hearItem,
 * and hands the rest to commonProcedure with takeChoice as the meaning of OK. The folder and
 * pattern in FileDialogState decide what the lists show, so a change of either is followed by
 * enter, which lists again. A choice that is a folder, a pattern or a missing file keeps the
 * dialog open; otherwise choose writes the names to the caller's record.
 */
#include "platform/controls/combobox.h"
#include "platform/controls/listbox.h"
#include "platform/dialogs/commondialog.h"
#include "platform/dialogs/filenames.h"
#include "platform/kernel/characters.h"
#include "platform/window/words.h"
#include <new>
#include <string.h>

using std::filesystem::path;

struct FileDialogState
{
    // Kept without a slash at the end, except for the root; enter sees to that.
    path folder;
    std::string pattern = "*";
};

static constexpr auto& recordOf = dialogRecord<FileDialogRecord>;

// What the user types takes the place of a name that he was offered.
static void offerName(WindowHandle dialog, const std::string& name)
{
    setTextOfItem(dialog, FILEDLG_NAME, name);
    tellItem(dialog, FILEDLG_NAME, EM_SETSEL, halves(0, name.size()));
}

// An English text with a place for another one, in the user's language.
static std::string filledIn(const char* english, const std::string& text)
{
    std::string whole = inUsersLanguage(english);
    // The English text and its translation must both hold "%s", as replace throws when find gives
    // npos. A percent sign in the inserted text stays as it is, since nothing is formatted.
    return whole.replace(whole.find("%s"), 2, text);
}

// ---- Looking around

// The chosen type, where types are patterns.
static std::string typePattern(WindowHandle dialog)
{
    const std::string type = listText(dialog, FILEDLG_TYPE, selectedAfter(dialog, FILEDLG_TYPE));
    // A type that is a plain name, such as "All files", sifts nothing and so counts as "*".
    return isPattern(type) ? type : "*";
}

// Fills both lists anew from the state and the chosen type. It leaves the name field alone, so
// hearItem can call it on a change of type without losing what was typed.
static void list(WindowHandle dialog)
{
    const FileDialogState& state = *recordOf(dialog).state;
    const std::string type = typePattern(dialog);
    const bool isEither = recordOf(dialog).flags & FDS_FILTERUNION;
    // With FDS_FILTERUNION, the pattern "a*" and the type "*.txt" become "a*;*.txt", and a file
    // needs to fit only one. Otherwise the pattern sifts here and the type in the loop below.
    const FolderContents contents =
        contentsOf(state.folder, isEither ? state.pattern + ";" + type : state.pattern);
    setTextOfItem(dialog, FILEDLG_FOLDER, processText(state.folder));

    tellItem(dialog, FILEDLG_FOLDERS, LM_DELETEALL);
    // The root has no relative part and so gets no way up.
    if (state.folder.has_relative_path())
        addText(dialog, FILEDLG_FOLDERS, "..");
    const char* const* drive = recordOf(dialog).drives;
    // Only drives that lead to an existing folder are listed. The error code keeps is_directory
    // from throwing.
    for (std::error_code error; drive && *drive; ++drive)
        if (is_directory(wholeName(state.folder, *drive), error))
            addText(dialog, FILEDLG_FOLDERS, *drive);
    for (const std::string& folder : contents.folders)
        addText(dialog, FILEDLG_FOLDERS, folder);

    tellItem(dialog, FILEDLG_FILES, LM_DELETEALL);
    size_t unlisted = 0;
    // The order of the tests matters: the program is asked only about files that fit the type, and
    // addText comes last, so that the count holds only files that passed both tests but found the
    // list full.
    for (const std::string& file : contents.files)
        if ((isEither || matches(file, type)) &&
            WinSendMsg(dialog, FDM_FILTER, reinterpret_cast<MessageWord>(file.c_str()), 0) &&
            !addText(dialog, FILEDLG_FILES, file))
            ++unlisted;
    // Set at each listing, so that an earlier note goes away once all files fit.
    setTextOfItem(dialog, FILEDLG_UNLISTED,
                  unlisted ? filledIn("Files not listed: %s. A name such as \"a*\" finds them.",
                                      std::to_string(unlisted))
                           : "");
}

static void enter(WindowHandle dialog, const path& folder)
{
    FileDialogState& state = *recordOf(dialog).state;
    // lexically_normal leaves a slash behind: ".." from "/home/a" gives "/home/", whose last part
    // is empty. parent_path makes "/home" of it.
    state.folder =
        folder.has_filename() || !folder.has_relative_path() ? folder : folder.parent_path();
    offerName(dialog, state.pattern == "*" ? "" : state.pattern);
    list(dialog);
}

static void warn(WindowHandle dialog, const char* english, const path& name)
{
    const std::string text = filledIn(english, processText(name));
    WinMessageBox(WINDOW_DESKTOP, dialog, text.c_str(), textOf(dialog).c_str(), 0,
                  MB_OK | MB_WARNING);
}

// One that the user may not read looks empty, but leads on to others.
static void visit(WindowHandle dialog, const path& folder)
{
    enter(dialog, folder);
    std::error_code error;
    // Opened only to learn of a failure, which contentsOf keeps to itself. The folder has been
    // entered by then, so the lists already show it while the message is up.
    const std::filesystem::directory_iterator first(folder, error);
    if (error)
        warn(dialog, "The folder \"%s\" can't be read.", folder);
}

static void enterSelected(WindowHandle dialog)
{
    const int32_t selected = selectedAfter(dialog, FILEDLG_FOLDERS);
    if (selected < 0)
        return;
    // Read before visit, because enter puts the pattern into this field.
    const std::string name = textOfItem(dialog, FILEDLG_NAME);
    const bool isForWriting = recordOf(dialog).flags & FDS_SAVEAS_DIALOG;
    visit(dialog,
          wholeName(recordOf(dialog).state->folder, listText(dialog, FILEDLG_FOLDERS, selected)));
    tellItem(dialog, FILEDLG_FOLDERS, LM_SELECTITEM, 0, 1); // where the keyboard goes on
    if (isForWriting)
        offerName(dialog, name); // the file goes there under the same name
}

// ---- Choosing

// The files that are selected in the list, unless the user has typed another name since.
static std::vector<path> pickedFiles(WindowHandle dialog)
{
    const path& folder = recordOf(dialog).state->folder;
    std::vector<path> names;
    // Each round looks for the next selected entry after the last one found; -1 begins at the top
    // and a negative result ends the loop.
    for (int32_t at = -1; (at = selectedAfter(dialog, FILEDLG_FILES, at)) >= 0;) {
        names.push_back(folder / hostText(listText(dialog, FILEDLG_FILES, at)));
        if (!(recordOf(dialog).flags & FDS_MULTIPLESEL))
            break;
    }
    // hearItem puts the first selected name into the field, so comparing that one is enough. With
    // "a.txt" and "b.txt" selected and "a.txt" in the field, both are meant; once the user types
    // "c.txt", the result is empty and choose goes by the field.
    const bool isMeant =
        !names.empty() && names[0].filename() == hostText(textOfItem(dialog, FILEDLG_NAME));
    return isMeant ? names : std::vector<path>();
}

// A file may be saved under a name that looks like a pattern, unless others fit it. But where the
// dialog comes up with "*.txt", nobody has typed a name.
static bool isMeantAsPattern(WindowHandle dialog, const path& name, bool isOffered)
{
    const std::string text = processText(name.filename());
    if (!isPattern(text) || !(recordOf(dialog).flags & FDS_SAVEAS_DIALOG))
        return isPattern(text);
    std::error_code error;
    // Saving as "what?.txt" takes the text as a name if such a file exists, even as a link that
    // leads nowhere, or if no file in the folder fits it. An offered text that begins with "*" is
    // a pattern even when nothing fits.
    return !exists(symlink_status(name, error)) &&
           ((isOffered && text[0] == '*') || !contentsOf(name.parent_path(), text).files.empty());
}

// A name that is none leads to another place, and the dialog goes on.
static bool leadsOn(WindowHandle dialog, const path& name, bool isPicked)
{
    std::error_code error;
    std::string& pattern = recordOf(dialog).state->pattern;
    const std::string text = processText(name.filename());
    // A picked file exists under its name, so a "*" in it makes no pattern. The comparison with
    // the old pattern tells whether the field still shows what was offered.
    if (!isPicked && isMeantAsPattern(dialog, name, text == pattern)) {
        // Set before enter, which shows the pattern and lists by it.
        pattern = text;
        enter(dialog, name.parent_path());
        return true;
    }
    // status follows links, so a link to a folder is entered like the folder itself.
    const std::filesystem::file_type type = status(name, error).type();
    if (type == std::filesystem::file_type::directory) {
        visit(dialog, name);
        return true;
    }
    // Only not_found holds a file back, and only when opening; any other failure to query it lets
    // the name through.
    const bool isMissing =
        recordOf(dialog).flags & FDS_OPEN_DIALOG && type == std::filesystem::file_type::not_found;
    if (isMissing)
        warn(dialog, "There is no file \"%s\".", name);
    return isMissing;
}

// One block: the pointers, then the texts.
static char** listOf(const std::vector<std::string>& names)
{
    // One pointer more than there are names: calloc leaves it null, and it ends the list. With
    // pointers of 8 bytes, "a" and "bc" need 3 * 8 + 2 + 3 = 29 bytes.
    size_t size = (names.size() + 1) * sizeof(char*);
    for (const std::string& name : names)
        size += name.size() + 1;
    auto** const list = static_cast<char**>(calloc(1, size));
    if (!list)
        return nullptr;
    char* text = reinterpret_cast<char*>(list + names.size() + 1);
    for (size_t i = 0; i < names.size(); ++i) {
        list[i] = strcpy(text, names[i].c_str());
        text += names[i].size() + 1;
    }
    return list;
}
// A single free does for the whole list, because listOf puts pointers and texts into one block.
// Null is allowed.
bool WinFreeFileDlgList(char** files)
{
    free(files);
    return true;
}

// False: the user has to choose another one.
static bool choose(WindowHandle dialog)
{
    std::vector<path> paths = pickedFiles(dialog);
    const bool isPicked = !paths.empty();
    if (!isPicked)
        paths = {wholeName(recordOf(dialog).state->folder, textOfItem(dialog, FILEDLG_NAME))};
    // Several paths can only come from the list, so only a single one is checked for leading
    // elsewhere.
    if (paths.size() == 1 && leadsOn(dialog, paths[0], isPicked))
        return false;
    std::vector<std::string> names;
    for (const path& chosen : paths)
        names.push_back(processText(chosen));
    // The program is asked about each name before the record changes, so a refusal leaves the
    // record as it was. It may also destroy the dialog while answering, hence the look at the
    // window before going on.
    for (const std::string& name : names)
        if (!WinSendMsg(dialog, FDM_VALIDATE, reinterpret_cast<MessageWord>(name.c_str()), 0) ||
            !WinIsWindow(0, dialog))
            return false;

    FileDialogRecord& record = recordOf(dialog);
    // The typed name is limited to the buffer, but the folder in front can make the whole too
    // long. The zero at the end needs a place, too.
    if (names[0].size() >= sizeof record.file)
        return false;
    strcpy(record.file, names[0].c_str());
    // Apply may have left a list from an earlier choice. The field must therefore be null or hold
    // a list made by listOf when the dialog begins.
    WinFreeFileDlgList(record.files);
    record.files = record.flags & FDS_MULTIPLESEL ? listOf(names) : nullptr;
    record.fileCount = static_cast<uint32_t>(names.size());
    // Entry 0 is "All files", so entry 2 is types[1]. A firstType added behind two listed types is
    // entry 3, which gives index 2, the null pointer that ends the types, and so -1.
    const int32_t type = selectedAfter(dialog, FILEDLG_TYPE) - 1;
    const bool isListed = record.types && type >= 0 && record.types[type];
    record.type = static_cast<int16_t>(isListed ? type : -1);
    return true;
}

// ---- The dialog

static void offerTypes(WindowHandle dialog, const FileDialogRecord& record)
{
    int32_t chosen = 0, count = 0;
    addText(dialog, FILEDLG_TYPE, inUsersLanguage("All files"));
    for (; record.types && record.types[count]; ++count) {
        addText(dialog, FILEDLG_TYPE, record.types[count]);
        if (record.firstType && strcmp(record.firstType, record.types[count]) == 0)
            chosen = count + 1;
    }
    // The added entry comes after "All files" and the count listed types, hence the index count +
    // 1.
    if (record.firstType && !chosen) { // without a list, or beside it
        addText(dialog, FILEDLG_TYPE, record.firstType);
        chosen = count + 1;
    }
    tellItem(dialog, FILEDLG_TYPE, LM_SELECTITEM, chosen, 1);
}

// The place to begin may be gone, as with a stick that was pulled out.
static path nearestFolder(path folder)
{
    std::error_code error;
    // "/media/stick/docs" becomes "/media/stick" and then "/media" if neither of the first two
    // exists. The root has no relative part, which ends the loop.
    while (!is_directory(folder, error) && folder.has_relative_path())
        folder = folder.parent_path();
    return folder;
}

static void start(WindowHandle dialog)
{
    FileDialogRecord& record = recordOf(dialog);
    // Needed before anything is listed: list, enter and the test for a pattern all read it.
    record.state = new FileDialogState;
    std::error_code error;
    // Fails when the current folder has been deleted. The user's own folder then takes its place;
    // without HOME that is "/~", from which nearestFolder climbs to the root if there is no such
    // folder.
    path folder = std::filesystem::current_path(error);
    if (error)
        folder = wholeName("/", "~");
    if (record.firstDrive)
        folder = wholeName(folder, record.firstDrive);

    if (record.flags & FDS_SAVEAS_DIALOG) {
        if (!record.title)
            WinSetWindowText(dialog, inUsersLanguage("Save As").c_str());
        setTextOfItem(dialog, DIALOG_OK, inUsersLanguage("Save"));
        WinEnableWindow(WinWindowFromID(dialog, FILEDLG_FILES), record.flags & FDS_ENABLEFILELB);
    }
    // Comes after "Save", so that the caller's own text wins.
    if (record.okText)
        setTextOfItem(dialog, DIALOG_OK, record.okText);
    if (record.flags & FDS_MULTIPLESEL) {
        const WindowHandle files = WinWindowFromID(dialog, FILEDLG_FILES);
        WinSetWindowULong(files, QWL_STYLE, WinQueryWindowULong(files, QWL_STYLE) | LS_EXTENDEDSEL);
    }
    showItem(dialog, FILEDLG_APPLY, record.flags & SDF_APPLYBUTTON);
    showItem(dialog, FILEDLG_HELP, record.flags & SDF_HELPBUTTON);
    tellItem(dialog, FILEDLG_NAME, EM_SETTEXTLIMIT, sizeof record.file - 1);
    offerTypes(dialog, record);

    const path name = wholeName(folder, record.file);
    const bool isFolder = !*record.file || is_directory(name, error);
    if (!isFolder && isMeantAsPattern(dialog, name, true))
        record.state->pattern = processText(name.filename());
    // Must come before offerName, because enter overwrites the name field.
    enter(dialog, nearestFolder(isFolder ? name : name.parent_path()));
    if (!isFolder)
        offerName(dialog, processText(name.filename()));
}

static void hearItem(WindowHandle dialog, uint32_t item, uint32_t code)
{
    if (item == FILEDLG_FOLDERS && code == LN_ENTER) {
        enterSelected(dialog);
    } else if (item == FILEDLG_FILES && code == LN_SELECT) {
        // With several selected, the first one is offered; pickedFiles relies on this.
        const int32_t selected = selectedAfter(dialog, FILEDLG_FILES);
        if (selected >= 0)
            offerName(dialog, listText(dialog, FILEDLG_FILES, selected));
    } else if (item == FILEDLG_FILES && code == LN_ENTER) {
        // Posted rather than sent, so the list finishes its own work before the dialog can end.
        // The message then takes the same way as the OK button.
        WinPostMsg(dialog, WM_COMMAND, DIALOG_OK, 0);
    } else if (item == FILEDLG_TYPE && code == CBN_LBSELECT && recordOf(dialog).state) {
        list(dialog);
    }
}

// OK in the list of folders means the folder.
static bool takeChoice(WindowHandle dialog)
{
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    // A template may lack the list of folders, and its handle is then 0. Without the test of
    // focus, having no focus at all would look like a match.
    if (!focus || focus != WinWindowFromID(dialog, FILEDLG_FOLDERS))
        return choose(dialog);
    enterSelected(dialog);
    return false;
}

MessageWord WinDefFileDlgProc(WindowHandle dialog, uint32_t message, MessageWord p1, MessageWord p2)
{
    switch (message) {
    case WM_INITDLG:
        start(dialog);
        WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(dialog, FILEDLG_NAME));
        // Says that the focus has been set here, so the system doesn't set it to another item.
        return 1;
    case WM_CONTROL:
        hearItem(dialog, lowHalf(p1), highHalf(p1));
        return 0;
    case WM_COMMAND:
        if (lowHalf(p1) == FILEDLG_APPLY)
            choose(dialog);
        break;
    // A program whose own procedure doesn't answer these gets every file listed and every name
    // accepted.
    case FDM_FILTER:
    case FDM_VALIDATE:
        return 1;
    }
    return commonProcedure<FileDialogRecord>(dialog, message, p1, p2, takeChoice, FILEDLG_HELP);
}

MessageWord WinFileDlg(WindowHandle parent, WindowHandle owner, FileDialogRecord* record)
{
    if (!record || record->size != sizeof *record)
        return 0;
    // Cleared before the dialog starts, so that a cancelled one doesn't report an earlier choice.
    record->fileCount = 0;
    record->type = -1;
    return showDialog(parent, owner, *record, WinDefFileDlgProc, 1);
}
