// Fetches dropped data for the target. Without an own way of the item the data comes in one of
// these: straight from the source's item in the same process, as a name of the item, or through
// memory that both share.
#pragma once
#include "idmrendr.hpp"

struct DragTransfer;

class IDMTargetRenderer : public IDMRenderer
{
public:
    IDMTargetRenderer();
    using IDMRenderer::IDMRenderer;

    // Never null. The library deletes none that was set; null brings its own one back.
    static IDMTargetRenderer* defaultRenderer();
    static IDMTargetRenderer* setDefaultRenderer(IDMTargetRenderer* renderer);

    // Whether it can take the item, as a drop indicator. Chooses the way.
    virtual unsigned char canRender(const IDMItem::Handle& item);
    // Whether the item allows what the user wants. Decides when the user leaves it open.
    virtual Boolean canRenderOperation(const IDMItem::Handle& item);

    // On the drop. The item does the rest, and the source hears how it went.
    virtual void targetRender(IDMTargetDropEvent& event, const IDMItem::Handle& item);
    // The source has needed time, and is done now.
    virtual void targetRenderComplete(IDMTargetEndEvent& event);
    virtual void informSourceOfCompletion(const IDMItem::Handle& item,
                                          IDM::RenderCompletion completion);
    // All of the drop that is under way; null: none yet.
    DragTransfer* dragTransfers() const;

protected:
    virtual Boolean renderPrepare(IDMTargetDropEvent& event, const IDMItem::Handle& item);
    virtual Boolean renderPrepareAtSource(IDMTargetDropEvent& event, const IDMItem::Handle& item);
    virtual Boolean renderAtSource(IDMTargetDropEvent& event, const IDMItem::Handle& item);
    virtual Boolean readSharedMemory(const IDMItem::Handle& item, void* block);
    virtual IString renderToName(const IDMItem::Handle& item);
    // The same one each time.
    DragTransfer* allocDragTransfer(IDMTargetDropEvent& event, const IDMItem::Handle& item);

private:
    // False when the source's program has ended.
    bool fetch(IDMTargetDropEvent& event, const IDMItem::Handle& item, const IString& format);
    bool fetchThroughMemory(IDMTargetDropEvent& event, const IDMItem::Handle& item);
};
