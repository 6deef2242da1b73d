// Builds a message catalogue from texts, whose format makecatalog.md tells.
#include "platform/services/filereplacement.h"
#include "runtime/catalogs/catalogfile.hpp"
#include <charconv>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <string>
#include <string_view>

using Messages = std::map<int, std::string>;
using Sets = std::map<int, Messages>;

// Reads one source into sets that all sources of a run share. Each source begins in set 1 without
// a quote character, whatever the one before it had chosen. A message whose set and number are
// already there replaces the earlier one, also across sources.
class SourceReader
{
public:
    SourceReader(const char* name, Sets& sets) : name(name), input(name), sets(sets) {}

    void read()
    {
        for (std::string line; nextLine(line);)
            if (!line.empty())
                line[0] == '$' ? readDirective(line) : readMessage(line);
        // A file that could not be opened ends the loop at once without reaching its end, so it is
        // caught here as well.
        if (!input.eof())
            throw std::runtime_error(name + ": cannot be read");
    }

private:
    [[noreturn]] void fail(const std::string& what) const
    {
        throw std::runtime_error(name + ":" + std::to_string(lineNumber) + ": " + what);
    }

    // Lines that end in a single backslash go on in the next one.
    bool nextLine(std::string& line)
    {
        line.clear();
        for (std::string part; std::getline(input, part);) {
            ++lineNumber;
            if (part.ends_with('\r'))
                part.pop_back();
            line += part;
            // An odd number of backslashes at the end continues the line; two are an escaped
            // backslash and end it. If the line is nothing but backslashes, npos + 1 is 0 and all
            // are counted. Taking one off an odd run leaves an even one, so what is joined so far
            // doesn't upset the next count.
            const size_t backslashes = line.size() - (line.find_last_not_of('\\') + 1);
            if (backslashes % 2 == 0)
                return true;
            line.pop_back();
        }
        // Here the input is over. A last line that wanted to go on still counts with what it has.
        return !line.empty();
    }

    // Takes a number and the blank behind it from the front of a text.
    int takeNumber(std::string_view& text) const
    {
        int number = 0;
        auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        // from_chars() accepts a minus sign, so negative numbers have to be refused here.
        if (error != std::errc{} || number < 0 || number > UINT16_MAX)
            fail("a number up to 65535 is missing");
        text.remove_prefix(end - text.data());
        if (!text.empty() && text[0] != ' ' && text[0] != '\t')
            fail("a blank is missing after the number");
        // Takes off one blank at most. Further ones belong to the text: "5  a" is message 5 with
        // the text " a".
        text.remove_prefix(!text.empty());
        return number;
    }

    // A lone $, or one with a blank behind it, starts a comment. The quote character is at index
    // 7, behind "$quote" and a blank; a bare $quote turns quoting off.
    void readDirective(std::string_view line)
    {
        if (line.starts_with("$set ")) {
            line.remove_prefix(5);
            set = takeNumber(line);
        } else if (line.starts_with("$quote"))
            quote = line.size() > 7 ? line[7] : '\0';
        else if (line.size() > 1 && line[1] != ' ' && line[1] != '\t')
            fail("only $set and $quote are known");
    }

    void readMessage(std::string_view line)
    {
        const int number = takeNumber(line);
        std::string text = unescape(line);
        // The catalogue stores the size in 16 bits.
        if (text.size() > UINT16_MAX)
            fail("the text is longer than 65535 bytes");
        sets[set][number] = std::move(text);
    }

    std::string unescape(std::string_view text) const
    {
        const bool isQuoted = quote && text.starts_with(quote);
        std::string result;
        // A quoted text starts at index 1, behind its quote, and ends at the next quote that isn't
        // escaped. What follows that is ignored.
        for (size_t i = isQuoted; i < text.size() && !(isQuoted && text[i] == quote); ++i)
            result += text[i] == '\\' ? readEscape(text, i) : text[i];
        return result;
    }

    // Leaves the place at the last character that belongs to the escape.
    static char readEscape(std::string_view text, size_t& place)
    {
        static constexpr std::string_view letters = "ntvbrf", meanings = "\n\t\v\b\r\f";
        // Allows three octal digits at most: \101 is 65, an A, and in \1012 the 2 is an ordinary
        // character again.
        const size_t last = std::min(place + 4, text.size());
        int octal = 0;
        size_t digit = place + 1;
        for (; digit < last && text[digit] >= '0' && text[digit] <= '7'; ++digit)
            octal = octal * 8 + text[digit] - '0';
        if (digit > place + 1) {
            place = digit - 1;
            return static_cast<char>(octal);
        }
        const char letter = text[++place];
        const size_t known = letters.find(letter);
        return known == letters.npos ? letter : meanings[known];
    }

    const std::string name;
    std::ifstream input;
    Sets& sets;
    int lineNumber = 0, set = 1;
    char quote = '\0';
};

// Writes the record as it lies in memory, so sizes and byte order are those of the machine that
// runs this.
template <class Record>
static void put(std::ostream& output, const Record& record)
{
    output.write(reinterpret_cast<const char*>(&record), sizeof record);
}

static void write(std::ostream& output, const Sets& sets)
{
    // Texts lie behind the header and all tables, so the first offset is the size of those
    // together. Each text then moves it on by its size and a NUL: "Yes" by 4.
    uint64_t offset = sizeof(CatalogHeader);
    for (const auto& [number, messages] : sets)
        offset += sizeof(CatalogSet) + messages.size() * sizeof(CatalogMessage);

    const int highest = sets.empty() ? 0 : sets.rbegin()->first;
    put(output, CatalogHeader{CatalogHeader::MAGIC,
                              static_cast<uint16_t>(sets.size()),
                              static_cast<uint16_t>(highest),
                              {}});
    for (const auto& [set, messages] : sets) {
        put(output, CatalogSet{static_cast<uint16_t>(set), static_cast<uint16_t>(messages.size())});
        for (const auto& [number, text] : messages) {
            put(output,
                CatalogMessage{static_cast<uint16_t>(number), static_cast<uint16_t>(text.size()),
                               static_cast<uint32_t>(offset)});
            offset += text.size() + 1;
        }
    }
    // The offsets written above may have been cut to 32 bits by now, but main() writes the file
    // only after this function has returned.
    if (offset > UINT32_MAX)
        throw std::runtime_error("the texts are larger than 4 GB");
    // Must go in the same order as the loop that gave out the offsets.
    for (const auto& [set, messages] : sets)
        for (const auto& [number, text] : messages)
            output.write(text.c_str(), text.size() + 1);
}

int main(int count, char** arguments)
try {
    if (count < 3) {
        std::cerr << "makecatalog CATALOGUE TEXTS...\n";
        return 2;
    }
    Sets sets;
    for (int i = 2; i < count; ++i)
        SourceReader(arguments[i], sets).read();
    // The catalogue is put together in memory, so an error in a source leaves the file of an
    // earlier run as it was.
    std::ostringstream output;
    write(output, sets);
    const std::string bytes = output.str();
    if (!writeTextAnew(arguments[1], 0666, bytes))
        throw std::runtime_error(std::string(arguments[1]) + ": cannot be written");
    return 0;
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
