// Root of the classes without virtual functions, and what the whole library shares.
#pragma once
#include <cstdint>

class IString;
class IMessageText;

class IBase
{
public:
    using Boolean = bool; // outside a class of the library, write bool

    struct Version
    {
        std::uint16_t release;
        std::uint16_t build;
    };
    static Version version();

    // The file that the library's own messages come from.
    static const char* messageFile();
    static void setMessageFile(const char* name);
    // Up to nine texts take the places %1 to %9; the first null ends them.
    static IMessageText messageText(unsigned long number, const char* text1 = nullptr,
                                    const char* text2 = nullptr, const char* text3 = nullptr,
                                    const char* text4 = nullptr, const char* text5 = nullptr,
                                    const char* text6 = nullptr, const char* text7 = nullptr,
                                    const char* text8 = nullptr, const char* text9 = nullptr);

    IString asString() const;
    IString asDebugInfo() const;
};

// Each C library has an errno of its own. A source file sees the one whose headers it includes.
enum class ICLibrary { host, runTime };
#if __has_include(<_bind.h>)
constexpr ICLibrary includedCLibrary = ICLibrary::runTime;
#else
constexpr ICLibrary includedCLibrary = ICLibrary::host;
#endif
