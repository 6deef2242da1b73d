// A passing thread brings the run time into a program that already runs; it stays until the end.
#include <csignal>
#include <cstring>
#include <dlfcn.h>
#include <thread>

static volatile std::sig_atomic_t interrupted = 0;

int main()
{
    std::signal(SIGINT, [](int) { interrupted = 1; });
    void* runtel = nullptr;
    std::thread([&] { runtel = dlopen(RUNTEL, RTLD_NOW | RTLD_LOCAL); }).join();
    if (!runtel)
        return 1;
    auto* describe = reinterpret_cast<char* (*)(int)>(dlsym(runtel, "_R_strerror"));
    if (!describe)
        return 1;
    for (int i = 0; i < 20; ++i)
        std::thread(describe, 13).join();
    bool speaks = std::strcmp(describe(13), "There is not enough memory.") == 0;
    std::thread other(describe, 13);
    dlclose(runtel);
    other.join();
    std::raise(SIGINT);
    return speaks && interrupted ? 0 : 1;
}
