// The way between objects of containers and the window system's records in front of them.
#pragma once
#include "icnrobj.hpp"
#include "platform/controls/container.h"

// Marks of records whose object isn't constructed yet or no longer there.
enum : std::uint32_t { RECORD_HAS_LARGE_OBJECT = 0x40000000, RECORD_STAYS = 0x80000000 };

// Doesn't look at the object, which may be gone: containers know their records by address.
inline RecordCore* recordBefore(const void* object)
{
    return static_cast<RecordCore*>(const_cast<void*>(object)) - 1;
}

inline ICnrObj* objectIn(RecordCore* record) { return reinterpret_cast<ICnrObj*>(record + 1); }

// Of an answer of the window system: 0 and -1 are no records.
inline ICnrObj* objectIn(const IEventResult& answer)
{
    const unsigned long record = answer;
    return record == 0 || record == ~0ul ? nullptr
                                         : objectIn(reinterpret_cast<RecordCore*>(record));
}

inline IEventData countAndFlags(unsigned count, unsigned flags)
{
    return {static_cast<unsigned short>(count), static_cast<unsigned short>(flags)};
}

inline std::uint32_t bitsIf(bool isWanted, std::uint32_t bits) { return isWanted ? bits : 0; }

// Many messages take the address of an array of records.
class IRecordArray
{
public:
    explicit IRecordArray(const ICnrObj& object) : record(recordBefore(&object)) {}
    operator IEventData() const { return &record; }

private:
    RecordCore* record;
};
