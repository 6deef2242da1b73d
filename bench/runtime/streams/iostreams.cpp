// Formatted output and input, against the standard library's streams.
#include "bench/race.h"
#include <cstdlib>
#include <cstring>
#include <fstream.h>
#include <fstream>
#include <iomanip.h>
#include <string>
#include <unistd.h>
#include <vector>

static constexpr int COUNT = 20'000;
static char path[] = "/tmp/orvik-bench-XXXXXX";

template <class Work>
static void compareWriting(const char* name, Work work)
{
    race(
        name, COUNT,
        [&] {
            ofstream file(path, ios::out | ios::binary);
            work(file);
        },
        [&] {
            std::ofstream file(path, std::ios::out | std::ios::binary);
            work(file);
        });
}

// Reads all that the file holds.
template <class Work>
static void compareReading(const char* name, Work work)
{
    race(
        name, COUNT,
        [&] {
            ifstream file(path, ios::in | ios::binary);
            work(file);
        },
        [&] {
            std::ifstream file(path, std::ios::in | std::ios::binary);
            work(file);
        });
}

template <class Value>
static void compareNumbers(const char* write, const char* read, const std::vector<Value>& values)
{
    compareWriting(write, [&](auto& file) {
        for (Value value : values)
            file << value << '\n';
    });
    compareReading(read, [](auto& file) {
        Value value, sum = 0;
        while (file >> value)
            sum += value;
        keep(sum);
    });
}

int main()
{
    close(mkstemp(path));
    std::vector<int> numbers;
    std::vector<double> prices;
    std::vector<std::string> words, lines;
    for (int i = 0; i < COUNT; ++i) {
        numbers.push_back(rand() >> rand() % 31);
        prices.push_back(rand() % 1'000'000 / 100.0);
        words.push_back(std::string(1 + i % 12, 'a' + i % 26));
        lines.push_back(std::string(20 + i * 7 % 80, 'a' + i % 26));
    }
    compareNumbers("<< int", ">> int", numbers);
    compareNumbers("<< double", ">> double", prices);

    compareWriting("<< int, padded", [&](auto& file) {
        for (int number : numbers) {
            file.width(12);
            file << number << '\n';
        }
    });
    compareWriting("<< char", [&](auto& file) {
        for (int i = 0; i < COUNT; ++i)
            file << 'x';
    });
    compareReading(">> char", [](auto& file) {
        char character;
        while (file >> character)
            keep(character);
    });
    compareWriting("<< word", [&](auto& file) {
        for (const std::string& word : words)
            file << word.c_str() << ' ';
    });
    compareReading(">> word", [](auto& file) {
        char word[100];
        while (file >> word)
            keep(word);
    });
    compareWriting("<< line", [&](auto& file) {
        for (const std::string& line : lines)
            file << line.c_str() << '\n';
    });
    compareReading("getline", [](auto& file) {
        char line[200];
        while (file.getline(line, sizeof line))
            keep(line);
    });
    compareReading("getline and tellg", [](auto& file) {
        char line[200];
        while (file.getline(line, sizeof line))
            keep(file.tellg());
    });
    compareReading("get", [](auto& file) {
        char character;
        while (file.get(character))
            keep(character);
    });
    std::vector<char> block(64 * 1024);
    compareWriting("write, 64 KB", [&](auto& file) {
        for (int i = 0; i < 30; ++i)
            file.write(block.data(), block.size());
    });
    compareReading("read, 64 KB", [&](auto& file) {
        while (file.read(block.data(), block.size()))
            ;
    });
    unlink(path);
}
