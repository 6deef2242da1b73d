// Picture files. Each type is read and written by a source of its own; errors are IImageErrors.
#pragma once
#include "imagebytes.h"

// Types are IGBitmap's formats, and behind them those that are only read.
bool isImageFormat(int type);
constexpr int anyImageType = -1; // the one that the name's extension tells

// Sets the type that it found.
IImage readImageFile(const char* name, int& type);
// A file that can't be finished is removed.
void writeImageFile(const IImage& image, const char* name, int type);

IImage readBmp(IByteView file);
void writeBmp(const IImage& image, IByteWriter& file);
IImage readGif(IByteView file);
void writeGif(const IImage& image, IByteWriter& file);
IImage readPcx(IByteView file);
void writePcx(const IImage& image, IByteWriter& file);
IImage readTiff(IByteView file);
void writeTiff(const IImage& image, IByteWriter& file);
IImage readTarga(IByteView file);
void writeTarga(const IImage& image, IByteWriter& file);
IImage readIlbm(IByteView file);
void writeIlbm(const IImage& image, IByteWriter& file);
IImage readXBitmap(IByteView file);
void writeXBitmap(const IImage& image, IByteWriter& file);
IImage readSprite(IByteView file);
void writeSprite(const IImage& image, IByteWriter& file);
IImage readPortableMap(IByteView file);
