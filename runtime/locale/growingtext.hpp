#pragma once
#include <stdlib.h>
#include <string.h>

// A text that is put together at its end. When memory runs out it stays as it is and says so.
class GrowingText
{
public:
    GrowingText() = default;
    ~GrowingText() { free(bytes); }
    GrowingText(const GrowingText&) = delete;

    void add(const char* text, size_t count)
    {
        if (!count || (used + count > size && !grow(used + count)))
            return;
        memcpy(bytes + used, text, count);
        used += count;
    }
    void add(const char* text) { add(text, strlen(text)); }
    void add(const GrowingText& text)
    {
        add(text.bytes, text.used);
        isShort |= text.isShort;
    }

    const char* data() const { return bytes; }
    size_t length() const { return used; }
    bool endsInBlank() const { return used && bytes[used - 1] == ' '; }
    bool ranOutOfMemory() const { return isShort; }

private:
    bool grow(size_t needed)
    {
        size_t newSize = needed * 2 + 32;
        void* grown = realloc(bytes, newSize);
        isShort |= !grown;
        if (grown) {
            bytes = static_cast<char*>(grown);
            size = newSize;
        }
        return grown;
    }

    char* bytes = nullptr;
    size_t used = 0, size = 0;
    bool isShort = false;
};
