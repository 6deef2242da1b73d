// The settings of a container as the window system keeps them, for classes derived from ICnrCtl.
// Copies share one record.
#pragma once
#include "ivbase.hpp"
#include <memory>

struct ContainerInfo;
struct FieldInfo;

class ICnrInfo : public IBase
{
public:
    ICnrInfo(); // all 0

    unsigned long sortRecord() const;
    FieldInfo* lastFieldLeft() const; // of the split bar
    FieldInfo* nextField() const;
    const char* title() const;
    Boolean hasNoTitle() const { return !title(); }
    unsigned long windowAttributes() const;
    ICnrInfo& setWindowAttributes(unsigned long attributes);

    // For those who talk to the window system.
    ContainerInfo* operator->() const { return record.get(); }

private:
    std::shared_ptr<ContainerInfo> record;
};
