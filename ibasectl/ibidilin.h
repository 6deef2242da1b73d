// Lines of text that runs from right to left: broken where the text as it is read allows it, then
// put into the order in which they are drawn.
#pragma once
#include "ibidiset.hpp"
#include "ibiditxt.h"
#include "platform/window/window.h"

class IBidiLines
{
public:
    // By the settings of the window that the text is drawn in.
    explicit IBidiLines(const IWindow& window);

    // Left and right change places where the settings mirror the window.
    std::uint32_t aligned(std::uint32_t drawTextFlags) const;

    struct Line
    {
        IString text;        // as it is drawn
        std::int32_t length; // of the text that it stands for
    };
    Line next(SpaceHandle space, const IString& text, std::int32_t start, PelRect area,
              std::uint32_t drawTextFlags) const;

private:
    IBidiSettings settings;
    IBidiLayout layout;
};

// In Arabic some letters keep the blank beside them. Answers how long a line that starts there is
// when such a blank does not end it.
std::int32_t arabicLineLength(const IString& text, std::int32_t start, std::int32_t length,
                              bool keepsBlankBehind);
