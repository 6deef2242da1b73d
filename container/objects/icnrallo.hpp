// Memory for many objects at once, which containers also take in at once:
//
//   #include <icnrctl.hpp>
//   ICnrCtl container(1, &frame, &frame);
//   ICnrAllocator allocator(1000, sizeof(ICnrObj));
//   for (int number = 1; number <= 1000; ++number)
//       new (allocator) ICnrObj(IString(number));
//   container.addObjects(allocator);
//
// In a container with the style ICnrCtl::objectsNotShared, deleting them all is ten times faster.
#pragma once
#include "ivbase.hpp"

class IExceptionLocation;
struct RecordCore;

class ICnrAllocator : public IVBase
{
public:
    // Throws for no objects at all: an empty list needs no allocator.
    ICnrAllocator(unsigned long numberOfObjects, unsigned long objectSize);
    // Frees what was not used. Objects are deleted one by one, by who made them, and none of them
    // before a container has taken them in: it finds each by the one before.
    ~ICnrAllocator() override;
    ICnrAllocator(const ICnrAllocator&) = delete;
    ICnrAllocator& operator=(const ICnrAllocator&) = delete;

private:
    friend class ICnrCtl;
    friend class ICnrObj;

    RecordCore* takeRecord(const IExceptionLocation& location);
    void discard(RecordCore* record);
    void startBatch(); // behind those that a container took in

    RecordCore* first = nullptr; // of those that no container has yet
    RecordCore* next = nullptr;  // without an object
    std::uint32_t taken = 0;
};
