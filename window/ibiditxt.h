// Puts text that runs from right to left into the order in which it is drawn. Only where
// IBidiSettings::isBidiSupported() says so.
#pragma once
#include "istring.hpp"

class IBidiSettings;

class IBidiLayout
{
public:
    IBidiLayout();
    ~IBidiLayout();
    IBidiLayout(const IBidiLayout&) = delete;

    // Keeps the length.
    IString displayed(const IString& text, const IBidiSettings& settings) const;

private:
    unsigned long codePage;
    void* layout = nullptr;
};
