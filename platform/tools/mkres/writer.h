// The data of one resource as it grows.
#pragma once
#include <stdint.h>
#include <string>

class Writer
{
public:
    void put16(int64_t value) { put(value, 2); }
    void put32(int64_t value) { put(value, 4); }
    void putBytes(const std::string& bytes) { all += bytes; }
    void putText(const std::string& text)
    {
        put16(static_cast<int64_t>(text.size()));
        all += text;
    }
    void putBlock(const std::string& bytes)
    {
        put32(static_cast<int64_t>(bytes.size()));
        all += bytes;
    }
    const std::string& bytes() const { return all; }

private:
    void put(int64_t value, int bytes)
    {
        for (; bytes; --bytes, value >>= 8)
            all += static_cast<char>(value);
    }

    std::string all;
};
