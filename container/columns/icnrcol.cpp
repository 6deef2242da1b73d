/*
 * Keeps the window system's record of one details view column, together with the heading it points
 * to. Changes to heading, attributes or width go into the record, and invalidate() then has the
 * container, if there is one, show them. The record's title is either a text on the heap that the
 * column owns or an icon handle, and the kind bits of the heading tell which; so a text is freed
 * before those bits change. The record's offset has one form outside a container and another
 * inside, and enter() and leave() convert between them.
 */
#include "icnrcol.hpp"
#include "icnrctl.hpp"
#include "iexcept.hpp"
#include "ireslib.hpp"
#include "objectrecords.h"
#include "styleflags.h"
#include <cstddef>
#include <cstring>
#include <utility>

using Column = IContainerColumn;

// Constant initialization makes these valid before constructors of static objects run. They serve
// as default arguments, so a new default reaches only columns made afterwards.
constinit static Column::HeadingStyle currentHeadingStyle = Column::classDefaultHeading;
constinit static Column::DataStyle currentDataStyle = Column::classDefaultData;
Column::HeadingStyle Column::defaultHeadingStyle() { return currentHeadingStyle; }
Column::DataStyle Column::defaultDataStyle() { return currentDataStyle; }
void Column::setDefaultHeadingStyle(const HeadingStyle& style) { currentHeadingStyle = style; }
void Column::setDefaultDataStyle(const DataStyle& style) { currentDataStyle = style; }

// ---- Where the cells are. In a container offsets count from the record, else from the object;
// what the record itself has is so far before the end of the numbers then.

static constexpr std::uint32_t bias = 256;

// The subtraction wraps: a member 40 bytes into the record, say, becomes 0xFFFFFF28. No offset
// within an object is that large, which is how enter() tells the two apart.
unsigned long Column::iconOffset()
{
    return static_cast<std::uint32_t>(offsetof(RecordCore, icon)) - bias;
}
unsigned long Column::iconTextOffset()
{
    return static_cast<std::uint32_t>(offsetof(RecordCore, text)) - bias;
}

static std::uint32_t coreSizeIn(const ICnrCtl& container)
{
    return static_cast<std::uint32_t>(container.recordCoreSize());
}

// With a record core of 64 bytes, say, a cell 12 bytes into the object moves to 76. An offset
// above 0xFFFFFF00 means the record itself, and adding the bias wraps it back: 0xFFFFFF28 becomes
// 40.
void Column::enter(ICnrCtl& container)
{
    holder = &container;
    // In a copied column the link still is the one of the other column's record.
    field->next = nullptr;
    field->offset += field->offset > -bias ? bias : coreSizeIn(container);
}

// Reverses enter(): what lies below the core size belongs to the record and wraps again, 40 to
// 0xFFFFFF28; the rest loses the core size, 76 to 12. It needs the container for which the offset
// was converted, as that one's core size was added.
void Column::leave(const ICnrCtl& container)
{
    const std::uint32_t coreSize = coreSizeIn(container);
    holder = nullptr;
    field->offset -= field->offset < coreSize ? bias : coreSize;
}

Column& Column::setContainer(ICnrCtl* container)
{
    if (container == holder)
        return *this;
    // The offset fits one container at a time, so the old one is left before the new one is
    // entered.
    if (holder)
        holder->removeColumn(this);
    if (container)
        container->addColumn(this);
    return *this;
}

// ---- Making

static FieldInfo* allocateField(const IExceptionLocation& location)
{
    // The window system owns this memory, so it goes back by a message too, in freeField(), and
    // not by delete.
    const unsigned long field = ICnrCtl::allocationHandle().sendEvent(CM_ALLOCDETAILFIELDINFO, 1ul);
    if (!field)
        IException::throwGUIError("CM_ALLOCDETAILFIELDINFO", location);
    return reinterpret_cast<FieldInfo*>(field);
}

// Members of the record that the assignment does not name become zero: there is no title yet, and
// the width 0 lets the column size itself. The user member leads from the record back to the
// column.
Column::IContainerColumn(unsigned long dataOffset, const HeadingStyle& heading,
                         const DataStyle& data)
    : field(allocateField(IExceptionLocation::in(
          "icnrcol", "IContainerColumn::IContainerColumn(unsigned long,const "
                     "HeadingStyle&,const DataStyle&)")))
{
    // The header has these constants as plain numbers. They go into the record unconverted, so
    // they must equal those of the window system.
    static_assert(left == FIELD_LEFT && right == FIELD_RIGHT && centered == FIELD_CENTER &&
                  top == FIELD_TOP && verticallyCentered == FIELD_VCENTER &&
                  bottom == FIELD_BOTTOM && icon == FIELD_ICON && string == FIELD_TEXT &&
                  readOnlyHeading == FIELD_TITLEREADONLY && invisible == FIELD_INVISIBLE &&
                  verticalSeparator == FIELD_SEPARATOR &&
                  horizontalSeparator == FIELD_HORZSEPARATOR && ownerDraw == FIELD_OWNER &&
                  date == FIELD_DATE && time == FIELD_TIME && readOnly == FIELD_READONLY &&
                  number == FIELD_NUMBER && signedNumber == (FIELD_NUMBER | FIELD_SIGNED));
    *field = {.size = sizeof *field,
              .data = data.windowBits(),
              .heading = heading.windowBits(),
              .offset = static_cast<std::uint32_t>(dataOffset),
              .user = this};
}

Column::IContainerColumn(DataSource source, const HeadingStyle& heading, const DataStyle& data)
    : IContainerColumn(source == DataSource::icon ? iconOffset() : iconTextOffset(), heading, data)
{
    const bool isIcon = source == DataSource::icon;
    // Only these two bits are exchanged: the class default 0x8811 with DataSource::icon becomes
    // 0x8111.
    field->data &= ~(FIELD_ICON | FIELD_TEXT);
    field->data |= isIcon ? FIELD_ICON : FIELD_TEXT;
}

// Clears every kind before setting the new one, so that a cell never has two; alignment,
// separators and the read-only bit stay. The class default 0x8811 for a signed number becomes
// 0x68011.
Column::DataStyle Column::withKind(const DataStyle& data, const DataStyle& kind)
{
    constexpr std::uint32_t kinds =
        FIELD_ICON | FIELD_TEXT | FIELD_DATE | FIELD_TIME | FIELD_NUMBER | FIELD_SIGNED;
    return {(data.windowBits() & ~kinds) | kind.windowBits(), data.extendedBits()};
}

Column::IContainerColumn(const IContainerColumn& other)
    : field(allocateField(IExceptionLocation::in(
          "icnrcol", "IContainerColumn::IContainerColumn(const IContainerColumn&)")))
{
    *field = *other.field;
    field->user = this;
    // The title copied with the record is still the other column's text. A text of its own keeps
    // the two from deleting the same memory; an icon is held by its handle instead.
    if (const char* text = other.headingTextPointer())
        copyTitle(text);
    else
        iconOfHeading = shownIcon = other.shownIcon;
    // The copied offset has the form for the other's container, but this column is in none.
    if (other.holder)
        leave(*other.holder);
}

// The destructor calls this, and an exception that left it would end the program. The message
// takes an array of records, hence the address of the pointer and the count of 1.
static void freeField(FieldInfo* field)
{
    try {
        ICnrCtl::allocationHandle().sendEvent(CM_FREEDETAILFIELDINFO, &field, 1ul);
    } catch (const IException&) { // it is logged
    }
}

// The offset in the new record is taken as it is, so it must have the form for a column in no
// container, which enter() expects.
Column& Column::setFieldInfo(FieldInfo* record)
{
    static const IExceptionLocation location =
        IExceptionLocation::in("icnrcol", "IContainerColumn::setFieldInfo(FieldInfo*)");
    if (!record || holder)
        IException::assertParameter("record!=0 && container()==0", location);
    if (record == field)
        return *this;
    // The text belongs to the old record, so it must go while field still points there.
    freeTitle();
    freeField(std::exchange(field, record));
    field->user = this;
    // freeTitle() uses delete[], so the record gets a text from copyTitle(). The one it came with
    // is not freed here.
    if (const char* text = headingTextPointer())
        copyTitle(text);
    return *this;
}

Column::~IContainerColumn()
{
    // The container must let go of the record before it is freed below.
    if (holder)
        try {
            holder->removeColumn(this);
        } catch (const IException&) { // it is logged
        }
    freeTitle();
    freeField(field);
}

// ---- The heading

void Column::copyTitle(const char* text)
{
    const std::size_t size = std::strlen(text) + 1;
    field->title = reinterpret_cast<MessageWord>(std::memcpy(new char[size], text, size));
}

// Relies on the kind bits still matching the title. For an icon the text pointer is null and
// delete[] does nothing, so only the handle in the record is cleared.
void Column::freeTitle()
{
    delete[] headingTextPointer();
    field->title = 0;
}

const char* Column::headingTextPointer() const
{
    return isHeadingString() ? reinterpret_cast<const char*>(field->title) : nullptr;
}
IString Column::headingText() const { return headingTextPointer(); }

Column& Column::setHeadingText(const char* text)
{
    const IString copy(text); // maybe this very heading
    freeTitle();
    copyTitle(copy);
    field->heading = (field->heading & ~FIELD_ICON) | FIELD_TEXT;
    return invalidate();
}
Column& Column::setHeadingText(const IResourceId& text)
{
    return setHeadingText(text.resourceLibrary().loadString(text));
}

Column& Column::setHeadingIcon(const IPointerHandle& icon)
{
    iconOfHeading = shownIcon = icon;
    // This comes before the change of the bits: afterwards an old text would no longer count as
    // one and its memory would be lost.
    freeTitle();
    field->title = icon;
    field->heading = (field->heading & ~FIELD_TEXT) | FIELD_ICON;
    return invalidate();
}
Column& Column::setHeadingIcon(const IResourceId& icon)
{
    if (icon.id())
        return setHeadingIcon(icon.resourceLibrary().loadIcon(icon));
    // With id 0 only headingIcon() answers that there is none. The record keeps its title, and
    // shownIcon keeps the handle for it.
    iconOfHeading = 0;
    return *this;
}
Column& Column::setHeadingIcon(unsigned long iconId) { return setHeadingIcon(IResourceId(iconId)); }

// ---- Attributes

Column& Column::invalidate()
{
    // Outside a container there is nothing to redraw; the values wait in the record.
    if (holder && !holder->sendEvent(CM_INVALIDATEDETAILFIELDINFO))
        IException::throwGUIError(
            "CM_INVALIDATEDETAILFIELDINFO",
            IExceptionLocation::in("icnrcol", "IContainerColumn::invalidate()"));
    return *this;
}

unsigned long Column::headingAttributes() const { return field->heading; }
unsigned long Column::dataAttributes() const { return field->data; }
// Replaces all bits, so callers start from headingAttributes(). A change from text to icon or back
// leaves the title empty until a new one is set.
Column& Column::setHeadingAttributes(unsigned long attributes)
{
    constexpr unsigned long kinds = FIELD_ICON | FIELD_TEXT;
    const unsigned long kind = headingAttributes() & kinds, newKind = attributes & kinds;
    if (kind && newKind && kind != newKind)
        freeTitle(); // a text is no icon, and an icon no text
    field->heading = static_cast<std::uint32_t>(attributes);
    return invalidate();
}
Column& Column::setDataAttributes(unsigned long attributes)
{
    field->data = static_cast<std::uint32_t>(attributes);
    return invalidate();
}

static unsigned long switched(unsigned long attributes, unsigned long bits, bool on)
{
    return on ? attributes | bits : attributes & ~bits;
}

// The bit means read-only, so enabling takes it away; enableDataUpdate() and show() invert theirs
// likewise.
Column& Column::enableHeadingUpdate(Boolean enable)
{
    return setHeadingAttributes(switched(headingAttributes(), FIELD_TITLEREADONLY, !enable));
}
Column& Column::disableHeadingUpdate() { return enableHeadingUpdate(false); }
Column& Column::enableDataUpdate(Boolean enable)
{
    return setDataAttributes(switched(dataAttributes(), FIELD_READONLY, !enable));
}
Column& Column::disableDataUpdate() { return enableDataUpdate(false); }
Column& Column::show(Boolean show)
{
    return setDataAttributes(switched(dataAttributes(), FIELD_INVISIBLE, !show));
}
Column& Column::hide() { return show(false); }

static constexpr unsigned long separatorBits = FIELD_SEPARATOR | FIELD_HORZSEPARATOR;

// Sets both separators anew: naming only the vertical one takes a horizontal one away. Other bits
// in the argument are ignored.
Column& Column::showSeparators(const DataStyle& separators)
{
    return setDataAttributes((dataAttributes() & ~separatorBits) |
                             (separators.windowBits() & separatorBits));
}
// Unlike showSeparators(), this leaves a separator that is not named as it was.
Column& Column::hideSeparators(const DataStyle& separators)
{
    return setDataAttributes(dataAttributes() & ~(separators.windowBits() & separatorBits));
}

// ---- Alignment

// None for what is no alignment.
template <class Alignment>
static unsigned long bitsOf(Alignment alignment, const unsigned long (&bits)[3])
{
    // A negative value becomes a large one here, so a single comparison catches both ends.
    const auto index = static_cast<unsigned>(alignment);
    return index < 3 ? bits[index] : 0;
}

static unsigned long aligned(unsigned long attributes, Column::VerticalAlignment vertical,
                             Column::HorizontalAlignment horizontal)
{
    // Covers the six alignment bits, so the old pair goes before the new one is set: top and right
    // turn 0x8811 into 0x880A. The lists below must follow the order of the enumerators.
    constexpr unsigned long all = 0x3F;
    return (attributes & ~all) | bitsOf(vertical, {FIELD_TOP, FIELD_BOTTOM, FIELD_VCENTER}) |
           bitsOf(horizontal, {FIELD_LEFT, FIELD_RIGHT, FIELD_CENTER});
}
Column& Column::justifyData(VerticalAlignment vertical, HorizontalAlignment horizontal)
{
    return setDataAttributes(aligned(dataAttributes(), vertical, horizontal));
}
Column& Column::justifyHeading(VerticalAlignment vertical, HorizontalAlignment horizontal)
{
    return setHeadingAttributes(aligned(headingAttributes(), vertical, horizontal));
}

// Without an alignment bit the answer is left; if several are set, right wins over centered.
static Column::HorizontalAlignment horizontalIn(unsigned long attributes)
{
    using enum Column::HorizontalAlignment;
    return attributes & FIELD_RIGHT ? right : attributes & FIELD_CENTER ? centered : left;
}
// Here centered is the answer when neither top nor bottom is set, whether or not its own bit is.
static Column::VerticalAlignment verticalIn(unsigned long attributes)
{
    using enum Column::VerticalAlignment;
    return attributes & FIELD_TOP ? top : attributes & FIELD_BOTTOM ? bottom : centered;
}
Column::HorizontalAlignment Column::dataHorizontalAlignment() const
{
    return horizontalIn(dataAttributes());
}
Column::VerticalAlignment Column::dataVerticalAlignment() const
{
    return verticalIn(dataAttributes());
}
Column::HorizontalAlignment Column::headingHorizontalAlignment() const
{
    return horizontalIn(headingAttributes());
}
Column::VerticalAlignment Column::headingVerticalAlignment() const
{
    return verticalIn(headingAttributes());
}

// ---- Width, help

Column& Column::setDisplayWidth(unsigned long width)
{
    field->width = static_cast<std::uint32_t>(width);
    return invalidate();
}
unsigned long Column::displayWidth() const
{
    // A column that sizes itself has no container to ask while it is in none, and then answers 0.
    if (field->width || !holder)
        return field->width;
    return holder->sendEvent(CM_QUERYDETAILFIELDINFO, field,
                             static_cast<unsigned long>(ORDER_WIDTH));
}

Column& Column::setHelpId(unsigned long helpId)
{
    // Kept beside the record, not in it, so there is nothing to invalidate.
    helpPanel = static_cast<std::uint32_t>(helpId);
    return *this;
}

// ---- Cells

Column& Column::setDataOffset(unsigned long offset)
{
    // Nothing is converted here: in a container with a core of 64 bytes, a cell 12 bytes into the
    // object must be given as 76, since leave() will subtract the core size.
    field->offset = static_cast<std::uint32_t>(offset);
    return invalidate();
}
unsigned long Column::dataOffset() const { return field->offset; }

// The condition is what must hold, in words.
const void* Column::cell(const ICnrObj* object, const DataStyle& kind, const char* condition,
                         const ICaller& caller) const
{
    const IExceptionLocation location = IExceptionLocation::in("icnrcol", caller);
    // A holder is required because only enter() makes the offset count from the record, as the sum
    // below needs. An empty kind skips the check of the data.
    if (!holder || !object || (kind && !data(kind)))
        IException::assertParameter(condition, location);
    if (!holder->containsObject(object))
        IException::assertParameter("container()->containsObject(object)", location);
    return reinterpret_cast<const char*>(object->recordCore()) + field->offset;
}
