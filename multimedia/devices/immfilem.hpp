// A device that plays files.
#pragma once
#include "immplayd.hpp"

class IMMFileMedia : public IMMPlayableDevice
{
public:
    using IMMPlayableDevice::IMMPlayableDevice;
    ~IMMFileMedia() override;

    // A file that may be written needs not exist yet. One that can't be read or is of another kind
    // is an IAccessError: catch it where the user chooses the file. Who doesn't wait hears of a
    // damaged one when the command has ended; until then the next command waits.
    virtual IMMFileMedia& load(const IString& fileName, Boolean readOnly = true,
                               CallType call = wait);
    // The caller's windows go on working meanwhile: the user may choose the next file there, or
    // close the window that calls, whose isValid() tells afterwards. Leaves an error as the last
    // error.
    virtual IMMFileMedia& loadOnThread(const IString& fileName, Boolean readOnly = true);
    IString filename(CallType call = wait) const;

    virtual Boolean isReadOnly() const { return readOnly; }
    virtual IMMFileMedia& setReadOnly(Boolean isReadOnly = true);
    virtual IMMFileMedia& setWritable(Boolean isWritable = true);
    virtual Boolean isWritable() const { return !isReadOnly(); }

protected:
    // The flags of the media services choose the file.
    IString fileNameFor(unsigned long flags, const IExceptionLocation& location) const;

private:
    Boolean readOnly = true;
};
