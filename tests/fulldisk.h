// A disk without room, as far as this process is concerned, until the scope ends.
#pragma once
#include <signal.h>
#include <sys/resource.h>

class FullDisk
{
public:
    FullDisk()
    {
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit few{1, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &few);
        signal(SIGXFSZ, SIG_IGN);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
    FullDisk(const FullDisk&) = delete;

private:
    rlimit before;
};
