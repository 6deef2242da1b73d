#include "idmoper.hpp"
#include "icnrctl.hpp"
#include "icollexc.hpp"
#include "iwindow.hpp"
#include "librarymessages.h"
#include <algorithm>

IDMOperation::~IDMOperation() { resumeContainer(); }

void IDMOperation::setContainer(IWindow* window)
{
    resumeContainer();
    auto* container = dynamic_cast<ICnrCtl*>(window);
    if (!container)
        return;
    pausedContainer = container->handle();
    container->disableRefresh();
}

void IDMOperation::resumeContainer()
{
    if (ICnrCtl* container = ICnrCtl::containerWithHandle(std::exchange(pausedContainer, {})))
        container->enableRefresh();
}

IWindow* IDMOperation::sourceWindow() const
{
    return IWindow::windowWithHandle(sourceWindowHandle(), true);
}
IWindow* IDMOperation::targetWindow() const
{
    return IWindow::windowWithHandle(targetWindowHandle(), true);
}

void IDMOperation::requirePosition(unsigned position, const char* function,
                                   unsigned long line) const
{
    if (!position || position > items.size())
        IException::throwLibraryError(LibraryMessage::noSuchDragItem,
                                      IExceptionLocation::in("idmoper", function, line));
}

void IDMOperation::addItem(const IDMItem::Handle& item) { items.push_back(item); }

IDMItem::Handle IDMOperation::item(unsigned position) const
{
    requirePosition(position, "IDMOperation::item(unsigned int)", 300);
    return items[position - 1];
}

// The operation may go with the item, so that comes last.
void IDMOperation::removeItem(unsigned position)
{
    if (!position || position > items.size())
        throwPositionInvalid(invalidPositionText, "idmoper", __LINE__);
    const auto place = items.begin() + (position - 1);
    const IDMItem::Handle removed = *place;
    items.erase(place);
}

void IDMOperation::removeItem(const IDMItem::Handle& item)
{
    const auto place =
        std::ranges::find_if(items, [&](const auto& other) { return &*other == &*item; });
    if (place != items.end())
        removeItem(static_cast<unsigned>(place - items.begin()) + 1);
}

void IDMOperation::endItem(const IDMItem::Handle& item)
{
    if (!items.empty() && &*items.back() == &*item)
        removeItem(static_cast<unsigned>(items.size()));
    else
        removeItem(item);
}

void IDMOperation::replaceItem(unsigned position, const IDMItem::Handle& item)
{
    requirePosition(position, "IDMOperation::replaceItem(unsigned int,const IDMItem::Handle&)",
                    331);
    const IDMItem::Handle replaced = std::exchange(items[position - 1], item);
}

void IDMOperation::removeAllItems()
{
    std::vector<IDMItem::Handle> removed = std::exchange(items, {});
    while (!removed.empty())
        removed.pop_back();
}
