// A container shows objects as icons, names, texts, rows of details or a tree.
//
//   ICnrCtl container(1, &frame, &frame);
//   container.addObject(new ICnrObj("Letter")).showTextView();
//
// A click gives a container the focus. Where a field shall get all keys, an IKeyboardHandler of the
// container passes them on, by field.setFocus() and field.sendEvent(event). That of a combo box is
// IEntryField field(0x29B, &comboBox). Buttons have the style noPointerFocus for that.
#pragma once
#include "icnrcur.hpp"
#include "icnrobj.hpp"
#include "icontrol.hpp"
#include "ilnseq.hpp"
#include "ireshndl.hpp"
#include <vector>

struct ICaller;
class ICnrAllocator;
class IContainerColumn;
class IMultiLineEdit;
class ICnrInfo;
struct FieldInfo;
struct RecordCore;

// Each object once, parents before their children.
using IContainerObjectList = ILinkedSequence<ICnrObj*>;

class ICnrCtl : public IControl
{
public:
    using Style = IStyleOf<ICnrCtl>;
    // Single selection, which the default style has, goes before the others: take it out, or call
    // setExtendedSelection(). Where several can be selected, Ctrl+A selects all that are shown.
    static constexpr Style extendedSelection{0x1, 0};
    static constexpr Style multipleSelection{0x2, 0};
    static constexpr Style singleSelection{0x4, 0};
    static constexpr Style autoPosition{0x8, 0}; // arranges the icons, in the order of the objects
    static constexpr Style verifyPointers{0x10, 0};
    static constexpr Style readOnly{0x20, 0};
    // The objects are in no other container. Deleting all of them is faster then.
    static constexpr Style objectsNotShared{0, 0x1};
    static constexpr Style classDefaultStyle{0x80000004, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    // What is shown, and how.
    class Attribute : public IStyleBits
    {
    public:
        using IStyleBits::IStyleBits;
        constexpr Attribute(const IStyleBits& bits) : IStyleBits(bits) {}
    };
    static constexpr Attribute textView{0x1, 0};
    static constexpr Attribute nameView{0x2, 0};
    static constexpr Attribute iconView{0x4, 0};
    static constexpr Attribute detailsView{0x8, 0};
    static constexpr Attribute flowedView{0x10, 0};
    static constexpr Attribute miniIconView{0x20, 0};
    static constexpr Attribute treeView{0x40, 0};
    static constexpr Attribute titleVisible{0x200, 0};
    static constexpr Attribute titleSeparator{0x400, 0};
    static constexpr Attribute titleLeft{0x800, 0};
    static constexpr Attribute titleRight{0x1000, 0};
    static constexpr Attribute titleCenter{0x2000, 0};
    static constexpr Attribute ownerDraw{0x4000, 0};
    static constexpr Attribute detailsViewTitles{0x8000, 0};
    static constexpr Attribute orderedTargetEmphasis{0x10000, 0};
    static constexpr Attribute titleReadOnly{0x80000, 0};
    static constexpr Attribute ownerPaintBackground{0x100000, 0};
    static constexpr Attribute mixedTargetEmphasis{0x200000, 0};
    static constexpr Attribute treeLine{0x400000, 0};
    static constexpr Attribute classDefaultAttribute{0x498004, 0};
    static Attribute defaultAttribute();
    static void setDefaultAttribute(const Attribute& attribute);

    // Observers hear how many objects were added or removed, whether titles are shown now, the text
    // of a new title, and the ICnrEmphasisEvent or ICnrEnterEvent when the user selects or opens.
    static const INotificationId addId, removeId, titleVisibleId, detailsViewTitlesId, titleId,
        selectId, enterId;
    ICnrCtl& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    ICnrCtl(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
            const Style& style = defaultStyle(), const Attribute& attribute = defaultAttribute());
    // Wrap a container that exists, as in a dialog. It gets the default attribute.
    ICnrCtl(unsigned long id, IWindow* parent);
    explicit ICnrCtl(const IWindowHandle& handle);
    ~ICnrCtl() override;

    static ICnrCtl* containerWithHandle(const IWindowHandle& handle);
    static void refreshAll(Boolean immediate = false);
    // The container then cleans up with its object only, not when its window goes.
    static void removeDestroyHandler(ICnrCtl* container);

    // When the window goes: the objects that are in no other container, and the columns.
    virtual ICnrCtl& setDeleteObjectsOnClose(Boolean deleteThem = true);
    virtual ICnrCtl& setDeleteColumnsOnClose(Boolean deleteThem = true);
    Boolean deletesObjectsOnClose() const { return deletesObjects; }
    Boolean deletesColumnsOnClose() const { return deletesColumns; }

    // Cursors are valid as long as these stay the same.
    unsigned long objectChangeCount() const { return objectChanges; }
    unsigned long columnChangeCount() const { return columnChanges; }

    // ---- Objects. Each goes to the end of its siblings, or behind one of them; behind none means
    // first. Without a parent it goes to the top level.
    //
    // The rows in sight stay where they are while others come and go above them. At its start a
    // list shows what comes first.
    virtual ICnrCtl& addObject(const ICnrObj* newObject, ICnrObj* parentObject = nullptr);
    virtual ICnrCtl& addObjectAfter(const ICnrObj* newObject, const ICnrObj* afterObject,
                                    ICnrObj* parentObject = nullptr);
    // All that the allocator has objects in and no container took yet.
    virtual ICnrCtl& addObjects(ICnrAllocator& allocator, ICnrObj* parentObject = nullptr);
    virtual ICnrCtl& addObjectsAfter(ICnrAllocator& allocator, const ICnrObj* afterObject,
                                     ICnrObj* parentObject = nullptr);

    class ObjectCursor;
    class TextCursor;
    // The cursor goes on to a neighbour, which isn't selected. Who deletes cursoredObject() by a
    // button shows the user what the next click takes: setCursor() of that neighbour selects it.
    virtual ICnrCtl& removeObject(ICnrObj* object, Boolean fromAllContainers = false);
    virtual ICnrCtl& removeObjectAt(ObjectCursor& cursor); // the cursor goes on to the next
    virtual ICnrCtl& removeObjectAt(TextCursor& cursor);
    virtual ICnrCtl& removeSelectedObjects();
    // What is added next is seen from its start. Who brings a list up to date goes back by
    // scrollToObject().
    virtual ICnrCtl& removeAllObjects();
    virtual ICnrCtl& deleteSelectedObjects();
    // Not for the destructor of a frame: once that was closed, this throws, which ends the program.
    // Its constructor calls setDeleteObjectsOnClose() instead.
    virtual ICnrCtl& deleteAllObjects();

    // Positions count from 0, through the whole tree.
    Boolean containsObject(const ICnrObj* object) const;
    unsigned long objectCount() const;
    IContainerObjectList objectList() const;
    virtual ICnrObj* objectAt(unsigned long position) const;
    virtual ICnrObj* objectAt(const ObjectCursor& cursor) const;
    virtual ICnrObj* objectAt(const TextCursor& cursor) const;
    ICnrObj* objectUnderPoint(const IPoint& point) const;
    virtual ICnrObj* parentObject(const ICnrObj* childObject) const;
    IContainerObjectList descendentsOf(ICnrObj* parentObject) const;
    // Throws without a parent: allObjectsDo() walks through the top level.
    IContainerObjectList immediateDescendentsOf(ICnrObj* parentObject) const;

    class Iterator : public IVBase
    {
    public:
        virtual Boolean applyTo(ICnrObj* object) = 0; // whether to go on
    };
    virtual ICnrCtl& allObjectsDo(Iterator& iterator, Boolean includeDescendants = false);

    // With all descendants. Without a target they stay in this container. A moved object is neither
    // selected nor under the cursor any more. Without a position its icon stays where it is; in
    // another container it gets a free place. Moved with nothing to follow, it becomes the first:
    // who moves several in their order names the one before each time. A copy that gets a parent
    // becomes its last child, whatever it is to follow: moveObjectTo() puts it there.
    virtual Boolean isMoveValid(ICnrObj* moveObject, ICnrObj* newParent = nullptr,
                                ICnrCtl* target = nullptr, ICnrObj* afterObject = nullptr);
    virtual Boolean moveObjectTo(ICnrObj* moveObject, ICnrObj* newParent = nullptr,
                                 ICnrCtl* target = nullptr, ICnrObj* afterObject = nullptr,
                                 const IPoint& iconPosition = {});
    virtual ICnrObj* copyObjectTo(ICnrObj* copyObject, ICnrObj* newParent = nullptr,
                                  ICnrCtl* target = nullptr, ICnrObj* afterObject = nullptr,
                                  const IPoint& iconPosition = {});

    // ---- Order and choice. Filters answer whether an object is shown; comparisons a negative
    // number, 0 or a positive one. The object that the user has chosen stays in sight. Else the
    // view stays as far down as it was: who filters while the user types goes up by
    // scrollVertically(). What a filter hides stays selected until the user selects something else,
    // and deleteSelectedObjects() takes it, too. Where a button deals with the chosen object and a
    // filter hides it then, call setCursor() of the next one before: else the user's keys begin at
    // the top again. In the icon view the others keep their places: arrangeIconView() closes the
    // gaps.
    //
    // A filter goes through the objects once: who adds more calls filter() again behind that. For a
    // search field, whose text is empty at first:
    //     Boolean isMemberOf(ICnrObj* object, ICnrCtl*) const override
    //     {
    //         return !sought.length() || object->iconText().includes(sought);
    //     }
    class FilterFn : public IVBase
    {
    public:
        virtual Boolean isMemberOf(ICnrObj* object, ICnrCtl* container) const = 0;
    };
    class CompareFn : public IVBase
    {
    public:
        virtual int compare(ICnrObj* one, ICnrObj* other, ICnrCtl* container) const = 0;
    };
    class acceptAllFilter;
    class notFilteredFilter; // what is shown stays
    class defaultCompare;    // by text

    virtual ICnrCtl& filter(); // shows all
    virtual ICnrCtl& filter(const FilterFn& filter);
    virtual ICnrCtl& sort(const CompareFn& comparison);
    virtual ICnrCtl& sortByIconText(Boolean ascending = true);
    // In the order of the user's language.
    static int compareText(const char* one, const char* other);
    // What the window system calls for each record. The storage holds the addresses of the FilterFn
    // or CompareFn and of the container; without it records are compared by their texts.
    static Boolean filterEntry(void* record, void* storage);
    static long compareEntry(void* record, void* otherRecord, void* storage);

    // ---- The state of an object in this container. Where it isn't there any more, these throw an
    // IAccessError: ask containsObject() first.
    virtual ICnrCtl& setSelected(ICnrObj* object, Boolean select = true);
    virtual ICnrCtl& removeSelected(ICnrObj* object);
    // Selects it, too, where only one can be selected; elsewhere what was selected stays so. Who
    // leads the user to an object selects it alone, and scrollToObject brings it into sight.
    virtual ICnrCtl& setCursor(ICnrObj* object);
    // Also one that a filter hides. Null when there is none, which the others refuse.
    virtual ICnrObj* cursoredObject() const;
    virtual ICnrCtl& setInUse(ICnrObj* object, Boolean inUse = true); // shows behind its icon
    virtual ICnrCtl& removeInUse(ICnrObj* object);
    virtual ICnrCtl& enableDataUpdate(ICnrObj* object, Boolean enable = true); // by the user
    virtual ICnrCtl& disableDataUpdate(ICnrObj* object);
    virtual ICnrCtl& enableDrop(ICnrObj* object, Boolean enable = true); // of other things on it
    virtual ICnrCtl& disableDrop(ICnrObj* object);
    virtual ICnrCtl& showObject(ICnrObj* object, Boolean show = true);
    virtual ICnrCtl& hideObject(ICnrObj* object);
    // While its menu is open, which an ICnrMenuHandler tells; without an object: the container
    // itself. Drags don't set it.
    virtual ICnrCtl& showSourceEmphasis(ICnrObj* object, Boolean show = true);
    virtual ICnrCtl& showSourceEmphasis(Boolean show = true);
    virtual ICnrCtl& hideSourceEmphasis(ICnrObj* object);
    virtual ICnrCtl& hideSourceEmphasis();
    void showEmphasis(unsigned long emphasis) override;
    void hideEmphasis() override;

    Boolean isSelected(const ICnrObj* object) const;
    Boolean isCursored(const ICnrObj* object) const;
    Boolean isInUse(const ICnrObj* object) const;
    Boolean isWriteable(const ICnrObj* object) const;
    Boolean isReadOnly(const ICnrObj* object) const;
    Boolean isDropOnable(const ICnrObj* object) const;
    using IWindow::isVisible;
    Boolean isVisible(const ICnrObj* object) const;
    Boolean isSource(const ICnrObj* object) const;
    Boolean isTarget(const ICnrObj* object) const; // would take what is over it
    Boolean isExpanded(const ICnrObj* object) const;
    Boolean isCollapsed(const ICnrObj* object) const;

    // ---- Views
    virtual ICnrCtl& showTextView();
    virtual ICnrCtl& showFlowedTextView();
    virtual ICnrCtl& showNameView();
    virtual ICnrCtl& showFlowedNameView();
    virtual ICnrCtl& showIconView();
    virtual ICnrCtl& showDetailsView();
    virtual ICnrCtl& showTreeTextView();
    virtual ICnrCtl& showTreeNameView();
    virtual ICnrCtl& showTreeIconView();
    virtual ICnrCtl& showMiniIcons(Boolean show = true);
    virtual ICnrCtl& arrangeIconView();
    Boolean isTextView(Boolean notTree = false) const;
    Boolean isNameView(Boolean notTree = false) const;
    Boolean isIconView(Boolean notTree = false) const;
    Boolean isDetailsView() const;
    Boolean isTreeView() const;
    Boolean isFlowed() const;
    Boolean isMiniIconView() const;
    Boolean isTreeTextView() const;
    Boolean isTreeNameView() const;
    Boolean isTreeIconView() const;
    Boolean isFlowedTextView() const;
    Boolean isFlowedNameView() const;

    // Where things can be dropped: on objects, between them, or both. A container begins with the
    // second: a table or list of folders that take files needs one of the others. In a tree and
    // among icons it is always on objects: where the user is to order a tree, the item's
    // targetDrop() puts what was dropped on an object behind it, by moveObjectTo().
    virtual ICnrCtl& setNormalTargetEmphasis();
    virtual ICnrCtl& setOrderedTargetEmphasis();
    virtual ICnrCtl& setMixedTargetEmphasis();
    Boolean isNormalTargetEmphasis() const;
    Boolean isOrderedTargetEmphasis() const;
    Boolean isMixedTargetEmphasis() const;

    virtual ICnrCtl& expand(ICnrObj* object); // null: all
    virtual ICnrCtl& collapse(ICnrObj* object);
    virtual ICnrCtl& expandTree();
    virtual ICnrCtl& collapseTree();
    // Negative widths are the usual ones.
    virtual ICnrCtl& showTreeLine(short width = -1);
    virtual ICnrCtl& hideTreeLine();
    virtual ICnrCtl& setTreeIndent(long indent);
    virtual ICnrCtl& setTreeItemIconSize(const ISize& size);
    virtual ICnrCtl& setTreeExpandIcons(const IPointerHandle& expand,
                                        const IPointerHandle& collapse);
    virtual ICnrCtl& setTreeExpandIcons(const IResourceId& expand, const IResourceId& collapse);

    // ---- Titles and spacing
    enum TitleAlignment { left, right, center };
    virtual ICnrCtl& setTitle(const char* title);
    virtual ICnrCtl& setTitle(const IResourceId& title);
    virtual IString containerTitle() const;
    virtual ICnrCtl& setTitleAlignment(TitleAlignment alignment);
    virtual ICnrCtl& showTitle(Boolean show = true);
    virtual ICnrCtl& hideTitle();
    virtual ICnrCtl& showTitleSeparator(Boolean show = true);
    virtual ICnrCtl& hideTitleSeparator();
    virtual ICnrCtl& enableTitleUpdate(Boolean enable = true); // by the user
    virtual ICnrCtl& disableTitleUpdate();
    virtual ICnrCtl& showDetailsViewTitles(Boolean show = true);
    virtual ICnrCtl& hideDetailsViewTitles();
    Boolean isTitleVisible() const;
    Boolean isTitleSeparatorVisible() const;
    Boolean isTitleWriteable() const;
    Boolean areDetailsViewTitlesVisible() const;
    // In the container.
    IRectangle titleRectangle() const;
    IRectangle detailsViewTitleRectangle(Boolean rightOfSplit = false) const;

    virtual ICnrCtl& setLineSpacing(short spacing);
    long lineSpacing() const;
    // 0 by 0: the usual size. In the icon view larger icons or letters need arrangeIconView(), as
    // the icons stay where they are.
    virtual ICnrCtl& setIconSize(const ISize& size);
    ISize iconSize() const;

    // Handlers hear when the user comes that near to an end of the objects. Those that they add at
    // the start leave in sight what he has there.
    virtual ICnrCtl& setDeltaValue(unsigned long numberOfObjects);
    virtual ICnrCtl& disableDeltaNotification();
    Boolean isDeltaNotificationOn() const;

    // By an ICnrDrawHandler.
    virtual ICnrCtl& enableDrawItem(Boolean enable = true);
    virtual ICnrCtl& disableDrawItem();
    virtual ICnrCtl& enableDrawBackground(Boolean enable = true);
    virtual ICnrCtl& disableDrawBackground();
    Boolean isDrawItemEnabled() const;
    Boolean isDrawBackgroundEnabled() const;

    // A tree view has one selected object, whatever is set.
    virtual ICnrCtl& setSingleSelection(); // what the cursor stands on stays selected
    virtual ICnrCtl& setMultipleSelection();
    virtual ICnrCtl& setExtendedSelection();
    Boolean isSingleSelection() const;
    Boolean isMultipleSelection() const;
    Boolean isExtendedSelection() const;

    // ---- Columns of the details view, see icnrcol.hpp. A column is in one container at most.
    class ColumnCursor;
    virtual ICnrCtl& addColumn(const IContainerColumn* column,
                               const IContainerColumn* afterColumn = nullptr);
    virtual ICnrCtl& removeColumn(const IContainerColumn* column);
    virtual ICnrCtl& removeColumnAt(ColumnCursor& cursor);
    IContainerColumn* columnAt(const ColumnCursor& cursor) const;
    IContainerColumn* columnAt(unsigned long position) const;
    unsigned long columnCount() const;

    // A bar between columns that are scrolled separately.
    virtual ICnrCtl& setDetailsViewSplit(const IContainerColumn* lastColumnBeforeSplit,
                                         unsigned long position);
    virtual ICnrCtl& showDetailsViewSplit(Boolean show = true);
    virtual ICnrCtl& hideDetailsViewSplit();
    IContainerColumn* detailsViewSplitColumn() const;
    unsigned long detailsViewSplitPosition() const;
    Boolean isColumnRight(const IContainerColumn* column) const;

    // A container without a colour of its own has the ground of lists, which is
    // IGUIColor(IColor::listBackground): color(background) answers that of plain windows then.
    enum ColorArea { background = 1, foreground, border, highlightBackground, highlightForeground };
    using IControl::color, IControl::setColor;
    IColor color(ColorArea area) const;
    virtual ICnrCtl& setColor(ColorArea area, const IColor& color);

    // ---- Places, in the container. Empty for what the view doesn't show. Rows that are scrolled
    // out of sight have one, too, so that one can draw in line with a tree.
    IRectangle iconRectangle(const ICnrObj* object, Boolean withText = false) const;
    IRectangle textRectangle(const ICnrObj* object) const;
    IRectangle detailsObjectRectangle(const ICnrObj* object, Boolean rightOfSplit = false) const;
    IRectangle detailsObjectRectangle(const ICnrObj* object, const IContainerColumn* column) const;
    // In the details view. Throws for a point on the left or right border or the scroll bar, where
    // the user can click, too: who sorts by clicks on headings asks first whether these are in the
    // detailsViewTitleRectangle(), for clicks on rows windowRectangle() tells. With a split each
    // half has its own.
    IContainerColumn* columnUnderPoint(const IPoint& point) const;
    // Of the part for the objects: where it is in the container, and what it shows of the
    // workspace, which need not begin at 0. How far a table is scrolled is told by the
    // detailsObjectRectangle of its first object.
    IRectangle windowRectangle(Boolean rightOfSplit = false) const;
    IRectangle workspaceRectangle(Boolean rightOfSplit = false) const;
    IRectangle windowToWorkspace(const IRectangle& rectangle, Boolean rightOfSplit = false) const;
    // In the workspace, which counts from the lower left corner of the first view. The next run may
    // begin with a higher one, so who keeps the icons' places scrolls to the start, stores
    // iconRectangle(icon).bottomLeft() - windowRectangle().topLeft(), and next time adds that to
    // workspaceRectangle().topLeft() before anything is scrolled.
    virtual ICnrCtl& moveIconTo(ICnrObj* object, const IPoint& position);

    // In pels, down and to the right.
    virtual ICnrCtl& scrollVertically(long amount);
    virtual ICnrCtl& scrollHorizontally(long amount, Boolean rightOfSplit = false);
    virtual ICnrCtl& scroll(long vertical, long horizontal, Boolean rightOfSplit = false);
    virtual ICnrCtl& scrollDetailsHorizontally(long amount, Boolean rightOfSplit = false);
    virtual ICnrCtl& scrollToIcon(const ICnrObj* object);
    // No further than needed, or so that it is at the top.
    virtual ICnrCtl& scrollToObject(const ICnrObj* object, const IContainerColumn* column = nullptr,
                                    Boolean toTop = false);

    // ---- Editing texts where they stand, as the user does with F2 or a second click. An
    // ICnrEditHandler takes the new ones over. An IAccessError for a text that is read-only, and
    // for an object that a filter hides: ask isWriteable(object) and isVisible(object) first.
    // The same for one in a closed branch of a tree: a new child is edited after expand(parent).
    virtual ICnrCtl& editObject(ICnrObj* object, IContainerColumn* column = nullptr);
    virtual ICnrCtl& editColumnTitle(IContainerColumn* column);
    virtual ICnrCtl& editContainerTitle();
    // Accepts the text as soon as the program goes on with its messages. A command that needs the
    // text is posted again behind it. Frames that are to close have had it accepted already.
    virtual ICnrCtl& closeEdit();
    ICnrObj* editedObject() const { return objectInEdit; }
    IContainerColumn* editedColumn() const { return columnInEdit; }
    IMultiLineEdit* editField() const { return fieldOfEdit; }

    // ---- Redrawing. While refreshing is off nothing is drawn.
    virtual ICnrCtl& enableRefresh(Boolean enable = true);
    virtual ICnrCtl& disableRefresh();
    Boolean isRefreshOn() const { return !isRefreshDisabled; }
    using IWindow::refresh;
    // Shows the container, also one that was hidden, and all it has, as it is now. Without an
    // argument it is painted only: a column stays too narrow for a value that has got longer.
    ICnrCtl& refresh(Boolean immediate) override;
    virtual ICnrCtl& refresh(const ICnrObj* object, Boolean immediate = false);
    virtual Boolean isShowing() const;

    // A window of the calling thread that serves to make records and columns.
    static IWindowHandle allocationHandle();
    // Of what the window system keeps in front of each object.
    virtual unsigned long recordCoreSize() const;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;

protected:
    // For derived classes that use the window system's own words, see icnrinfo.hpp.
    ICnrInfo containerInfo() const;
    void containerInfo(ICnrInfo* info) const;
    ICnrCtl& setContainerInfo(const ICnrInfo& info, unsigned long parts);
    ICnrCtl& setContainerInfo(const ICnrInfo* info, unsigned long parts);
    virtual ICnrCtl& changeWindowAttributes(unsigned long attributesToClear,
                                            unsigned long attributesToSet);
    unsigned long viewAttributes() const;
    ICnrCtl& setView(unsigned long view);
    unsigned long attributes(const ICnrObj* object) const;
    virtual ICnrCtl& setAttributes(ICnrObj* object, unsigned long attributesToClear,
                                   unsigned long attributesToSet);
    virtual ICnrCtl& setEmphasis(ICnrObj* object, unsigned long emphasis, Boolean on = true);
    IRectangle viewport(unsigned long which, Boolean rightOfSplit = false) const;
    IContainerColumn* column(const IContainerColumn* from, unsigned long command,
                             Boolean visibleOnly = false) const;

    // While an edit is open.
    virtual ICnrCtl& setEditedObject(ICnrObj* object);
    virtual ICnrCtl& setEditedColumn(IContainerColumn* column);
    virtual ICnrCtl& setEditField(IMultiLineEdit* field);

private:
    friend class ICnrEditHandler;
    friend class ICnrReallocStringEvent;
    friend class ICnrDestroyHandler;
    friend class ICnrObj;
    class RefreshPause;
    struct ColumnPlace;

    void start(const Attribute& attribute);
    void cleanUp();
    static bool letGo(RecordCore* record, void* container);
    static bool deleteUnused(RecordCore* record, void* container);
    static bool deleteObject(RecordCore* record, void* container);

    bool mayRedraw() const { return !isRefreshDisabled && isShowing(); }
    static void refreshPending();
    void redraw(const ICnrObj& object, Boolean immediate);
    void setShown(ICnrObj& object, bool show);

    void insert(RecordCore* record, std::uint32_t count, unsigned long order, ICnrObj* parentObject,
                bool redraws, const ICaller& caller);
    ICnrCtl& insert(const ICnrObj* newObject, unsigned long order, ICnrObj* parentObject,
                    const ICaller& caller);
    ICnrCtl& insert(ICnrAllocator& allocator, unsigned long order, ICnrObj* parentObject,
                    const ICaller& caller);
    bool remove(const ICnrObj* object, unsigned flags);

    ICnrCtl& switchAttribute(unsigned long attribute, bool on);
    void setSplit(FieldInfo* lastLeft, long position);
    std::vector<ColumnPlace> columnPlaces(bool rightOfSplit) const;
    IRectangle rectangleOf(const ICnrObj* object, unsigned long parts, bool rightOfSplit) const;
    void send(unsigned long scrollMessage, unsigned long direction, long amount,
              const char* name) const;
    void scrollToSoughtObject();

    bool takeRequestsToClose() const;
    void closeWaitingEdit() const;
    void openEdit(ICnrObj* object, IContainerColumn* column, unsigned long part,
                  const ICaller& caller);

    IString title = " "; // the window shows these very characters
    IPointerHandle expandIcon, collapseIcon;
    unsigned long objectChanges = 0;
    unsigned long columnChanges = 0;
    FieldInfo* splitField = nullptr; // also while the bar is hidden
    long splitPosition = -1;
    const ICnrObj* soughtObject = nullptr; // to be in sight at the first painting; may be gone
    ICnrObj* objectInEdit = nullptr;
    IContainerColumn* columnInEdit = nullptr;
    IMultiLineEdit* fieldOfEdit = nullptr;
    bool needsCleanUp = false;
    bool hasLetGo = false; // of its objects, which it is to delete
    bool isRefreshDisabled = false;
    bool isRefreshPending = false;
    bool deletesObjects = false;
    bool deletesColumns = false;
};

class ICnrCtl::acceptAllFilter : public FilterFn
{
public:
    Boolean isMemberOf(ICnrObj*, ICnrCtl*) const override { return true; }
};

class ICnrCtl::notFilteredFilter : public FilterFn
{
public:
    Boolean isMemberOf(ICnrObj* object, ICnrCtl* container) const override
    {
        return container->isVisible(object);
    }
};

class ICnrCtl::defaultCompare : public CompareFn
{
public:
    explicit defaultCompare(Boolean ascending = true) : ascending(ascending) {}
    int compare(ICnrObj* one, ICnrObj* other, ICnrCtl* container) const override;

private:
    Boolean ascending;
};

class ICnrCtl::ObjectCursor : public ICnrCursor<ICnrObj>
{
public:
    // All objects, or those that have all the emphasis; the topmost first if that is wanted, else
    // in the order of the tree.
    enum Emphasis : unsigned long { cursored = 1, inUse = 2, selected = 4 };
    explicit ObjectCursor(const ICnrCtl& container, unsigned long emphasis = 0,
                          Boolean topmostFirst = false);
    // The children of an object, or of the whole container; and their descendants.
    ObjectCursor(const ICnrCtl& container, const ICnrObj* parent, Boolean allDescendants = false);

    Boolean setToFirst() override;
    Boolean setToNext() override;
    Boolean setToLast() override;
    Boolean setToPrevious() override;
    ICnrObj* current() const override { return isValid() ? ICnrCursor::current() : nullptr; }
    void setCurrent(const ICnrObj* object) override; // one that is in the container

private:
    ICnrObj* ask(const ICnrObj* object, unsigned command) const;
    ICnrObj* withEmphasis(const ICnrObj* after) const;
    ICnrObj* withEmphasisBefore(ObjectCursor& all) const;
    ICnrObj* nextObject(const ICnrObj* object) const;
    ICnrObj* previousObject(const ICnrObj* object) const;
    ICnrObj* lastDescendant(const ICnrObj* object) const;

    const ICnrCtl* container;
    const ICnrObj* parent = nullptr;
    unsigned long filter = 0; // attributes that an object must have
    bool isByDepth = false;
    bool isWholeTree = true;
};

// The objects with a text, as the view shows it that the container has now.
class ICnrCtl::TextCursor : public ICnrCursor<ICnrObj>
{
public:
    TextCursor(const ICnrCtl& container, const char* text, Boolean isCaseSensitive = false,
               Boolean isPrefix = false, Boolean isWholeText = false);

    Boolean setToFirst() override;
    Boolean setToNext() override;
    Boolean setToLast() override;
    Boolean setToPrevious() override;

private:
    ICnrObj* find(const ICnrObj* after) const;
    ICnrObj* findBefore(const ICnrObj* object) const;

    const ICnrCtl* container;
    IString text;
    unsigned long view;
    Boolean isCaseSensitive, isPrefix, isWholeText;
};

class ICnrCtl::ColumnCursor : public ICnrCursor<IContainerColumn>
{
public:
    explicit ColumnCursor(const ICnrCtl& container, Boolean visibleOnly = false);

    Boolean setToFirst() override;
    Boolean setToNext() override;
    Boolean setToLast() override;
    Boolean setToPrevious() override;

private:
    const ICnrCtl* container;
    Boolean visibleOnly;
};
