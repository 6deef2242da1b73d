// A container whose records have one letter each, and tests that write such records down.
#pragma once
#include "platform/controls/container.h"
#include "tests/platform/controls/testcontrol.h"
#include <map>
#include <vector>

// What a program would put behind the core.
struct Letter
{
    // makeRecords writes only the first character and counts on the allocated bytes being zero for
    // the end of the string.
    char text[32];
    uint32_t number;
    ColumnDate date;
};

// Holds only for records allocated with room for a Letter behind the core, as makeRecords does.
inline Letter& letterOf(RecordCore* record) { return *reinterpret_cast<Letter*>(record + 1); }

// Makes and frees records and columns without being a container itself.
inline WindowHandle allocator()
{
    // Made on first use and kept, so that records and columns don't hang on the container they are
    // shown in.
    static const WindowHandle window =
        WinCreateWindow(WINDOW_OBJECT, className(CLASS_CONTAINER), "", 0x40, 0, 0, 0, 0, 0,
                        WINDOW_TOP, 0, nullptr, nullptr);
    return window;
}

// One message allocates all records as a chain linked by next, in the order of the letters. Each
// text points into its own record, so it ends with it.
inline RecordCore* makeRecords(const std::string& letters)
{
    const MessageWord first = send(allocator(), CM_ALLOCRECORD, sizeof(Letter), letters.size());
    auto* record = reinterpret_cast<RecordCore*>(first);
    for (const char letter : letters) {
        letterOf(record).text[0] = letter;
        record->text = letterOf(record).text;
        record->icon = WinQuerySysPointer(WINDOW_DESKTOP, POINTER_FILE, false);
        record = record->next;
    }
    return reinterpret_cast<RecordCore*>(first);
}

inline void freeRecord(RecordCore* record)
{
    CHECK_EQUAL(send(allocator(), CM_FREERECORD, address(&record), 1), 0);
}

class TestContainer : public TestControl
{
public:
    TestContainer(WindowHandle owner, uint32_t view, uint32_t style = CNS_SINGLESEL,
                  PelRect place = {20, 20, 320, 240})
        : TestControl(owner, CLASS_CONTAINER, "", style, place)
    {
        setView(view);
    }

    // Frees the columns through the allocator that made them, before the base class's destructor
    // runs. Records are not freed here.
    ~TestContainer()
    {
        for (FieldInfo* field : fields)
            send(allocator(), CM_FREEDETAILFIELDINFO, address(&field), 1);
    }

    // The title is kept by address, so it has to outlive the column.
    FieldInfo* addField(const char* title, uint32_t data, size_t offset, uint32_t width = 0)
    {
        auto* field = reinterpret_cast<FieldInfo*>(send(allocator(), CM_ALLOCDETAILFIELDINFO, 1));
        field->title = address(title);
        field->data = data;
        field->heading = FIELD_TEXT;
        field->offset = static_cast<uint32_t>(offset);
        field->width = width;
        const FieldInsertion how{sizeof how, CONTAINER_END, true, 1};
        CHECK(send(*this, CM_INSERTDETAILFIELDINFO, address(field), address(&how)));
        fields.push_back(field);
        return field;
    }

    void setView(uint32_t view)
    {
        // Only the attributes are filled in, and INFO_ATTRIBUTES limits the change to them.
        const ContainerInfo info{.attributes = view};
        CHECK(send(*this, CM_SETCNRINFO, address(&info), INFO_ATTRIBUTES));
        CHECK(testRun());
    }

    // Hands on the container's answer without a check, because tests also count on refusals. The
    // order may be the address of a record to go behind. Records inserted this way don't get into
    // the map.
    bool insert(RecordCore* first, uint32_t count, MessageWord order = CONTAINER_END,
                RecordCore* parent = nullptr) const
    {
        const RecordInsertion how{sizeof how, order, parent, true, 1, count};
        return send(*this, CM_INSERTRECORD, address(first), address(&how));
    }
    // By their letters.
    void add(const std::string& letters, char parent = 0)
    {
        RecordCore* record = makeRecords(letters);
        CHECK(insert(record, static_cast<uint32_t>(letters.size()), CONTAINER_END,
                     parent ? records[parent] : nullptr));
        // Relies on the chain still being linked by next after the insertion. A letter added twice
        // names the later record.
        for (const char letter : letters) {
            records[letter] = record;
            record = record->next;
        }
        CHECK(testRun());
    }
    RecordCore* operator[](char letter) const { return records.at(letter); }

    // Answers 0 if there is none in that direction and -1 for a record the container doesn't hold;
    // record 0 asks about the top level.
    MessageWord ask(MessageWord record, uint32_t command, uint32_t order = ORDER_OF_ITEMS) const
    {
        return send(*this, CM_QUERYRECORD, record, halves(command, order));
    }
    static std::string nameOf(MessageWord record)
    {
        return record ? reinterpret_cast<RecordCore*>(record)->text : "";
    }
    // "ab(cd)e": the tree under a record, or all.
    std::string tree(MessageWord first = 0) const
    {
        std::string all;
        // Walks the siblings and calls itself for the first child of each: b with x and y below
        // gives b, then (xy). Given a record, it starts there and goes on with the siblings behind
        // it.
        for (MessageWord record = first ? first : ask(0, ORDER_FIRST); record;
             record = ask(record, ORDER_NEXT)) {
            all += nameOf(record);
            if (const MessageWord child = ask(record, ORDER_FIRSTCHILD))
                all += "(" + tree(child) + ")";
        }
        return all;
    }
    // All that have the attributes.
    std::string with(uint32_t attributes) const
    {
        std::string all;
        MessageWord record = CONTAINER_FIRST;
        // Each answer is where the next query goes on, until 0 ends the loop.
        while ((record = send(*this, CM_QUERYRECORDEMPHASIS, record, attributes)))
            all += nameOf(record);
        return all;
    }
    bool emphasize(char letter, uint32_t attributes, bool on = true) const
    {
        return send(*this, CM_SETRECORDEMPHASIS, address(records.at(letter)),
                    halves(on, attributes));
    }
    // Shows only those whose letters are wanted.
    void filter(std::string letters) const
    {
        const auto isWanted = +[](RecordCore* record, void* storage) {
            return static_cast<std::string*>(storage)->find(record->text) != std::string::npos;
        };
        CHECK(send(*this, CM_FILTER, address(isWanted), address(&letters)));
    }
    // Empty when it has no place.
    PelRect place(char letter, uint32_t parts = 0, bool isRight = false) const
    {
        const RecordRectQuery query{sizeof query, records.at(letter), isRight, parts};
        // Zeroed first and sent without a check, so a record that isn't shown gives an empty
        // rectangle.
        PelRect found{};
        send(*this, CM_QUERYRECORDRECT, address(&found), address(&query));
        return found;
    }
    PelPoint middle(char letter) const
    {
        const PelRect found = place(letter, PART_TEXT);
        return {(found.left + found.right) / 2, (found.bottom + found.top) / 2};
    }
    PelRect viewport(uint32_t which, bool isRight = false) const
    {
        PelRect found;
        CHECK(send(*this, CM_QUERYVIEWPORTRECT, address(&found), halves(which, isRight)));
        return found;
    }

    // Entries stay when records leave the container, so a pointer from here may be to one that is
    // gone.
    std::map<char, RecordCore*> records;
    std::vector<FieldInfo*> fields;
};
