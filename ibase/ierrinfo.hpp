// What went wrong last, as the window system, the kernel or the C library tells it.
#pragma once
#include "ivbase.hpp"

class IErrorInfo : public IVBase
{
public:
    virtual operator const char*() const = 0;
    virtual const char* text() const = 0;
    virtual unsigned long errorId() const = 0;
    virtual Boolean isAvailable() const = 0;
};

// An error as it was at construction. Its text is the name of the call that failed, a colon and the
// message; without a name the message alone. Null only when there was no memory.
class ICapturedError : public IErrorInfo
{
public:
    ~ICapturedError() override;
    ICapturedError(const ICapturedError&) = delete;
    ICapturedError& operator=(const ICapturedError&) = delete;

    operator const char*() const override;
    const char* text() const override;
    unsigned long errorId() const override;
    Boolean isAvailable() const override;

protected:
    ICapturedError() = default;
    void setText(const char* callName, const char* message);

    Boolean isFound = false;
    unsigned long id = 0;

private:
    char* fullText = nullptr;
};

class ISystemErrorInfo : public ICapturedError
{
public:
    explicit ISystemErrorInfo(unsigned long returnCode, const char* callName = nullptr);
};

// Takes the calling thread's last window-system error away.
class IGUIErrorInfo : public ICapturedError
{
public:
    explicit IGUIErrorInfo(const char* callName = nullptr);
};

class IStandardCErrorInfo : public ICapturedError
{
public:
    explicit IStandardCErrorInfo(const char* functionName = nullptr,
                                 ICLibrary library = includedCLibrary);
};
