#pragma once
#include "platform/kernel/base/wholefile.h"
#include "platform/kernel/errors.h"

// The text of a message file, for as long as this lives. Messages are also printed when a program
// has just failed, perhaps in the middle of malloc or with its heap in ruins: the usual way to one
// needs no heap.
class MessageTexts
{
public:
    enum Place { ANYWHERE, INSTALLED };
    explicit MessageTexts(const char* name, Place place = ANYWHERE);
    ~MessageTexts() { freeWholeFile(own); }
    MessageTexts(const MessageTexts&) = delete;

    ReturnCode result() const { return code; }
    const char* begin() const { return text; }

private:
    void read(int file);
    void readInstalled(const char* name);

    ReturnCode code = NO_ERROR;
    const char* text = nullptr;
    WholeFile own = {};
};
