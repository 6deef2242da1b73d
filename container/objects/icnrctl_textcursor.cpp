/*
 * Walks the objects of a container whose text matches, asking the window system for one match at a
 * time. Forward steps search on from the current object; backward ones repeat forward searches.
 * Setting to first or last also takes over the container's number of changes, which makes a cursor
 * that finds something valid again, whereas a step from an object only moves it.
 */
#include "icnrctl.hpp"
#include "objectrecords.h"

using Cursor = ICnrCtl::TextCursor;

static unsigned long searchedView(const ICnrCtl& container)
{
    return container.isTreeView()      ? VIEW_TREE
           : container.isNameView()    ? VIEW_NAME
           : container.isTextView()    ? VIEW_TEXT
           : container.isDetailsView() ? VIEW_DETAILS
                                       : VIEW_ICON;
}

// The container is kept by address and must outlive the cursor. The view is the one shown now, and
// later searches keep to it.
Cursor::TextCursor(const ICnrCtl& container, const char* text, Boolean isCaseSensitive,
                   Boolean isPrefix, Boolean isWholeText)
    : ICnrCursor(container.objectChanges), container(&container), text(text),
      view(searchedView(container)), isCaseSensitive(isCaseSensitive), isPrefix(isPrefix),
      isWholeText(isWholeText)
{}

ICnrObj* Cursor::find(const ICnrObj* after) const
{
    const RecordSearch search{sizeof search, text, isPrefix, isCaseSensitive,
                              static_cast<std::uint32_t>(view | isWholeText * SEARCH_WHOLE_TEXT)};
    const IEventData from = after ? IEventData(recordBefore(after)) : IEventData(CONTAINER_FIRST);
    return objectIn(container->sendEvent(CM_SEARCHSTRING, &search, from));
}

// The last match before the object, or of all. Searches only go forwards, so they begin ever
// further back until there is one.
ICnrObj* Cursor::findBefore(const ICnrObj* object) const
{
    ObjectCursor all(*container);
    if (object)
        all.setCurrent(object);
    const ICnrObj* start = all.previous();
    if (!start)
        return nullptr;
    // The first match from the object on, where searches from further back must stop.
    const ICnrObj* const end = find(start);
    // The start goes back 1, then 2, then 4 objects: from the ninth it comes to the eighth, the
    // sixth and the second, then runs out. Null searches from the very beginning, and that round
    // is the last.
    for (unsigned long steps = 1; start; steps *= 2) {
        for (unsigned long step = 0; step < steps && start; ++step)
            start = all.previous();
        ICnrObj* last = nullptr;
        for (ICnrObj* match = find(start); match && match != end; match = find(match))
            last = match;
        if (last)
            return last;
    }
    return nullptr;
}

IBase::Boolean Cursor::setToFirst()
{
    return text.length() ? startAt(find(nullptr)) : startAt(ICnrCursor::current());
}
IBase::Boolean Cursor::setToNext()
{
    if (!current())
        return setToFirst();
    return text.length() ? moveTo(find(current())) : true;
}
IBase::Boolean Cursor::setToLast()
{
    return text.length() ? startAt(findBefore(nullptr)) : startAt(current());
}
IBase::Boolean Cursor::setToPrevious()
{
    if (!current())
        return setToLast();
    return text.length() ? moveTo(findBefore(current())) : true;
}
