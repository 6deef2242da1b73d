// Help for a frame: shows pages of help files, and answers the F1 key by the frame's help table.
//
//   IHelpWindow help(IHelpWindow::Settings().setTitle("Help on letters").setLibraries("letters"),
//                    &frame);
//
// An IHelpHandler on the frame hears in error() of a file or page that isn't there. When none does,
// a line on stderr names the file.
#pragma once
#include "ireslib.hpp"
#include "istyle.hpp"
#include "iwindow.hpp"
#include <memory>

struct ICaller;
class IDynamicLinkLibrary;
class IFrameWindow;
struct HelpCreation;

class IHelpWindow : public IWindow
{
public:
    using Style = IStyleOf<IHelpWindow>;
    // All look the same so far.
    static constexpr Style noStyle{0, 0};
    static constexpr Style plainStyle{0, 0};
    static constexpr Style classDefaultStyle{1, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    enum HelpType { index, general, contents, keys, using_ };

    class Settings;

    explicit IHelpWindow(IFrameWindow* associated, const Style& style = defaultStyle());
    IHelpWindow(const IResourceId& helpTable, IFrameWindow* associated,
                const Style& style = defaultStyle());
    IHelpWindow(const Settings& settings, IFrameWindow* associated,
                const Style& style = defaultStyle());
    // Wraps a help instance that exists.
    explicit IHelpWindow(const IWindowHandle& instance);
    ~IHelpWindow() override;

    // The one that serves a window. Null when there is none.
    static IHelpWindow* helpWindow(const IWindow* window);

    // Whose help is asked for now, and the window to show it beside.
    virtual IHelpWindow& setActiveWindow(IWindow* active, IWindow* relative = nullptr);
    virtual IHelpWindow& setAssociatedWindow(IFrameWindow* frame);
    // File names, separated by blanks. None: no libraries any more.
    virtual IHelpWindow& addLibraries(const char* names);
    virtual IHelpWindow& setHelpTable(const IResourceId& table);
    virtual IHelpWindow& replaceHelpForHelp(unsigned long panelId);

    virtual IHelpWindow& show(HelpType type);
    virtual IHelpWindow& show(const IResourceId& panel);
    virtual IHelpWindow& show(const char* panelName);
    template <IResourceNumber Id>
    IHelpWindow& show(Id panel)
    {
        return show(IResourceId(panel));
    }
    IHelpWindow& show(Boolean) override { return *this; } // it shows with a page
    IHelpWindow& hide() override;

    virtual IHelpWindow& setTitle(const char* title);
    virtual IHelpWindow& setTitle(const IResourceId& title);
    virtual IHelpWindow& showPanelIds(Boolean show = true);
    virtual IHelpWindow& hidePanelIds();

    IHelpWindow& moveTo(const IPoint& position) override;
    IHelpWindow& sizeTo(const ISize& size) override;
    IHelpWindow& moveSizeTo(const IRectangle& rectangle) override;
    IWindowHandle coverPageHandle() const;
    // 0 while the help window does not show this.
    IWindowHandle indexHandle() const;
    IWindowHandle contentsHandle() const;
    IWindowHandle historyHandle() const;
    IWindowHandle searchListHandle() const;
    IWindowHandle pageHandle() const;
    // Where the user reads. Null when the program has no object for it.
    IWindow* activeViewPort() const;

private:
    void initialize(HelpCreation& creation, const ICaller& caller);
    IRectangle coverPageRect(const ICaller& caller) const;
    IWindowHandle query(unsigned short kind) const;

    IString libraries;
    std::unique_ptr<IDynamicLinkLibrary> tableModule, menuModule;
};

class IHelpWindow::Settings : public IVBase
{
public:
    Settings& setTitle(const char* text) { return title = text, *this; }
    Settings& setTitle(const IResourceId& text)
    {
        return setTitle(text.resourceLibrary().loadString(text.id()));
    }
    Settings& setTutorial(const char* name) { return tutorial = name, *this; }
    Settings& setLibraries(const char* names) { return libraries = names, *this; }
    // Without a module, the table and the menu are the program's own.
    Settings& setHelpTable(unsigned long id) { return tableId = id, *this; }
    Settings& setHelpTableModule(const char* name) { return tableModule = name, *this; }
    Settings& setMenuModule(const char* name) { return menuModule = name, *this; }
    Settings& setMenuBar(unsigned long id) { return menuId = id, *this; }
    Settings& setAcceleratorTable(unsigned long id) { return acceleratorId = id, *this; }
    Settings& replaceHelpForHelp(unsigned long panelId) { return helpForHelp = panelId, *this; }

private:
    friend class IHelpWindow;
    IString title, tutorial, libraries, tableModule, menuModule;
    unsigned long tableId = 0, menuId = 0, acceleratorId = 0, helpForHelp = 0;
};
