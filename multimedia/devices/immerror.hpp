// An error that the media services have answered, with their text for it.
#pragma once
#include "ierrinfo.hpp"

class IMMErrorInfo : public ICapturedError
{
public:
    explicit IMMErrorInfo(unsigned long error, const char* callName = nullptr);
};
