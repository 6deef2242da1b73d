// From the start of a program to its first painted window, on an X server of our own, and the
// memory that the program then takes: the sample with the dice, and the same window made with the
// platform's calls alone, each against one made with FLTK.
#include "tests/platform/window/realserver.h"
#include <algorithm>
#include <chrono>
#include <fcntl.h>
#include <string.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <vector>

using Clock = std::chrono::steady_clock;

// The server keeps its picture in a file, so that a look at it costs nobody anything.
class Picture
{
public:
    explicit Picture(const std::string& file) : file(open(file.c_str(), O_RDONLY))
    {
        size = static_cast<size_t>(lseek(this->file, 0, SEEK_END));
        pels = mmap(nullptr, size, PROT_READ, MAP_SHARED, this->file, 0);
        if (pels == MAP_FAILED)
            abort();
        empty = copy();
    }
    ~Picture()
    {
        munmap(pels, size);
        close(file);
    }
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    // When the last of a new window was painted, whatever moves in it later.
    Clock::time_point awaitWindow() const
    {
        constexpr auto pause = std::chrono::milliseconds(25);
        std::vector<char> seen = empty;
        Clock::time_point changed = Clock::now();
        while (seen == empty || Clock::now() - changed < pause)
            if (differsFrom(seen)) {
                changed = Clock::now();
                seen = copy();
            }
        return changed;
    }
    void awaitEmpty() const
    {
        while (differsFrom(empty))
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

private:
    bool differsFrom(const std::vector<char>& other) const
    {
        return memcmp(other.data(), pels, size);
    }
    std::vector<char> copy() const
    {
        const char* first = static_cast<const char*>(pels);
        return {first, first + size};
    }

    const int file;
    size_t size;
    void* pels;
    std::vector<char> empty;
};

struct Start
{
    double milliseconds = 1e9, megabytes = 1e9;
};

// Memory that it shares counts in part.
static double megabytesOf(pid_t process)
{
    FILE* file = fopen(("/proc/" + std::to_string(process) + "/smaps_rollup").c_str(), "r");
    char line[200];
    long kilobytes = 0;
    while (file && fgets(line, sizeof line, file) && !sscanf(line, "Pss: %ld", &kilobytes))
        ;
    if (file)
        fclose(file);
    return static_cast<double>(kilobytes) / 1024;
}

static void measure(const Picture& picture, const std::string& program, Start& best)
{
    const Clock::time_point begin = Clock::now();
    const pid_t process = vfork();
    if (process < 0) // the signal below would reach every process of the user
        abort();
    if (process == 0) {
        execl(program.c_str(), program.c_str(), nullptr);
        _exit(1);
    }
    const std::chrono::duration<double, std::milli> time = picture.awaitWindow() - begin;
    best.milliseconds = std::min(best.milliseconds, time.count());
    best.megabytes = std::min(best.megabytes, megabytesOf(process));
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
    picture.awaitEmpty();
}

int main(int, char** arguments)
{
    constexpr int rounds = 10;
    const std::string here = arguments[0], folder = here.substr(0, here.rfind('/') + 1);
    const Server server;
    putenv(strdup(server.display.c_str()));
    const Picture picture(server.picture);

    for (const char* ours : {"start_layer", "dice"}) {
        Start best[2];
        for (int round = 0; round < rounds; ++round) {
            measure(picture, folder + ours, best[0]);
            measure(picture, folder + "start_fltk", best[1]);
        }
        const auto print = [&](const char* what, const char* unit, double Start::*value) {
            const double mine = best[0].*value, theirs = best[1].*value;
            printf("%-12s %-8s %8.1f %s %8.1f %s   x%.2f\n", ours, what, mine, unit, theirs, unit,
                   mine / theirs);
        };
        print("painted", "ms", &Start::milliseconds);
        print("memory", "MB", &Start::megabytes);
    }
}
