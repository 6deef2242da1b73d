// A column of a container's details view: its heading, and where each object has the value of the
// cell.
//
//   #include <icnrctl.hpp>
//   struct Customer : ICnrObj { IString town; };
//   IContainerColumn towns(&Customer::town);
//   ICnrCtl container(1, &frame, &frame);
//   container.addColumn(&towns.setHeadingText("Town"));
//
// Cells are texts (IString or const char*), numbers of 32 bits, icons (IPointerHandle), or dates
// and times (CellDate, CellTime). Numbers are shown with the country's thousands separators: one
// that only names something, such as 176281, is better a text. A column is in one container at most
// and leaves it when it is deleted.
//
// Columns that are known only while the program runs show an array in each object, as in
// struct Row : ICnrObj { IString cells[20]; }. Their places are told by one of the objects:
// IContainerColumn(reinterpret_cast<char*>(&row->cells[n]) - reinterpret_cast<char*>(row)).
#pragma once
#include "ireshndl.hpp"
#include "istyle.hpp"
#include "ivbase.hpp"
#include <bit>
#include <cstddef>
#include <type_traits>

struct ICaller;
class ICnrCtl;
class ICnrObj;
class IDate;
class IResourceId;
class ITime;
struct CellDate;
struct CellTime;
struct FieldInfo;

// What a cell can be.
template <class Cell>
concept IContainerCell = (std::is_convertible_v<Cell, const char*> && !std::is_array_v<Cell>) ||
                         std::is_same_v<Cell, IPointerHandle> || std::is_same_v<Cell, CellDate> ||
                         std::is_same_v<Cell, CellTime> ||
                         (std::is_integral_v<Cell> && sizeof(Cell) == 4);

class IContainerColumn : public IVBase
{
public:
    // Of headings and of cells; constants are combined with "|".
    using HeadingStyle = IStyleOf<IContainerColumn>;
    using DataStyle = IStyleOf<IContainerColumn>;
    static constexpr HeadingStyle left{0x1, 0};
    static constexpr HeadingStyle right{0x2, 0};
    static constexpr HeadingStyle centered{0x4, 0};
    static constexpr HeadingStyle top{0x8, 0};
    static constexpr HeadingStyle verticallyCentered{0x10, 0};
    static constexpr HeadingStyle bottom{0x20, 0};
    static constexpr HeadingStyle icon{0x100, 0};
    static constexpr HeadingStyle string{0x800, 0};
    static constexpr HeadingStyle readOnlyHeading{0x10000, 0};
    static constexpr DataStyle invisible{0x40, 0};
    static constexpr DataStyle verticalSeparator{0x200, 0};
    static constexpr DataStyle horizontalSeparator{0x400, 0};
    static constexpr DataStyle ownerDraw{0x1000, 0};
    static constexpr DataStyle date{0x2000, 0};
    static constexpr DataStyle time{0x4000, 0};
    static constexpr DataStyle readOnly{0x8000, 0};
    static constexpr DataStyle number{0x20000, 0};
    static constexpr HeadingStyle classDefaultHeading{0x10811, 0};
    static constexpr DataStyle classDefaultData{0x8811, 0};
    static HeadingStyle defaultHeadingStyle();
    static DataStyle defaultDataStyle();
    static void setDefaultHeadingStyle(const HeadingStyle& style);
    static void setDefaultDataStyle(const DataStyle& style);

    // The cells are a member of each object, whose type tells the kind of data; or they are so many
    // bytes behind the start of each object; or they are its icon or text.
    // A member that Customer, an ICnrObj, has from another base class takes a cast:
    // static_cast<IString Customer::*>(&Customer::town).
    template <class Object, IContainerCell Cell>
    explicit IContainerColumn(Cell Object::*cell,
                              const HeadingStyle& heading = defaultHeadingStyle(),
                              const DataStyle& data = defaultDataStyle())
        : IContainerColumn(offsetOf(static_cast<Cell ICnrObj::*>(cell)), heading,
                           withKind(data, kindOf<Cell>()))
    {}
    enum class DataSource { icon, text };
    explicit IContainerColumn(unsigned long dataOffset,
                              const HeadingStyle& heading = defaultHeadingStyle(),
                              const DataStyle& data = defaultDataStyle());
    explicit IContainerColumn(DataSource source,
                              const HeadingStyle& heading = defaultHeadingStyle(),
                              const DataStyle& data = defaultDataStyle());
    IContainerColumn(const IContainerColumn& other); // in no container
    IContainerColumn& operator=(const IContainerColumn&) = delete;
    ~IContainerColumn() override;
    static unsigned long iconOffset(); // offsets that also mean the object's icon and text
    static unsigned long iconTextOffset();

    ICnrCtl* container() const { return holder; }
    IContainerColumn& setContainer(ICnrCtl* container); // null: none

    virtual IContainerColumn& setHeadingText(const char* text);
    virtual IContainerColumn& setHeadingText(const IResourceId& text);
    virtual IContainerColumn& setHeadingIcon(const IPointerHandle& icon);
    virtual IContainerColumn& setHeadingIcon(const IResourceId& icon);
    virtual IContainerColumn& setHeadingIcon(unsigned long iconId);
    virtual IString headingText() const;
    virtual IPointerHandle headingIcon() const { return iconOfHeading; }
    const char* headingTextPointer() const; // null when the heading is no text
    Boolean isHeadingIcon() const { return heading(icon); }
    Boolean isHeadingString() const { return heading(string); }

    // By the user, with an ICnrEditHandler. Cells also need their object's enableDataUpdate().
    virtual IContainerColumn& enableHeadingUpdate(Boolean enable = true);
    virtual IContainerColumn& disableHeadingUpdate();
    virtual IContainerColumn& enableDataUpdate(Boolean enable = true);
    virtual IContainerColumn& disableDataUpdate();
    Boolean isHeadingWriteable() const { return !heading(readOnlyHeading); }
    Boolean isHeadingReadOnly() const { return heading(readOnlyHeading); }
    Boolean isDataWriteable() const { return !data(readOnly); }
    Boolean isDataReadOnly() const { return data(readOnly); }

    virtual IContainerColumn& show(Boolean show = true);
    virtual IContainerColumn& hide();
    Boolean isVisible() const { return !data(invisible); }
    // Those that the argument names.
    virtual IContainerColumn& showSeparators(const DataStyle& separators = verticalSeparator |
                                                                           horizontalSeparator);
    virtual IContainerColumn& hideSeparators(const DataStyle& separators = verticalSeparator |
                                                                           horizontalSeparator);
    Boolean hasVerticalSeparator() const { return data(verticalSeparator); }
    Boolean hasHorizontalSeparator() const { return data(horizontalSeparator); }

    enum class HorizontalAlignment { left, right, centered };
    enum class VerticalAlignment { top, bottom, centered };
    // The first leaves the heading where it is.
    virtual IContainerColumn& justifyData(VerticalAlignment vertical,
                                          HorizontalAlignment horizontal);
    virtual IContainerColumn& justifyHeading(VerticalAlignment vertical,
                                             HorizontalAlignment horizontal);
    HorizontalAlignment dataHorizontalAlignment() const;
    VerticalAlignment dataVerticalAlignment() const;
    HorizontalAlignment headingHorizontalAlignment() const;
    VerticalAlignment headingVerticalAlignment() const;

    // In pels, without the room beside the text, which is 3 * container.font().avgCharWidth(). 0:
    // as wide as it needs to be, and then the answer is how wide that is now. Where cells change
    // all the time, a width keeps the columns beside it from jumping.
    virtual IContainerColumn& setDisplayWidth(unsigned long width);
    virtual unsigned long displayWidth() const;

    // The panel that explains the column while the user edits it.
    virtual IContainerColumn& setHelpId(unsigned long helpId);
    unsigned long helpId() const { return helpPanel; }

    // The cell of an object in the column's container. Each throws for cells of another kind: a
    // number is no string.
    Boolean isIcon() const { return data(icon); }
    Boolean isString() const { return data(string); }
    Boolean isNumber() const { return data(number); }
    Boolean isDate() const { return data(date); }
    Boolean isTime() const { return data(time); }
    unsigned long dataAsNumber(const ICnrObj* object) const;
    IString dataAsString(const ICnrObj* object) const;
    IDate dataAsDate(const ICnrObj* object) const;
    ITime dataAsTime(const ICnrObj* object) const;
    IPointerHandle dataAsIcon(const ICnrObj* object) const;

    // The words of the window system, and its record of the column. Offsets count from the start of
    // the objects; while the column is in a container, from that of the records in front of them.
    virtual IContainerColumn& setDataOffset(unsigned long offset);
    unsigned long dataOffset() const;
    virtual IContainerColumn& setHeadingAttributes(unsigned long attributes);
    virtual IContainerColumn& setDataAttributes(unsigned long attributes);
    virtual unsigned long headingAttributes() const;
    virtual unsigned long dataAttributes() const;
    FieldInfo* fieldInfo() const { return field; }
    IContainerColumn& invalidate(); // shows what was changed in the record
    // Takes over a record that the window system gave out. Only while in no container.
    IContainerColumn& setFieldInfo(FieldInfo* record);

private:
    friend class ICnrCtl;
    static constexpr DataStyle signedNumber{0x60000, 0};

    // Pointers to members are offsets for the compiler, too.
    template <class Cell>
    static unsigned long offsetOf(Cell ICnrObj::*cell)
    {
        return static_cast<unsigned long>(std::bit_cast<std::ptrdiff_t>(cell));
    }
    template <class Cell>
    static constexpr DataStyle kindOf()
    {
        if constexpr (std::is_same_v<Cell, IPointerHandle>)
            return icon;
        else if constexpr (std::is_same_v<Cell, CellDate>)
            return date;
        else if constexpr (std::is_same_v<Cell, CellTime>)
            return time;
        else if constexpr (std::is_integral_v<Cell>)
            return std::is_signed_v<Cell> ? signedNumber : number;
        else
            return string;
    }
    static DataStyle withKind(const DataStyle& data, const DataStyle& kind);
    Boolean heading(const HeadingStyle& style) const
    {
        return headingAttributes() & style.windowBits();
    }
    Boolean data(const DataStyle& style) const { return dataAttributes() & style.windowBits(); }
    void copyTitle(const char* text);
    void freeTitle();
    void enter(ICnrCtl& container);
    void leave(const ICnrCtl& container);
    const void* cell(const ICnrObj* object, const DataStyle& kind, const char* condition,
                     const ICaller& caller) const;

    FieldInfo* field;
    ICnrCtl* holder = nullptr;
    IPointerHandle iconOfHeading;
    IPointerHandle shownIcon; // the heading keeps it until it has another one
    std::uint32_t helpPanel = 0;
};
