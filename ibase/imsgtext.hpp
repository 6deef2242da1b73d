// A numbered text from a message file, each line of which has a number, a tab and the text.
#pragma once
#include "ibase.hpp"

class IMessageText
{
public:
    // Up to nine texts take the places %1 to %9; the first null ends them.
    IMessageText(unsigned long number, const char* messageFile, const char* text1 = nullptr,
                 const char* text2 = nullptr, const char* text3 = nullptr,
                 const char* text4 = nullptr, const char* text5 = nullptr,
                 const char* text6 = nullptr, const char* text7 = nullptr,
                 const char* text8 = nullptr, const char* text9 = nullptr);
    IMessageText(const IMessageText& other);
    IMessageText& operator=(const IMessageText& other);
    ~IMessageText();

    // Null only when there was no memory.
    const char* text() const { return message; }
    operator const char*() const { return message; }
    // Serves when the message file had no such text.
    void setDefaultText(const char* text);

private:
    char* message;
    IBase::Boolean isLoaded;
};
