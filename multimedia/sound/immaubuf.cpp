/*
 * Fills the two parts of an audio buffer, its bytes and its header. Replacing the data leaves the
 * header alone, and a header setter changes just its one field. Nothing is derived: whoever
 * changes the channels or the sample rate also has to set the bytes per second and the block
 * alignment to match.
 */
#include "immaubuf.hpp"

// The null pointer leads setData to fill the whole size with the pad character, a blank.
IMMAudioBuffer::IMMAudioBuffer(unsigned long size) : IMMAudioBuffer(nullptr, size) {}
IMMAudioBuffer::IMMAudioBuffer(const void* data, unsigned long size) { setData(data, size); }

IMMAudioBuffer& IMMAudioBuffer::setData(const void* data, unsigned long size)
{
    // The string takes a copy, so the caller's memory may go away afterwards.
    bytes = IString(data, static_cast<unsigned>(size), ' ');
    return *this;
}

IMMAudioBuffer& IMMAudioBuffer::setHeaderField1(unsigned char value)
{
    fields.field1 = value;
    return *this;
}
IMMAudioBuffer& IMMAudioBuffer::setHeaderField2(unsigned long value)
{
    fields.field2 = static_cast<std::uint32_t>(value);
    return *this;
}
IMMAudioBuffer& IMMAudioBuffer::setFormat(Format format)
{
    fields.format = format;
    return *this;
}
IMMAudioBuffer& IMMAudioBuffer::setChannels(unsigned short channels)
{
    fields.channels = channels;
    return *this;
}
IMMAudioBuffer& IMMAudioBuffer::setSamplesPerSecond(unsigned long samples)
{
    fields.samplesPerSecond = static_cast<std::uint32_t>(samples);
    return *this;
}
IMMAudioBuffer& IMMAudioBuffer::setBytesPerSecond(unsigned long bytes)
{
    fields.bytesPerSecond = static_cast<std::uint32_t>(bytes);
    return *this;
}
IMMAudioBuffer& IMMAudioBuffer::setBlockAlignment(unsigned short alignment)
{
    fields.blockAlignment = alignment;
    return *this;
}
IMMAudioBuffer& IMMAudioBuffer::setBitsPerSample(unsigned short bits)
{
    fields.bitsPerSample = bits;
    return *this;
}
