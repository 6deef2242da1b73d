// The run time comes into a program that already runs, and stays until its end.
#include <csignal>
#include <cstring>
#include <dlfcn.h>
#include <thread>

static volatile std::sig_atomic_t interrupted = 0;

int main()
{
    std::signal(SIGINT, [](int) { interrupted = 1; });
    void* runtel = dlopen(RUNTEL, RTLD_NOW | RTLD_LOCAL);
    if (!runtel)
        return 1;
    auto* describe = reinterpret_cast<char* (*)(int)>(dlsym(runtel, "_R_strerror"));
    bool speaks = describe && std::strcmp(describe(13), "There is not enough memory.") == 0;
    std::thread other([=] { speaks ? describe(13) : nullptr; });
    dlclose(runtel);
    other.join();
    std::raise(SIGINT);
    return speaks && interrupted ? 0 : 1;
}
