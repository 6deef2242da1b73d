// One thing that is dragged. The source makes an item for each, the target gets items of its own
// that tell the same; derived classes know how to take the data out of a window and put it into
// another.
//
// Rendering mechanisms and formats ("RMFs") are pairs like <DRM_OBJECT,DRF_TEXT>, joined by commas.
//
//   #include <idmhndlr.hpp>
//   #include <idmsrcop.hpp>
//   #include <ipushbut.hpp>
//   struct Card : IDMItem
//   {
//       explicit Card(IDMSourceOperation* operation) : IDMItem(operation, "Card", moveable, none)
//       {
//           setRMFs(rmfFrom(IDM::rmLibrary, processFormat())); // within this program
//       }
//       explicit Card(const Handle& item) : IDMItem(item) {}
//       static Boolean generateSourceItems(IDMSourceOperation* operation)
//       {
//           operation->addItem(new Card(operation));
//           return true;
//       }
//       Boolean targetDrop(IDMTargetDropEvent&) override { return sourceWindow()->hide(), true; }
//   };
//   static IDMItemProviderFor<Card> cards;
//   IPushButton card(1, &canvas, &canvas), heap(2, &canvas, &canvas);
//   IDMItemProvider::setProviderFor(&card, &cards);
//   IDMItemProvider::setProviderFor(&heap, &cards);
//   IDMHandler::enableDragFrom(&card);
//   IDMHandler::enableDropOn(&heap);
//
// To other programs, as to a second copy of this one, an item takes its setContents() along after
// addRMFs(IDM::rmLibrary, IDM::rfSharedMemory) and setRequiresPreparation(). Its object() stays.
#pragma once
#include "idm.hpp"
#include "idmimage.hpp"
#include "iguihndl.hpp"
#include "irefcnt.hpp"
#include <optional>

class IDMSourceDiscardEvent;
class IDMSourceEndEvent;
class IDMSourceOperation;
class IDMSourcePrepareEvent;
class IDMSourcePrintEvent;
class IDMSourceRenderEvent;
class IDMTargetDropEvent;
class IDMTargetEndEvent;
class IDMTargetOperation;
class IWindow;
struct DragItem;

// A text that the system keeps for source and target.
class IStringHandle : public IHandle
{
public:
    using IHandle::IHandle;
};

class IDMItem : public IRefCounted
{
public:
    using Handle = IReference<IDMItem>;

    static constexpr unsigned long none = 0, copyable = 1, moveable = 2, linkable = 4;
    static constexpr unsigned long noAttributes = 0, open = 1, reference = 2, group = 4,
                                   container = 8, prepare = 0x10, removableMedia = 0x20;

    // At the source, and at the target.
    IDMItem(IDMSourceOperation* operation, const IString& types, unsigned long supportedOperations,
            unsigned long attributes);
    IDMItem(IDMTargetOperation* operation, DragItem* dragItem);
    IDMItem(const IDMItem& other);
    explicit IDMItem(const Handle& other);
    IDMItem& operator=(const IDMItem& other);
    Handle operator=(const Handle& other);
    ~IDMItem() override;

    virtual IWindowHandle sourceWindowHandle() const;
    virtual IWindow* sourceWindow() const;
    // A file's path is containerName() + sourceName(). A copy of it gets the name targetName():
    // where the path is long, the source name has folders in it, too.
    virtual IString containerName() const;
    virtual IString sourceName() const;
    virtual IString targetName() const;
    void setSourceWindowHandle(const IWindowHandle& window);
    void setContainerName(const char* name);
    void setSourceName(const char* name);
    void setTargetName(const char* name);

    virtual unsigned long attributes() const;
    virtual unsigned long supportedOperations() const;
    // Where the thing begins, from the pointer that holds it. A derived class sets it at the source,
    // by setImageOffset(); what a target puts at dropPosition() + imageOffset() lies where its
    // picture was.
    virtual IPoint imageOffset() const;
    virtual Boolean isOpen() const;
    virtual Boolean isReference() const;
    virtual Boolean isGroup() const;
    virtual Boolean isContainer() const;
    virtual Boolean isOnRemovableMedia() const;
    virtual Boolean requiresPreparation() const;
    virtual void setRequiresPreparation(Boolean on = true);
    virtual void setOpen(Boolean on = true);
    virtual void setReference(Boolean on = true);
    virtual void setGroup(Boolean on = true);
    virtual void setContainer(Boolean on = true);
    virtual void setOnRemovableMedia(Boolean on = true);

    virtual Boolean canBeCopied() const;
    virtual Boolean canBeLinked() const;
    virtual Boolean canBeMoved() const;
    virtual void enableCopy(Boolean on = true);
    virtual void enableLink(Boolean on = true);
    virtual void enableMove(Boolean on = true);
    // What is possible when the data goes this way.
    virtual unsigned long supportedOperationsFor(const IString& selectedRMF) const;

    // Names joined by commas, the first of which is the true one.
    virtual IString trueType() const;
    virtual IString types() const;
    virtual Boolean hasType(const char* type) const; // also as a part of a name
    virtual void setTrueType(const char* type);
    virtual void setTypes(const char* types);
    virtual void addType(const char* type);
    virtual void removeType(const char* type);

    // The native RMF is the first one.
    virtual IString nativeRMF() const;
    virtual IString nativeRM() const;
    virtual IString nativeRF() const;
    virtual IString rmfs() const;
    virtual Boolean supportsRMFs(const IString& rmfs) const; // one of them
    virtual Boolean supportsRMF(const char* mechanisms, const char* formats) const;
    virtual void setNativeRMF(const IString& rmf);
    virtual void setNativeRMF(const char* mechanism, const char* format);
    virtual void setRMFs(const IString& rmfs);
    virtual void addRMFs(const IString& rmfs);
    virtual void addRMFs(const char* mechanisms, const char* formats);
    virtual void removeRMFs(const IString& rmf);
    virtual void removeRMF(const char* mechanism, const char* format);
    // The one that the target has chosen.
    void setSelectedRMF(const IString& rmf);
    IString selectedRMF() const { return chosenRMF; }

    // Called on the way of the data. True: done.
    virtual Boolean sourceRender(IDMSourceRenderEvent& event);
    virtual Boolean sourcePrepare(IDMSourcePrepareEvent& event);
    virtual Boolean sourceEnd(IDMSourceEndEvent& event);
    virtual Boolean sourceDiscard(IDMSourceDiscardEvent& event);
    virtual Boolean sourcePrint(IDMSourcePrintEvent& event);
    // The last item is dropped first. A container isn't drawn until all are: who has to ask the
    // user does so afterwards, by an event that it posts.
    virtual Boolean targetDrop(IDMTargetDropEvent& event);
    virtual Boolean targetEnd(IDMTargetEndEvent& event);

    // What hangs on the pointer when the source's generateSourceItems() has called
    // operation->setImageStyle(IDMSourceOperation::allImages); else the system's picture does.
    virtual IDMImage& image(); // made when it is asked for first
    Boolean hasImage() const { return itsImage.has_value(); }
    virtual void setImage(const IDMImage& image);

    // One of them is null.
    virtual IDMSourceOperation* sourceOperation() const;
    virtual IDMTargetOperation* targetOperation() const;

    // The dragged data as a text, and what else the item stands for. An object of a container has
    // to be named here: without it, other containers of the program refuse to have it moved there.
    // An item at the target has both from the drop on. To decide whether a drop is allowed, ask the
    // source's: sourceItemFor(item).
    virtual IString contents() const;
    virtual unsigned long contentsSize() const;
    virtual Boolean setContents(const IString& contents);
    virtual void* object() const;
    virtual void setObject(void* object);
    // Empty unless the contents fit into a name.
    IString shortContents() const;
    // What the source calls the item, when the target has chosen to take it as an object.
    unsigned long sourceObject() const;

    // For the handlers: which of their renderers serves the item, and whether it may be dropped.
    void setRendererPosition(unsigned long position) { itsRenderer = position; }
    unsigned long rendererPosition() const { return itsRenderer; }
    void setDropStatus(unsigned char status) { itsDropStatus = status; }
    unsigned char dropStatus() const { return itsDropStatus; }
    // Over the very window that it comes from.
    void setSameWindow(Boolean same) { isSameWindow = same; }
    Boolean sameWindow() const { return isSameWindow; }

    // The system's record of the item. Changes at the source go there, too.
    void setDragItem(DragItem* item) { record = item; }
    DragItem* dragItem() const { return record; }
    void fillDragItem(DragItem& item) const;

    // The source's item for one at the target; empty when it lives in another process. An item that
    // asks for its own gives Handle::sharing(this).
    static Handle sourceItemFor(const Handle& item);
    // An item of unknown type, which nobody can take.
    static Boolean generateSourceItems(IDMSourceOperation* operation);

    static IStringHandle handleFromString(const IString& text);
    static IString stringFromHandle(const IStringHandle& handle); // at most 255 characters
    static void setHSTR(unsigned long& field, const IStringHandle& handle);

    // Texts of RMFs. The shorter form (A,B)x(X,Y) stands for each mechanism with each format.
    static IString rmfFrom(const char* mechanism, const char* format);
    static IString rmfsFrom(const char* mechanisms, const char* formats);
    static IString normalizedRMFs(const IString& rmfs);
    static IString compressedRMFs(const IString& rmfs);
    static IString matchingRMFs(const IString& rmfs, const IString& candidates,
                                Boolean firstOnly = false);
    static IString processFormat(); // of this process
    // Lists joined by commas. The position moves on to the next token.
    static IString nextToken(const IString& text, unsigned& position);
    static void appendToken(IString& list, const IString& token);
    static IString removeToken(const IString& list, const IString& token);

protected:
    void setImageOffset(const IPoint& imageOffset) { offset = imageOffset; }
    const IString& ownContents() const { return data; }

private:
    static IDMItem* sourceItemOf(const IDMItem& item);
    bool isRecorded() const;
    void recordText(unsigned long DragItem::*field, const IString& text) const;
    void recordFlags() const;
    void setAttribute(unsigned long attribute, Boolean on);
    void setSupported(unsigned long operation, Boolean on);

    IString data;
    unsigned long operations = none, itsAttributes = noAttributes;
    IWindowHandle source;
    std::optional<IDMImage> itsImage;
    IPoint offset;
    IString itsContainerName, itsSourceName, itsTargetName;
    IString itsTypes, itsRMFs, chosenRMF;
    IReference<IDMSourceOperation> atSource;
    IReference<IDMTargetOperation> atTarget;
    unsigned long itsRenderer = 0;
    unsigned char itsDropStatus = 0;
    void* itsObject = nullptr;
    Boolean isSameWindow = false;
    DragItem* record = nullptr;
};
