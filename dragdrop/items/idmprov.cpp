/*
 * Keeps the table that tells which provider serves a window, and decides for the usual kinds of
 * windows whether a drop is allowed. allowDrop() asks refusalBy() for containers and isTaken() for
 * the others, and puts a refusal into the event's drop indicator. Windows enter the table by
 * setProviderFor(), or by the ensure functions, which leave a provider that is already there alone
 * and otherwise share one object among windows of a kind. A lock guards the table, for lookups
 * too.
 */
#include "idmprov.hpp"
#include "icnrctl.hpp"
#include "icnrobj.hpp"
#include "idmcnrit.hpp"
#include "idmefit.hpp"
#include "idmmleit.hpp"
#include "idmmnuit.hpp"
#include "idmsrcop.hpp"
#include "idmtbbit.hpp"
#include "idmtbit.hpp"
#include "idmtgtev.hpp"
#include "idmtgtop.hpp"
#include "ientryfd.hpp"
#include "imle.hpp"
#include "itbarbut.hpp"
#include "itrace.hpp"
#include "notificationcode.h"
#include "tablelock.h"
#include <map>

IBase::Boolean IDMItemProvider::generateSourceItems(const IReference<IDMSourceOperation>& operation)
{
    return IDMItem::generateSourceItems(&*operation);
}
IBase::Boolean IDMItemProvider::dragLeft(IDMTargetLeaveEvent&) { return false; }
IBase::Boolean IDMItemProvider::dropHelp(IDMTargetHelpEvent&) { return false; }
IDMItem::Handle IDMItemProvider::targetItemFor(const IDMItem::Handle& item) { return item; }

// ---- What may be dropped

static bool isCommand(const IDMItem& item)
{
    return item.hasType(IDM::toolBarButton) || item.hasType(IDM::menuItem);
}

static bool isPicture(const IDMItem& item)
{
    // The name is compared in lower case, so LOGO.BMP counts as well.
    return item.hasType(IDM::bitmap) ||
           (item.hasType(IDM::plainText) && IString::lowerCase(item.sourceName()).includes(".bmp"));
}

// Whether the tool bar has another button for the command already.
static bool hasCommandOf(const IToolBar& toolBar, const IDMTargetOperation& operation)
{
    // The first item speaks for all.
    const IDMItem::Handle item = operation.item(1);
    if (item->hasType(IDM::menuItem)) {
        // The command's id is the object of the source's item, as the target's has none before the
        // drop. From another process there is no original, and the command isn't looked for.
        const IDMItem::Handle original = IDMItem::sourceItemFor(item);
        const auto command = original ? reinterpret_cast<unsigned long>(original->object()) : 0;
        if (original && IWindow::windowWithParent(command, &toolBar, true))
            return true;
    }
    const IWindow* source = operation.sourceWindow();
    if (!item->hasType(IDM::toolBarButton) || !source)
        return false;
    const IWindow* same = IWindow::windowWithParent(source->id(), &toolBar, true);
    // The dragged button itself doesn't count, so that it can be moved within its own tool bar.
    return same && same->handle() != operation.sourceWindowHandle();
}

// Null: the container takes the items.
static const char* refusalBy(ICnrCtl& container, IDMTargetEnterEvent& event,
                             const IDMTargetOperation& operation)
{
    // Null over empty space. Below, containsObject() has to come first, since isDropOnAble() is a
    // call into the object, which may be gone. Between objects nothing is dropped onto this one,
    // so it needn't take drops.
    ICnrObj* const under = event.containerObject();
    const bool isBetween = event.isDragAfter();
    // The program may have deleted it while it made its items.
    if (under && (!container.containsObject(under) || (!isBetween && !under->isDropOnAble())))
        return "The object under the pointer takes no drops: see ICnrCtl::enableDrop().";
    // Copies and links leave the objects where they are. A plain drag may still become a move and
    // is checked like one.
    if (operation.operation() != IDMOperation::move && operation.operation() != IDMOperation::drag)
        return nullptr;
    // One object that can't be moved refuses the whole drop. Items that don't come from a
    // container of this process, or can't be moved at all, are passed over. The object under the
    // pointer counts as the new parent only in a tree view, and as the one to go behind only
    // between objects.
    for (unsigned position = 1; position <= operation.numberOfItems(); ++position) {
        const IDMItem::Handle item = operation.item(position);
        const IDMItem::Handle original = IDMItem::sourceItemFor(item);
        auto* source = original ? dynamic_cast<ICnrCtl*>(original->sourceWindow()) : nullptr;
        if (source && item->canBeMoved() &&
            !source->isMoveValid(static_cast<ICnrObj*>(original->object()),
                                 container.isTreeView() ? under : nullptr, &container,
                                 isBetween ? under : nullptr))
            return "An object can't be moved there: see ICnrCtl::isMoveValid().";
    }
    return nullptr;
}

static bool isTakenBy(const IToolBar& toolBar, const IDMTargetOperation& operation)
{
    return toolBar.isDragDropEnabled() && !hasCommandOf(toolBar, operation);
}

// A button takes commands if its tool bar does, and otherwise pictures, but nothing from itself. A
// tool bar takes commands only. Other windows take everything, except that entry fields and
// multi-line fields refuse their own text.
static bool isTaken(const IDMTargetOperation& operation)
{
    const IWindow* target = operation.targetWindow();
    const bool isOnItself = operation.sourceWindowHandle() == operation.targetWindowHandle();
    if (dynamic_cast<const IToolBarButton*>(target)) {
        const IDMItem& first = *operation.item(1);
        const auto* toolBar = dynamic_cast<const IToolBar*>(target->parent());
        return !isOnItself &&
               (isCommand(first) ? toolBar && isTakenBy(*toolBar, operation) : isPicture(first));
    }
    if (const auto* toolBar = dynamic_cast<const IToolBar*>(target))
        return isCommand(*operation.item(1)) && isTakenBy(*toolBar, operation);

    const auto kind = classOf(static_cast<WindowHandle>(operation.targetWindowHandle().value()));
    return !isOnItself || (kind != CLASS_ENTRYFIELD && kind != CLASS_MLE);
}

IBase::Boolean IDMItemProvider::allowDrop(IDMTargetEnterEvent& event)
{
    const IDMTargetOperation::Handle operation = IDMTargetOperation::targetOperation();
    if (auto* container = dynamic_cast<ICnrCtl*>(operation->targetWindow())) {
        const char* const refusal = refusalBy(*container, event, *operation);
        if (!refusal)
            return true;
        ITrace::write(refusal);
        // For a container the answer depends on the place under the pointer, so another place may
        // still do. Below, it depends on the window and the items, hence neverDrop.
        event.setDropIndicator(IDM::notHere);
        return false;
    }
    if (isTaken(*operation))
        return true;
    event.setDropIndicator(IDM::neverDrop);
    return false;
}

// ---- The providers of windows

namespace {

// A window object may lie where one that is gone has been.
struct Registration
{
    IWindowHandle window;
    IDMItemProvider* provider;
};

struct Registry
{
    ITableLock lock;
    std::map<const IWindow*, Registration> providers;
};

}

static Registry& registry()
{
    // Never deleted, so that it can still be used while static objects are destroyed at the
    // program's end.
    static Registry& only = *new Registry;
    return only;
}

// 0 as long as the window isn't made.
static IWindowHandle handleOf(const IWindow* window)
{
    return window && window->isValid() ? window->handle() : IWindowHandle();
}

// A later call replaces the earlier entry. With a null provider the window counts as having none.
IWindow* IDMItemProvider::setProviderFor(IWindow* window, IDMItemProvider* provider)
{
    const IResourceLock guard(registry().lock);
    registry().providers[window] = {handleOf(window), provider};
    return window;
}

// The address finds the entry and the handle proves that it is the same window. If a window
// registered with handle 5 is gone and a new one with handle 9 lies at its address, the result is
// null until the new one is registered.
IDMItemProvider* IDMItemProvider::providerFor(const IWindow* window)
{
    const IResourceLock guard(registry().lock);
    const auto found = registry().providers.find(window);
    if (found == registry().providers.end())
        return nullptr;
    auto& [registered, provider] = found->second;
    const IWindowHandle handle = handleOf(window);
    // The window was registered before it was made: its handle is noted at the first lookup that
    // finds one. Until then both are 0 and the provider is valid. As this writes to the table, a
    // lookup needs the lock as well.
    if (!registered)
        registered = handle;
    return registered == handle ? provider : nullptr;
}

// The static is one object for each pair of provider and window class. It is never deleted,
// because the table keeps a bare pointer to it.
template <class Provider, class Window>
static Window* ensure(Window* window)
{
    static auto& provider = *new Provider;
    if (!IDMItemProvider::providerFor(window))
        IDMItemProvider::setProviderFor(window, &provider);
    return window;
}

// The overload follows the declared type of the pointer: a container passed as IWindow* gets the
// plain provider, and a later call with ICnrCtl* doesn't change that.
IWindow* IDMItemProvider::ensureProviderFor(IWindow* window)
{
    return ensure<IDMItemProvider>(window);
}
ICnrCtl* IDMItemProvider::ensureProviderFor(ICnrCtl* container)
{
    return ensure<IDMItemProviderFor<IDMCnrItem>>(container);
}
IMultiLineEdit* IDMItemProvider::ensureProviderFor(IMultiLineEdit* field)
{
    return ensure<IDMItemProviderFor<IDMMLEItem>>(field);
}
IEntryField* IDMItemProvider::ensureProviderFor(IEntryField* field)
{
    return ensure<IDMItemProviderFor<IDMEntryFieldItem>>(field);
}
IToolBarButton* IDMItemProvider::ensureProviderFor(IToolBarButton* button)
{
    return ensure<IDMItemProviderFor<IDMToolBarButtonItem>>(button);
}
IToolBar* IDMItemProvider::ensureProviderFor(IToolBar* toolBar)
{
    return ensure<IDMItemProviderFor<IDMToolBarItem>>(toolBar);
}
// Has a name of its own because a submenu comes as IWindow*, which the overloads can't tell from a
// plain window.
IWindow* IDMItemProvider::ensureMenuItemProviderFor(IWindow* submenu)
{
    return ensure<IDMItemProviderFor<IDMMenuItem>>(submenu);
}
