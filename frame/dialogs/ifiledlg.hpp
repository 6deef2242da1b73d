// Lets the user choose files to be opened, or a name to save one under. The object is complete when
// the user has; a modeless dialog tells its IFileDialogHandler.
//
//   const auto settings = IFileDialog::Settings().addFileType("*.txt").setInitialFileType("*.txt");
//   IFileDialog dialog(nullptr, &frame, settings);
//   if (dialog.okPressed())
//       std::puts(dialog.fileName());
#pragma once
#include "ifildhdr.hpp"
#include "istddlg.hpp"
#include <optional>
#include <vector>

struct FileDialogRecord;

class IFileDialog : public IStandardDialog
{
public:
    using Style = IStyleOf<IFileDialog>;
    static constexpr Style noStyle{0, 0};
    static constexpr Style filterUnion{0x4, 0};
    static constexpr Style helpButton{0x8, 0};
    static constexpr Style applyButton{0x10, 0};
    static constexpr Style preloadVolumeInfo{0x20, 0};
    static constexpr Style modeless{0x40, 0};
    static constexpr Style includeEAs{0x80, 0};
    static constexpr Style multipleSelection{0x400, 0};
    static constexpr Style enableFileListBox{0x800, 0}; // when saving, too
    static constexpr Style classDefaultStyle = noStyle;
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    class Settings;

    // Shown at once. Without an owner nothing is kept from the user meanwhile.
    IFileDialog(IWindow* parent, IWindow* owner, IHandler* handler, const Style& style,
                const Settings& settings);
    IFileDialog(IWindow* parent, IWindow* owner, const Style& style, const Settings& settings);
    IFileDialog(IWindow* parent, IWindow* owner, const Settings& settings,
                const Style& style = defaultStyle());
    IFileDialog(IWindow* parent, IWindow* owner, const Style& style = defaultStyle());
    ~IFileDialog() override;

    long dialogResult() const override;
    long platformResult() const override;
    Boolean isModeless() const override;

    unsigned long selectedFileCount() const;
    // Of several files, counted from 0. Empty when there are fewer.
    IString fileName(unsigned long index = 0) const;
    IString selectedType() const;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;

protected:
    void windowStarts() override;

private:
    void initialize(IWindow* parent, IWindow* owner, const Style& style, IHandler* programsHandler,
                    const Settings& settings);
    static unsigned long procedure(unsigned window, unsigned message, unsigned long parameter1,
                                   unsigned long parameter2);

    // The record points to the others.
    std::unique_ptr<const Settings> settings;
    std::vector<const char*> types, drives;
    std::unique_ptr<FileDialogRecord> record;
};

// Patterns among the file types, such as "*.cpp;*.hpp", choose what is listed.
class IFileDialog::Settings : public IVBase
{
public:
    Settings& setTitle(const char* text) { return titleText = text, *this; }
    Settings& setTitle(const IResourceId& text);
    Settings& setOKButtonText(const char* text) { return okText = text, *this; }
    Settings& setOKButtonText(const IResourceId& text);
    // A name, a pattern or a folder to begin with.
    Settings& setFileName(const char* name) { return file = name, *this; }
    Settings& setInitialDrive(const char* drive) { return firstDrive = drive, *this; }
    Settings& setInitialFileType(const char* type) { return firstType = type, *this; }
    Settings& addFileType(const char* type) { return types.emplace_back(type), *this; }
    Settings& addDrive(const char* drive) { return drives.emplace_back(drive), *this; }
    // A template of the program's own, with the ids of platform/dialogs/dialogids.h.
    Settings& setDialogTemplate(const IResourceId& id);
    Settings& setPosition(const IPoint& position) { return place = position, *this; }
    Settings& setOpenDialog() { return isSaveAs = false, *this; }
    // Also answers the name of a file that exists, without a question: that is the program's, as in
    // samples/letters, or the user loses what is in there.
    Settings& setSaveAsDialog() { return isSaveAs = true, *this; }
    Boolean isOpenDialog() const { return !isSaveAs; }

    IString title() const { return titleText; }
    IString okButtonText() const { return okText; }
    IString fileName() const { return file; }
    IString initialDrive() const { return firstDrive; }
    IString initialFileType() const { return firstType; }
    Boolean isPositionSet() const { return place.has_value(); }
    IPoint position() const { return place.value_or(IPoint()); }

private:
    friend class IFileDialog;

    IString titleText, okText, file, firstDrive, firstType;
    std::vector<IString> types, drives;
    std::optional<IPoint> place; // else in the middle
    IModuleHandle templateModule;
    unsigned long templateId = 0;
    bool isSaveAs = false;
};
