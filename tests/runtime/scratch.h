// An empty directory for the test that makes one, and the current one meanwhile.
#pragma once
#include <direct.h>
#include <stdio.h>
#include <stdlib.h>

extern "C" char* mkdtemp(char* pattern);
extern "C" int chdir(const char* path);

class Scratch
{
public:
    Scratch()
    {
        mkdtemp(path);
        chdir(path);
    }
    ~Scratch()
    {
        char command[60];
        chdir("/");
        sprintf(command, "rm -rf %s", path);
        system(command);
    }
    Scratch(const Scratch&) = delete;

private:
    char path[30] = "/tmp/orvik-test-XXXXXX";
};

// A file and its bytes, without any translation.
inline void putFile(const char* name, const char* bytes, size_t size)
{
    FILE* file = fopen(name, "wb");
    fwrite(bytes, 1, size, file);
    fclose(file);
}
inline size_t getFile(const char* name, char* bytes, size_t size)
{
    FILE* file = fopen(name, "rb");
    size = file ? fread(bytes, 1, size, file) : 0;
    if (file)
        fclose(file);
    bytes[size] = '\0';
    return size;
}
