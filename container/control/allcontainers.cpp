/*
 * Keeps one set of containers and the lock that guards its changes; both are made at first use and
 * never deleted, so containers that end late still find them.
 */
#include "allcontainers.h"

IKeySortedSet<ICnrCtl*>& ICnrCtlSet::containers()
{
    static IKeySortedSet<ICnrCtl*>& all = *new IKeySortedSet<ICnrCtl*>;
    return all;
}

IPrivateResource& ICnrCtlSet::lock()
{
    static IPrivateResource& resource = *new ITableLock;
    return resource;
}

void ICnrCtlSet::add(ICnrCtl* container)
{
    const IResourceLock guard(lock());
    containers().add(container);
}

void ICnrCtlSet::remove(ICnrCtl* container)
{
    const IResourceLock guard(lock());
    containers().removeElementWithKey(container);
}
