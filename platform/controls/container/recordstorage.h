// The memory of records and columns. It belongs to the process and knows how many containers hold
// it.
#pragma once
#include "platform/controls/container.h"
#include <stddef.h>

namespace container {

// Each with so many bytes behind its core; linked. Null when there is not enough memory.
RecordCore* allocateRecords(size_t extra, size_t count);
FieldInfo* allocateField();
void freeStorage(void* storage);

// Hidden by a filter, and not by the program. The two highest bits are marks of the class library.
constexpr uint32_t RECORD_FILTERED = RECORD_HIDDEN | 0x20000000;

// Writes into the core what a container knows of the record.
void tell(RecordCore& record, WindowHandle container, uint32_t attributes, PelPoint position);
// For a container that is to take the record in: takes out of the core that the filter of another
// one hides it, or hid what it is a copy of. When that one keeps the record, takes out all of what
// hides it there, and where the icon stands.
void forgetOthers(RecordCore& record, WindowHandle container);

void hold(const void* storage);
// False when nobody holds it any more.
bool letGo(const void* storage);
bool isHeld(const void* storage);

}
