#pragma once
#include "runtime/stdio/stream.hpp"
#include "runtime/stdio/streammode.hpp"

// Opens a stream that nobody else uses, and takes the names. False with errno set.
bool openStream(FILE* stream, const StreamMode& mode, StreamName& name);
// Null with errno set. A temporary file must not exist yet, and goes when the stream is closed.
FILE* openNew(const StreamMode& mode, StreamName& name, bool isTemporary);

// A stream's properties before its first use.
void setMode(FILE* stream, const StreamMode& mode);
bool giveFullBuffer(FILE* stream, const StreamMode& mode, const StreamName& name);
