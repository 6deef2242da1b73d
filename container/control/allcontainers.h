// All containers of the process. Who walks through them keeps others from adding and removing any.
#pragma once
#include "icnrctl.hpp"
#include "ikeysset.hpp"
#include "ithread.hpp"
#include "tablelock.h"

class ICnrCtlSet
{
public:
    static void add(ICnrCtl* container);
    static void remove(ICnrCtl* container);
    static IPrivateResource& lock();

    // Some may go meanwhile.
    template <class Action>
    static void forEach(const Action& action)
    {
        const IResourceLock guard(lock());
        const IKeySortedSet<ICnrCtl*> present = containers();
        for (ICnrCtl* container : present)
            if (containers().containsElementWithKey(container))
                action(*container);
    }

    // Those that hold the object. Another thread, which may be busy, is asked only while the object
    // is in more containers than the calling one has found.
    template <class Action>
    static void forEachWith(const ICnrObj* object, const Action& action)
    {
        const IAnchorBlockHandle caller = IThread::current().anchorBlock();
        unsigned long others = object->useCount;
        const auto visit = [&](bool own) {
            forEach([&](ICnrCtl& container) {
                if ((container.anchorBlock() == caller) != own || !container.containsObject(object))
                    return;
                others -= others != 0;
                action(container);
            });
        };
        visit(true);
        if (others)
            visit(false);
    }

private:
    static IKeySortedSet<ICnrCtl*>& containers();
};
