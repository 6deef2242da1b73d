// All containers of the process. Who walks through them keeps others from adding and removing any.
#pragma once
#include "ikeysset.hpp"
#include "tablelock.h"

class ICnrCtl;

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

private:
    static IKeySortedSet<ICnrCtl*>& containers();
};
