// Settings of pages, and cursors that walk through them.
#include "inotebk.hpp"
#include "ireslib.hpp"

// ---- Settings

INotebook::PageSettings::PageSettings(const char* tabText, const char* statusText,
                                      const Attribute& attribute)
    : attribute(attribute), tab(tabText)
{
    addTab(tabText);
    addStatusText(statusText);
}

INotebook::PageSettings::PageSettings(const IBitmapHandle& tabBitmap, const char* statusText,
                                      const Attribute& attribute)
    : attribute(attribute), picture(tabBitmap)
{
    addTab(tabBitmap);
    addStatusText(statusText);
}

// Callers pass a text pointer or a bitmap handle as the flag. Null text therefore adds no tab,
// while an empty string does.
void INotebook::PageSettings::addTab(bool isThere)
{
    // A major or minor tab that the caller chose stays as it is. Without either, the page gets a
    // major tab.
    if (isThere && !isMajorTab() && !isMinorTab())
        attribute = attribute | majorTab;
}
void INotebook::PageSettings::addStatusText(const char* text)
{
    // Null text leaves the attribute alone too, so such a page gets no status line from here.
    if (text)
        setStatusText(text);
}

INotebook::PageSettings& INotebook::PageSettings::setStatusText(const char* text)
{
    // The text alone would not be enough: the attribute bit goes with it, even when the text is
    // empty.
    attribute = attribute | statusTextOn;
    status = text;
    return *this;
}
INotebook::PageSettings& INotebook::PageSettings::setStatusText(const IResourceId& text)
{
    return setStatusText(text.resourceLibrary().loadString(text.id()));
}
INotebook::PageSettings& INotebook::PageSettings::setTabText(const char* text)
{
    // Unlike the constructors, this does not go through addTab: a page without a tab kind still
    // has none afterwards.
    tab = text;
    return *this;
}
INotebook::PageSettings& INotebook::PageSettings::setTabText(const IResourceId& text)
{
    return setTabText(text.resourceLibrary().loadString(text.id()));
}
INotebook::PageSettings& INotebook::PageSettings::setTabBitmap(const IBitmapHandle& bitmap)
{
    picture = bitmap;
    return *this;
}
INotebook::PageSettings& INotebook::PageSettings::setTabBitmap(const IResourceId& bitmap)
{
    return setTabBitmap(bitmap.resourceLibrary().loadBitmap(bitmap.id()));
}

// ---- Cursors

void INotebook::Cursor::setCurrent(const IPageHandle& newPage)
{
    // Page and change mark are taken together, so the cursor is in step with the notebook as it is
    // at this moment.
    page = newPage;
    changes = notebook->changes;
}

IBase::Boolean INotebook::Cursor::setTo(const IPageHandle& newPage)
{
    // The page is stored even when it is null. A step that finds no page answers false and also
    // gives up the old position.
    setCurrent(newPage);
    return newPage;
}
IBase::Boolean INotebook::Cursor::setToFirst() { return setTo(notebook->firstPage()); }
IBase::Boolean INotebook::Cursor::setToNext() { return setTo(notebook->nextPage(page)); }
IBase::Boolean INotebook::Cursor::setToPrevious() { return setTo(notebook->previousPage(page)); }
IBase::Boolean INotebook::Cursor::setToLast() { return setTo(notebook->lastPage()); }

// The comma lets the move run first, and then reads the page that it stored. The Boolean is
// dropped, so a null handle tells the caller that there was no page.
IPageHandle INotebook::Cursor::first() { return setToFirst(), page; }
IPageHandle INotebook::Cursor::next() { return setToNext(), page; }
IPageHandle INotebook::Cursor::previous() { return setToPrevious(), page; }
IPageHandle INotebook::Cursor::last() { return setToLast(), page; }
