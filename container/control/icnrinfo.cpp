/*
 * Wraps the window system's container record: the constructor zeroes it and fills in its size, and
 * the other methods work directly on its fields without telling a window of a change.
 */
#include "icnrinfo.hpp"
#include "platform/controls/container.h"

ICnrInfo::ICnrInfo() : record(new ContainerInfo{.size = sizeof(ContainerInfo)}) {}
unsigned long ICnrInfo::sortRecord() const { return record->sortFunction; }
FieldInfo* ICnrInfo::lastFieldLeft() const { return record->lastLeft; }
FieldInfo* ICnrInfo::nextField() const { return record->firstField; }
const char* ICnrInfo::title() const { return record->title; }
unsigned long ICnrInfo::windowAttributes() const { return record->attributes; }
ICnrInfo& ICnrInfo::setWindowAttributes(unsigned long attributes)
{
    record->attributes = static_cast<std::uint32_t>(attributes);
    return *this;
}
