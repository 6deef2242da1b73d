/*
 * Does the work on items for both list boxes and combo boxes by sending LM_ messages to the
 * window, which holds the items; no copy is kept here. Indexes in the answers pass through
 * asIndex(), so that negative codes can be told from items. Where a method checks the answer, a
 * refusal becomes an exception that names the method of the control in use.
 */
#include "iitemctl.hpp"
#include "icombobs.hpp"
#include "iexcept.hpp"
#include "ilistbas.hpp"
#include "librarymessages.h"
#include "platform/controls/listbox.h"
#include "require.h"
#include <algorithm>
#include <string>
#include <type_traits>

// An exception keeps the pointers to its texts.
#define IN(signature)                                                                              \
    IExceptionLocation::in("..\\ibasectl\\ilistbx3", std::is_same_v<Control, IBaseListBox>         \
                                                         ? "IBaseListBox::" signature              \
                                                         : "IBaseComboBox::" signature)

// Reads the answer as signed 32 bits, whatever the size of long: 0xFFFFFFFF becomes -1.
static long asIndex(const IEventResult& answer) { return static_cast<std::int32_t>(answer.word()); }

template <class Control, class Base>
unsigned long IItemControl<Control, Base>::count() const
{
    return this->sendEvent(LM_QUERYITEMCOUNT);
}

template <class Control, class Base>
IString IItemControl<Control, Base>::itemText(unsigned long index) const
{
    // The buffer size travels in 16 bits and includes the terminating null: 0xFFFE + 1 = 0xFFFF
    // still fits, while one more would wrap to 0. Longer texts are cut.
    static constexpr long longest = 0xFFFE;
    const long length = asIndex(this->sendEvent(LM_QUERYITEMTEXTLENGTH, index));
    // Has to be checked before the length is used, as a negative one can't size the buffer.
    if (length == LIST_ERROR)
        IException::throwLibraryError(
            LibraryMessage::noSuchItem, IN("itemText(unsigned long) const"),
            IException::invalidParameter, IException::recoverable, IString(static_cast<long>(index)));
    std::string text(std::min(length, longest), '\0');
    this->sendEvent(LM_QUERYITEMTEXT,
                    IEventData(static_cast<unsigned short>(index),
                               static_cast<unsigned short>(text.size() + 1)),
                    text.data());
    return text.c_str();
}

template <class Control, class Base>
IString IItemControl<Control, Base>::elementAt(const Cursor& cursor) const
{
    // After a change of the list a cursor still holds its old index, which may by now belong to
    // another item.
    if (!cursor.isValid())
        IException::assertState("cursor.isValid()", IN("elementAt(const Cursor&) const"));
    return itemText(cursor.asIndex());
}

template <class Control, class Base>
void IItemControl<Control, Base>::changeItemText(unsigned long index, const char* text)
{
    // The error names setItemText(), the public method through which callers get here.
    require(this->sendEvent(LM_SETITEMTEXT, index, text), "LM_SETITEMTEXT",
            IN("setItemText(unsigned long,const char*)"));
}

template <class Control, class Base>
Control& IItemControl<Control, Base>::select(unsigned long index, bool select)
{
    Control& control = self(); // those who hear of it may delete the object
    // deselectAll() comes here with an index of -1, by which LM_SELECTITEM clears the whole
    // selection.
    require(this->sendEvent(LM_SELECTITEM, index, select), "LM_SELECTITEM",
            IN("select(unsigned long,IBase::Boolean)"));
    return control;
}

template <class Control, class Base>
bool IItemControl<Control, Base>::isSelected(unsigned long index) const
{
    // The answer is the next selected item behind the given one, so the question starts one
    // before. With 2 and 5 selected, index 5 asks from 4 and gets 5: selected. Index 3 asks from 2
    // and also gets 5: not selected. Index 0 wraps to -1, the start of the list.
    const long selected = asIndex(this->sendEvent(LM_QUERYSELECTION, index - 1));
    // Without the test for LIST_NONE, an index of -1 would count as selected when nothing is.
    return selected != LIST_NONE && selected == static_cast<long>(index);
}

template <class Control, class Base>
unsigned long IItemControl<Control, Base>::numberOfSelections() const
{
    unsigned long number = 0;
    // Each answer is where the next question starts. With 2 and 5 selected the index goes 2, 5,
    // LIST_NONE, and the number ends at 2.
    for (long index = selection(); index != LIST_NONE; ++number)
        index = asIndex(this->sendEvent(LM_QUERYSELECTION, index));
    return number;
}

template <class Control, class Base>
long IItemControl<Control, Base>::selection() const
{
    return asIndex(this->sendEvent(LM_QUERYSELECTION, LIST_FIRST));
}

template <class Control, class Base>
Control& IItemControl<Control, Base>::setTop(unsigned long index)
{
    this->sendEvent(LM_SETTOPINDEX, index);
    return self();
}

template <class Control, class Base>
unsigned long IItemControl<Control, Base>::top() const
{
    const long index = asIndex(this->sendEvent(LM_QUERYTOPINDEX));
    // An empty list has no top item and answers LIST_NONE.
    require(index != LIST_NONE, "LM_QUERYTOPINDEX", IN("top() const"));
    return index;
}

template <class Control, class Base>
Control& IItemControl<Control, Base>::setItemHandle(unsigned long index, unsigned long handle)
{
    require(this->sendEvent(LM_SETITEMHANDLE, index, handle), "LM_SETITEMHANDLE",
            IN("setItemHandle(unsigned long,unsigned long)"));
    return self();
}

template <class Control, class Base>
unsigned long IItemControl<Control, Base>::itemHandle(unsigned long index) const
{
    return this->sendEvent(LM_QUERYITEMHANDLE, index);
}

template <class Control, class Base>
long IItemControl<Control, Base>::locateText(const char* text, bool caseSensitive, SearchType type,
                                             unsigned long startIndex) const
{
    // An exact match has no flag of its own: it is what remains without prefix or part.
    const unsigned how =
        (caseSensitive ? +SEARCH_CASESENSITIVE : 0) | (type == prefix      ? +SEARCH_PREFIX
                                                       : type == substring ? +SEARCH_PART
                                                                           : 0);
    // Flags and start share one parameter, 16 bits each, so the default start of -1 goes out as
    // 0xFFFF.
    const long index = asIndex(this->sendEvent(
        LM_SEARCHSTRING,
        IEventData(static_cast<unsigned short>(how), static_cast<unsigned short>(startIndex)),
        text));
    // Only LIST_ERROR is a failure. A text that isn't found comes back as -1, which is notFound.
    require(index != LIST_ERROR, "LM_SEARCHSTRING",
            IN("locateText(const char*,IBase::Boolean,SearchType,unsigned long) const"));
    return index;
}

// The templates are defined in this file, so each control that uses them needs its instantiation
// here.
template class IItemControl<IBaseListBox, IControl>;
template class IItemControl<IBaseComboBox, IEntryField>;
