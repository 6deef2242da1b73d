// Large files through streams, against the host's.
#include "bench/race.h"
#include "runtel.hpp"
#include <cstdlib>
#include <filesystem>
#include <string>
#include <thread>
#include <unistd.h>
#include <vector>

static constexpr int LINES = 50'000;
static char path[] = "/tmp/orvik-bench-XXXXXX";

// A file of the host's and one of ours, opened for one round.
template <class Work>
static auto withOurs(const char* mode, Work work)
{
    return [=] {
        runtel::FILE* file = runtel::fopen(path, mode);
        work(file);
        runtel::fclose(file);
    };
}
template <class Work>
static auto withHosts(const char* mode, Work work)
{
    return [=] {
        FILE* file = fopen(path, mode);
        work(file);
        fclose(file);
    };
}

static void writeAndRead(const std::string& text, const char* write, const char* read)
{
    std::printf("%s, %s\n", write, read);
    double bytes = text.size();
    race("putc", bytes,
         withOurs(write,
                  [&](runtel::FILE* file) {
                      for (char c : text)
                          runtel::putc(c, file);
                  }),
         withHosts(write, [&](FILE* file) {
             for (char c : text)
                 putc(c, file);
         }));
    std::vector<std::string> lines;
    for (size_t at = 0, end; at < text.size(); at = end) {
        end = text.find('\n', at) + 1;
        lines.push_back(text.substr(at, end - at));
    }
    race("fputs, lines", LINES,
         withOurs(write,
                  [&](runtel::FILE* file) {
                      for (const std::string& line : lines)
                          runtel::fputs(line.c_str(), file);
                  }),
         withHosts(write, [&](FILE* file) {
             for (const std::string& line : lines)
                 fputs(line.c_str(), file);
         }));
    race("fwrite, 100 bytes", bytes / 100,
         withOurs(write,
                  [&](runtel::FILE* file) {
                      for (size_t at = 0; at + 100 <= text.size(); at += 100)
                          runtel::fwrite(text.data() + at, 1, 100, file);
                  }),
         withHosts(write, [&](FILE* file) {
             for (size_t at = 0; at + 100 <= text.size(); at += 100)
                 fwrite(text.data() + at, 1, 100, file);
         }));
    race("fwrite, all at once", bytes,
         withOurs(write,
                  [&](runtel::FILE* file) { runtel::fwrite(text.data(), 1, text.size(), file); }),
         withHosts(write, [&](FILE* file) { fwrite(text.data(), 1, text.size(), file); }));

    race("getc", bytes,
         withOurs(read,
                  [](runtel::FILE* file) {
                      while (runtel::getc(file) != EOF)
                          ;
                  }),
         withHosts(read, [](FILE* file) {
             while (getc(file) != EOF)
                 ;
         }));
    char line[200];
    race("fgets", LINES,
         withOurs(read,
                  [&](runtel::FILE* file) {
                      while (runtel::fgets(line, sizeof line, file))
                          ;
                  }),
         withHosts(read, [&](FILE* file) {
             while (fgets(line, sizeof line, file))
                 ;
         }));
    std::vector<char> block(64 * 1024);
    for (size_t size : {100, 64 * 1024})
        race(size == 100 ? "fread, 100 bytes" : "fread, 64 KB", bytes / size,
             withOurs(read,
                      [&](runtel::FILE* file) {
                          while (runtel::fread(block.data(), 1, size, file))
                              ;
                      }),
             withHosts(read, [&](FILE* file) {
                 while (fread(block.data(), 1, size, file))
                     ;
             }));
}

// Readers of formats with parts go back and forth.
static void seekAndRead(long size)
{
    constexpr int STEPS = 1000;
    char block[20];
    for (long distance : {150L, 40'127L}) {
        auto work = [&](auto seek, auto read, auto file) {
            for (int i = 0; i < STEPS; ++i) {
                seek(file, 1 + i * distance % (distance < 4096 ? 3000 : size - 100), SEEK_SET);
                read(block, 1, sizeof block, file);
            }
        };
        race(distance < 4096 ? "fseek nearby, fread" : "fseek anywhere, fread", STEPS,
             withOurs("rb", [=](runtel::FILE* file) { work(runtel::fseek, runtel::fread, file); }),
             withHosts("rb", [=](FILE* file) { work(fseek, fread, file); }));
    }
    race("fopen and fclose", 1, withOurs("rb", [](runtel::FILE*) {}),
         withHosts("rb", [](FILE*) {}));
}

// Is it there? If not, make it. The folder grows with each round.
static void makeFiles()
{
    constexpr int FILES = 2000;
    char folder[] = "/tmp/orvik-bench-XXXXXX";
    if (!mkdtemp(folder))
        return;
    int made = 0;
    auto work = [&](auto open, auto close) {
        return [=, &made] {
            for (int i = 0; i < FILES; ++i) {
                const std::string name = folder + ("/" + std::to_string(++made));
                auto* file = open(name.c_str(), "r");
                close(file ? file : open(name.c_str(), "w"));
            }
        };
    };
    race("fopen, new names", FILES, work(runtel::fopen, runtel::fclose), work(fopen, fclose));
    std::filesystem::remove_all(folder);
}

// Once there is a second thread, each character needs a lock.
static void readAmongThreads(double bytes)
{
    std::thread([] { pause(); }).detach();
    race("getc, with other threads", bytes,
         withOurs("rb",
                  [](runtel::FILE* file) {
                      while (runtel::getc(file) != EOF)
                          ;
                  }),
         withHosts("rb", [](FILE* file) {
             while (getc(file) != EOF)
                 ;
         }));
}

int main()
{
    close(mkstemp(path));
    std::string text;
    for (int i = 0; i < LINES; ++i)
        text += std::string(20 + i * 7 % 80, 'a' + i % 26) + '\n';
    writeAndRead(text, "wb", "rb");
    writeAndRead(text, "w", "r"); // carriage returns are written and taken away
    seekAndRead(text.size());
    makeFiles();
    readAmongThreads(text.size());
    unlink(path);
}
