#include "platform/kernel/system.h"
#include "platform/kernel/system/messagefiles.h"
#include <algorithm>
#include <cstring>

// A message file is plain text: a number, a tab and the text on each line. In the text %1 to %9 are
// places for inserts, %% is a percent sign and \n a line break. Empty lines and lines that start
// with # are remarks.

// Finds the line of a message. The text goes up to the line's end.
static ReturnCode findMessage(const char* line, uint32_t wanted, const char** text)
{
    while (*line) {
        if (*line != '\n' && *line != '\r' && *line != '#') {
            const char* end = line;
            uint32_t number = 0;
            while (*end >= '0' && *end <= '9')
                number = number * 10 + (*end++ - '0');
            if (end == line || *end != '\t')
                return ERROR_MESSAGE_FILE_FORMAT;
            if (number == wanted) {
                *text = end + 1;
                return NO_ERROR;
            }
        }
        line = strchrnul(line, '\n');
        line += *line == '\n';
    }
    return ERROR_MESSAGE_NOT_FOUND;
}

// Fills a buffer, and notes when something did not fit.
class MessageBuffer
{
public:
    MessageBuffer(char* buffer, size_t size) : next(buffer), start(buffer), left(size) {}

    void add(const char* text, size_t length)
    {
        if (overrun)
            return;
        size_t room = left ? left - 1 : 0;
        overrun = length > room;
        if (overrun)
            length = wholeCharacters(text, room);
        memcpy(next, text, length);
        next += length;
        left -= length;
    }
    size_t finish()
    {
        if (left)
            *next = '\0';
        return next - start;
    }
    bool isOverrun() const { return overrun; }

private:
    char* next;
    char* start;
    size_t left;
    bool overrun = false;
};

static void expand(const char* text, const char* const* inserts, uint32_t insertCount,
                   MessageBuffer& message)
{
    while (*text && *text != '\n' && *text != '\r') {
        size_t plain = strcspn(text, "%\\\r\n");
        message.add(text, plain);
        text += plain;
        if (*text != '%' && *text != '\\')
            return;

        unsigned insert = text[1] - '1';
        if (*text == '%' && insert < std::min(insertCount, 9u)) {
            if (const char* inserted = inserts[insert])
                message.add(inserted, strlen(inserted));
        } else if (*text == '%' && text[1] == '%') {
            message.add("%", 1);
        } else if (*text == '\\' && text[1] == 'n') {
            message.add("\n", 1);
        } else {
            message.add(text++, 1);
            continue;
        }
        text += 2;
    }
}

ReturnCode DosGetMessage(const char* const* inserts, uint32_t insertCount, char* buffer,
                         size_t size, uint32_t number, const char* file, size_t* length)
{
    *length = 0;
    MessageBuffer message(buffer, size);
    auto addFrom = [&](const MessageTexts& texts) {
        const char* text;
        const ReturnCode code = findMessage(texts.begin(), number, &text);
        if (code == NO_ERROR)
            expand(text, inserts, insertCount, message);
        return code;
    };
    const MessageTexts texts(file);
    ReturnCode code = texts.result() == NO_ERROR ? addFrom(texts) : texts.result();
    if (code == ERROR_MESSAGE_NOT_FOUND) {
        // A translated file may be older than the message.
        const MessageTexts installed(file, MessageTexts::INSTALLED);
        if (installed.result() == NO_ERROR)
            code = addFrom(installed);
    }
    if (code != NO_ERROR)
        return code;
    *length = message.finish();
    return message.isOverrun() ? ERROR_MESSAGE_TOO_LONG : NO_ERROR;
}
