// Audio data on its way between a device and the program, with a header that says what format it
// has.
#pragma once
#include "istring.hpp"

// Holds sound and its description side by side without checking one against the other. A new
// buffer has a header of zeros apart from its size, so the format has to be set before the header
// describes the data.
class IMMAudioBuffer
{
public:
    // The underlying type is fixed, so format() can return a number without an enumerator, such as
    // the 0 of a new header.
    enum Format : std::uint16_t { pcm = 1 };

    // Blanks, or a copy of the data.
    explicit IMMAudioBuffer(unsigned long size);
    IMMAudioBuffer(const void* data, unsigned long size);

    IString data() const { return bytes; }
    // Counts the sound only, not the header.
    unsigned long size() const { return bytes.length(); }
    IMMAudioBuffer& setData(const void* data, unsigned long size);

    // The 40 bytes as the media services have them.
    IString header() const { return IString(&fields, sizeof fields); }
    // Loses nothing, since the setter takes no more than an unsigned char.
    unsigned char headerField1() const { return static_cast<unsigned char>(fields.field1); }
    unsigned long headerField2() const { return fields.field2; }
    Format format() const { return static_cast<Format>(fields.format); }
    unsigned short channels() const { return fields.channels; }
    unsigned long samplesPerSecond() const { return fields.samplesPerSecond; }
    unsigned long bytesPerSecond() const { return fields.bytesPerSecond; }
    unsigned short blockAlignment() const { return fields.blockAlignment; }
    unsigned short bitsPerSample() const { return fields.bitsPerSample; }

    IMMAudioBuffer& setHeaderField1(unsigned char value);
    IMMAudioBuffer& setHeaderField2(unsigned long value);
    IMMAudioBuffer& setFormat(Format format);
    IMMAudioBuffer& setChannels(unsigned short channels);
    IMMAudioBuffer& setSamplesPerSecond(unsigned long samples);
    IMMAudioBuffer& setBytesPerSecond(unsigned long bytes);
    IMMAudioBuffer& setBlockAlignment(unsigned short alignment);
    IMMAudioBuffer& setBitsPerSample(unsigned short bits);

private:
    // Order and widths matter, because header() hands out these bytes as they lie: 12 + 4 + 8 + 4
    // + 12 makes 40, with no padding between.
    struct Header
    {
        std::uint32_t size = 40, field1 = 0, field2 = 0;
        std::uint16_t format = 0, channels = 0;
        std::uint32_t samplesPerSecond = 0, bytesPerSecond = 0;
        std::uint16_t blockAlignment = 0, bitsPerSample = 0;
        std::uint8_t reserved[12]{};
    };
    // Stops the build when a changed field alters the size that the first member states.
    static_assert(sizeof(Header) == 40);

    IString bytes;
    Header fields;
};
