// A file of the host's that closes with its scope. What went wrong before stays in errno.
#pragma once
#include <errno.h>
#include <unistd.h>

class FileHandle
{
public:
    explicit FileHandle(int file) : file(file) {}
    ~FileHandle() { close(); }
    FileHandle(const FileHandle&) = delete;
    operator int() const { return file; }
    bool isOpen() const { return file >= 0; }

    bool close()
    {
        const int error = errno;
        const bool isClosed = file < 0 || ::close(file) == 0;
        file = -1;
        if (isClosed)
            errno = error;
        return isClosed;
    }

private:
    int file;
};
