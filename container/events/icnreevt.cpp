/*
 * Reads what a container's edit messages carry and makes room for a changed text. Everything
 * starts from data(), which can be null: the object, container, column and part queries then
 * answer null or false, while textRef() reports an error. allocateText() and resizeText() replace
 * the storage behind textRef(), and which one is right depends on how the old text was made.
 */
#include "icnreevt.hpp"
#include "icnrcol.hpp"
#include "icnrctl.hpp"
#include "iexcept.hpp"
#include "imle.hpp"
#include "objectrecords.h"
#include <utility>

const EditData* ICnrEditEvent::data() const
{
    return reinterpret_cast<const EditData*>(parameter2().word());
}

ICnrObj* ICnrEditEvent::object() const
{
    return data() && data()->record ? objectIn(data()->record) : nullptr;
}
ICnrCtl* ICnrEditEvent::container() const
{
    return data() ? ICnrCtl::containerWithHandle(data()->container) : nullptr;
}
IContainerColumn* ICnrEditEvent::column() const
{
    const ICnrCtl* const shown = container();
    // A container is found only when there is data, so testing it first also guards data()->field.
    return shown && data()->field && shown->isDetailsView()
               ? static_cast<IContainerColumn*>(data()->field->user)
               : nullptr;
}

char** ICnrEditEvent::textRef() const
{
    if (!data() || !data()->text)
        IException::assertState(
            "editData != 0 && editData->ppszText != 0",
            IExceptionLocation::in("icnreevt", "ICnrEditEvent::textRef() const", 205));
    return data()->text;
}
IString ICnrEditEvent::text() const { return *textRef(); }

// ---- What is edited

static bool isPart(const EditData* data, ContainerPart part) { return data && data->part == part; }
IBase::Boolean ICnrEditEvent::isContainerTitle() const { return isPart(data(), CID_TITLE); }
IBase::Boolean ICnrEditEvent::isLeftColumnTitle() const { return isPart(data(), CID_LEFTHEADINGS); }
IBase::Boolean ICnrEditEvent::isRightColumnTitle() const
{
    return isPart(data(), CID_RIGHTHEADINGS);
}
IBase::Boolean ICnrEditEvent::isLeftDetailsData() const { return isPart(data(), CID_LEFTDETAILS); }
IBase::Boolean ICnrEditEvent::isRightDetailsData() const
{
    return isPart(data(), CID_RIGHTDETAILS);
}
IBase::Boolean ICnrEditEvent::isDetailsData() const
{
    // Headings have a column too and must be ruled out by name.
    return column() && !isLeftColumnTitle() && !isRightColumnTitle();
}

// ---- Room for a new text

IString ICnrReallocStringEvent::newText() const
{
    const ICnrCtl* const shown = container();
    return shown && shown->editField() ? shown->editField()->text() : IString();
}

unsigned long ICnrReallocStringEvent::newTextLength() const
{
    // The length includes the closing null, so 6 stands for five characters. A 0 is kept, since
    // taking 1 from it would give a huge number.
    return data() && data()->length ? data()->length - 1 : 0;
}

void ICnrReallocStringEvent::allocateText()
{
    char*& text = *textRef();
    // The new array is made first, so the old text survives if memory runs out. It is zeroed and
    // thus an empty, terminated text until the new one is copied in.
    delete[] std::exchange(text, new char[newTextLength() + 1]());
}

// The title's characters belong to the container's object, which the window only points into.
void ICnrReallocStringEvent::resizeText()
{
    char*& text = *textRef();
    IString resized = currentText().subString(1, static_cast<unsigned>(newTextLength()));
    ICnrCtl* const shown = isContainerTitle() ? container() : nullptr;
    // Outside the title the pointer itself is treated as an IString, which holds only if it is the
    // string's sole content. A text from new char[] must not come here.
    IString& owned = shown ? shown->title : reinterpret_cast<IString&>(text);
    owned = std::move(resized);
    // The string's characters may have moved, so the window's pointer has to follow them.
    if (shown)
        text = const_cast<char*>(static_cast<const char*>(owned));
}
