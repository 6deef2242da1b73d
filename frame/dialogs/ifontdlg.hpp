// Lets the user choose a font. A font in the settings is where the choice begins, and is set to
// what was chosen.
//
//   #include <ifont.hpp>
//   IFont font(&canvas);
//   if (IFontDialog(nullptr, &frame, IFontDialog::Settings(&font)).okPressed())
//       canvas.setFont(font);
#pragma once
#include "ihandler.hpp"
#include "istddlg.hpp"
#include "platform/graphics/drawingrecords.h"

class IFont;
class IFontDialog;
struct FontDialogRecord;

// Hears of the Apply button, and that a modeless dialog has ended.
class IFontDialogHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    // Derived handlers may end with this one, which does nothing and answers true.
    virtual Boolean modelessDialogEnded(IFontDialog* endingDialog) = 0;
    // The font of the settings is set to the choice, and the dialog goes on.
    virtual void fontApplied(IFontDialog*) {}
};

class IFontDialog : public IStandardDialog
{
public:
    using Style = IStyleOf<IFontDialog>;
    static constexpr Style noStyle{0, 0};
    static constexpr Style helpButton{0x8, 0};
    static constexpr Style applyButton{0x10, 0};
    static constexpr Style resetButton{0x20, 0};
    static constexpr Style modeless{0x40, 0};
    static constexpr Style bitmapOnly{0x100, 0};
    static constexpr Style vectorOnly{0x200, 0};
    static constexpr Style fixedWidthOnly{0x400, 0};
    static constexpr Style proportionalOnly{0x800, 0};
    static constexpr Style noSynthesizedFonts{0x1000, 0};
    static constexpr Style classDefaultStyle = resetButton;
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    class Settings;

    IFontDialog(IWindow* parent, IWindow* owner, IHandler* handler, const Style& style,
                const Settings& settings);
    IFontDialog(IWindow* parent, IWindow* owner, const Style& style, const Settings& settings);
    IFontDialog(IWindow* parent, IWindow* owner, const Settings& settings,
                const Style& style = defaultStyle());
    IFontDialog(IWindow* parent, IWindow* owner, const Style& style = defaultStyle());
    ~IFontDialog() override;

    long dialogResult() const override;
    long platformResult() const override;
    Boolean isModeless() const override;

    long pointSize() const;
    long nominalPointSize() const; // in tenths
    unsigned long weightClass() const;
    unsigned long widthClass() const;
    long emHeight() const;
    long xHeight() const;
    long externalLeading() const;
    IString fontFamily() const;
    const FontAttributes& fontAttributes() const;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;

protected:
    void windowStarts() override;
    void windowEnds() override;

private:
    void setChosenFont();
    void initialize(IWindow* parent, IWindow* owner, const Style& style, IHandler* programsHandler,
                    const Settings& settings);
    static unsigned long procedure(unsigned window, unsigned message, unsigned long parameter1,
                                   unsigned long parameter2);

    // The record points to the others.
    std::unique_ptr<const Settings> settings;
    char family[32] = "";
    std::unique_ptr<FontDialogRecord> record;
};

class IFontDialog::Settings : public IVBase
{
public:
    explicit Settings(const IFont* font = nullptr) { setFont(font); }

    Settings& setFont(const IFont* newFont);
    Settings& setTitle(const char* text) { return title = text, *this; }
    Settings& setTitle(const IResourceId& text);
    Settings& setPreviewText(const char* text) { return previewText = text, *this; }
    Settings& setPointSizeList(const char* sizes) { return pointSizes = sizes, *this; }
    Settings& setFamily(const char* name) { return family = name, *this; }
    Settings& setPointSize(unsigned long points) { return pointSize = points, *this; }
    Settings& setPosition(const IPoint& place) { return position = place, *this; }
    // Whose fonts are offered. Without any, those of the screen.
    Settings& setScreenPS(const IPresSpaceHandle& space) { return screen = space, *this; }
    Settings& setPrinterPS(const IPresSpaceHandle& space) { return printer = space, *this; }
    // A template of the program's own, with the ids of platform/dialogs/dialogids.h.
    Settings& setDialogTemplate(const IResourceId& id);

private:
    friend class IFontDialog;

    IFont* font = nullptr;
    IString title, previewText, pointSizes, family;
    unsigned long pointSize = 0;
    IPoint position; // 0, 0: in the middle
    IPresSpaceHandle screen, printer;
    IModuleHandle templateModule;
    unsigned long templateId = 0;
};
