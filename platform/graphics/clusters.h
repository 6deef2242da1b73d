// What users take for one character: a letter with its accents and vowel signs, consonants that
// join in Indian scripts, a flag, a family. The same in all fonts, as Unicode has it.
#pragma once
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace graphics {

enum class ClusterPart : uint8_t;

// Hears of the characters of a text one after the other, from where a cluster begins.
class ClusterReader
{
public:
    // Whether a cluster begins with the next one. Always with the first.
    bool beginsWith(char32_t character);

private:
    ClusterPart last{};
    bool isLinked = false;  // the next consonant joins
    bool isPicture = false; // another one may join
    bool isFlagOpen = false;
};

// Takes the first one off a text that is not empty. A line's end is one, too.
std::string_view takeCluster(std::string_view& text);
// Where the one begins in which a position lies, in bytes. A position between two stays, and the
// end is for any beyond it.
size_t clusterStart(std::string_view line, size_t position);

}
