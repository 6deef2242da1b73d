// Formatting, scanning and number conversions against the host's.
#include "bench/race.h"
#include "runtel.hpp"
#include <cstdlib>
#include <string>
#include <vector>

// Races runtel's printing, scanning and number conversions with the host's, using the shared race
// for timing and output. main prepares COUNT values of each kind and their texts before anything
// is timed. The helpers wrap one call for each side in a lambda that takes an index, and compare
// turns both into loops over all the values.
static constexpr int COUNT = 1000;

// Both do their work with each of so many values.
template <class Ours, class Hosts>
static void compare(const char* name, Ours ours, Hosts hosts)
{
    // The inner lambda copies work, because the parameter is gone once forEach has returned the
    // loop.
    auto forEach = [](auto work) {
        return [work] {
            for (int i = 0; i < COUNT; ++i)
                work(i);
        };
    };
    // COUNT is also the number of things, so a round of 50000 ns prints as 50.0 ns for each value.
    race(name, COUNT, forEach(ours), forEach(hosts));
}

template <class Value>
static void comparePrinting(const char* name, const char* format, const std::vector<Value>& values)
{
    char text[400];
    compare(
        name, [&](int i) { runtel::snprintf(text, sizeof text, format, values[i]); },
        [&](int i) { snprintf(text, sizeof text, format, values[i]); });
}

// Value can't be deduced from the arguments and has to be named in the call; it must fit what the
// format stores.
template <class Value>
static void compareScanning(const char* name, const char* format,
                            const std::vector<std::string>& texts)
{
    Value value;
    compare(
        name, [&](int i) { runtel::sscanf(texts[i].c_str(), format, &value); },
        [&](int i) { sscanf(texts[i].c_str(), format, &value); });
}

static void compareReading(const char* name, const std::vector<std::string>& texts)
{
    // Reading and writing a volatile in each call forces the result of strtod to be used.
    volatile double sum = 0;
    compare(
        name, [&](int i) { sum = sum + runtel::strtod(texts[i].c_str(), nullptr); },
        [&](int i) { sum = sum + strtod(texts[i].c_str(), nullptr); });
}

int main()
{
    std::vector<int> numbers;
    // Holds only pointers, which is fine for literals, as they last for the whole program.
    std::vector<const char*> words;
    std::vector<double> prices, measurements;
    std::vector<std::string> integerTexts, priceTexts, measurementTexts;
    for (int i = 0; i < COUNT; ++i) {
        // The shift varies the number of digits; without it nearly all the numbers would be long.
        numbers.push_back(rand() >> rand() % 31);
        words.push_back(i % 2 ? "apple" : "a somewhat longer text with several words");
        prices.push_back(rand() % 1'000'000 / 100.0);
        // Dividing by 1 to 100000 spreads the values over several powers of ten, and the 1 + keeps
        // the divisor from being zero.
        measurements.push_back(rand() * 1e-3 / (1 + rand() % 100'000));
        integerTexts.push_back(std::to_string(numbers.back()));
        char text[40];
        snprintf(text, sizeof text, "%.2f", prices.back());
        // At most "9999.99", so these are the short inputs, against up to 17 digits in
        // measurementTexts.
        priceTexts.push_back(text);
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
    // The texts of the measurements serve here as plain words: they hold no blanks, so %s reads
    // each to its end, and they fit well within 100 characters.
    compareScanning<char[100]>("sscanf %s", "%s", measurementTexts);
    compareReading("strtod, few digits", priceTexts);
    compareReading("strtod, 17 digits", measurementTexts);
    volatile long sum = 0;
    compare(
        "strtol", [&](int i) { sum = sum + runtel::strtol(integerTexts[i].c_str(), nullptr, 10); },
        [&](int i) { sum = sum + strtol(integerTexts[i].c_str(), nullptr, 10); });
}
