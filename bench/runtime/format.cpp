// Formatting, scanning and number conversions against the host's.
#include "runtel.hpp"
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

// Times printing, scanning and number conversions of runtel against the host's, over COUNT
// prepared values. main builds the values once, as numbers and as text, and each comparison hands
// compare two lambdas that take an index. measure runs each of them over all indices, so every
// vector must hold at least COUNT values.
static constexpr int COUNT = 1000;

// Nanoseconds for each value, the best of some rounds.
template <class Work>
static double measure(Work work)
{
    using Clock = std::chrono::steady_clock;
    // Starts above any likely time. The smallest round counts, since interruptions can only add to
    // a time.
    double best = 1e9;
    for (int round = 0; round < 60; ++round) {
        Clock::time_point start = Clock::now();
        for (int i = 0; i < COUNT; ++i)
            work(i);
        std::chrono::duration<double, std::nano> time = Clock::now() - start;
        best = std::min(best, time.count() / COUNT);
    }
    return best;
}

template <class Ours, class Hosts>
static void compare(const char* name, Ours ours, Hosts hosts)
{
    double time = measure(ours), hostsTime = measure(hosts);
    // The host's time goes on top, so above 1 we are faster: 50 ns against our 25 ns prints 2.00.
    printf("%-22s %7.1f ns   host %7.1f ns   %.2f times as fast\n", name, time, hostsTime,
           hostsTime / time);
}

// Both sides write to the same buffer, whose size they pass on.
template <class Value>
static void comparePrinting(const char* name, const char* format, const std::vector<Value>& values)
{
    char text[400];
    compare(
        name, [&](int i) { runtel::snprintf(text, sizeof text, format, values[i]); },
        [&](int i) { snprintf(text, sizeof text, format, values[i]); });
}

template <class Value>
static void compareScanning(const char* name, const char* format,
                            const std::vector<std::string>& texts)
{
    // With char[100] as Value, &value points to the whole array, at the same address as its first
    // character, where %s writes.
    Value value;
    compare(
        name, [&](int i) { runtel::sscanf(texts[i].c_str(), format, &value); },
        [&](int i) { sscanf(texts[i].c_str(), format, &value); });
}

static void compareReading(const char* name, const std::vector<std::string>& texts)
{
    // Volatile makes every addition count, so the compiler can't drop the conversions.
    volatile double sum = 0;
    compare(
        name, [&](int i) { sum = sum + runtel::strtod(texts[i].c_str(), nullptr); },
        [&](int i) { sum = sum + strtod(texts[i].c_str(), nullptr); });
}

int main()
{
    std::vector<int> numbers;
    std::vector<const char*> words;
    std::vector<double> prices, measurements;
    std::vector<std::string> integerTexts, priceTexts, measurementTexts;
    for (int i = 0; i < COUNT; ++i) {
        // Shifting by 0 to 30 bits mixes long and short numbers. rand is not seeded, so each run
        // gets the same values.
        numbers.push_back(rand() >> rand() % 31);
        words.push_back(i % 2 ? "apple" : "a somewhat longer text with several words");
        // From 0 to 9999.99, in hundredths.
        prices.push_back(rand() % 1'000'000 / 100.0);
        measurements.push_back(rand() * 1e-3 / (1 + rand() % 100'000));
        integerTexts.push_back(std::to_string(numbers.back()));
        char text[40];
        snprintf(text, sizeof text, "%.2f", prices.back());
        priceTexts.push_back(text);
        // 17 digits are enough to give back the exact double, which makes these the long inputs
        // for strtod.
        snprintf(text, sizeof text, "%.17g", measurements.back());
        measurementTexts.push_back(text);
    }

    comparePrinting("snprintf %d", "%d", numbers);
    comparePrinting("snprintf %08x", "%08x", numbers);
    comparePrinting("snprintf %s", "%s", words);
    comparePrinting("snprintf a sentence", "The name of the file is '%-20s'.", words);
    comparePrinting("snprintf %.2f", "%.2f", prices);
    comparePrinting("snprintf %g", "%g", measurements);
    comparePrinting("snprintf %.17g", "%.17g", measurements);
    comparePrinting("snprintf %e", "%e", measurements);
    compareScanning<int>("sscanf %d", "%d", integerTexts);
    compareScanning<double>("sscanf %lf", "%lf", priceTexts);
    compareScanning<char[100]>("sscanf %s", "%s", measurementTexts);
    compareReading("strtod, few digits", priceTexts);
    compareReading("strtod, 17 digits", measurementTexts);
    volatile long sum = 0;
    compare(
        "strtol", [&](int i) { sum = sum + runtel::strtol(integerTexts[i].c_str(), nullptr, 10); },
        [&](int i) { sum = sum + strtol(integerTexts[i].c_str(), nullptr, 10); });
}
