// The run time comes into a program that already runs, and stays until its end.
#include <cstring>
#include <dlfcn.h>
#include <thread>

int main()
{
    void* runtel = dlopen(RUNTEL, RTLD_NOW | RTLD_LOCAL);
    if (!runtel)
        return 1;
    auto* describe = reinterpret_cast<char* (*)(int)>(dlsym(runtel, "_R_strerror"));
    bool speaks = describe && std::strcmp(describe(13), "There is not enough memory.") == 0;
    std::thread other([=] { speaks ? describe(13) : nullptr; });
    dlclose(runtel);
    other.join();
    return speaks ? 0 : 1;
}
