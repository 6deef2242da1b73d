/*
 * Reorders right-to-left text through layout services that are bound by ordinal on first use. The
 * constructor creates a layout object for the code page in force, displayed() sets its values and
 * transforms a copy of the text, and the destructor destroys it.
 */
#include "ibiditxt.h"
#include "ibidiset.hpp"
#include "idynlib.hpp"
#include "platform/services/modulenames.h"
#include "platform/window/window.h"
#include <string>

namespace {
struct LayoutValue
{
    uint32_t id; // 0 ends a list
    uint32_t* value;
};
struct LayoutServices
{
    void (*create)(const char* locale, void** layout);
    void (*destroy)(void* layout);
    void (*setValues)(void* layout, const LayoutValue* values, uint32_t* faultyIndex);
    void (*transform)(void* layout, const char* input, const uint32_t* inputLength, char* output,
                      const uint32_t* outputLength, uint32_t* indexMap, void*, void*);
};
}

static LayoutServices bindServices()
{
    // Never deleted, because the bound addresses must hold for as long as anyone may call them.
    static const IDynamicLinkLibrary& library = *new IDynamicLinkLibrary(BIDI_SERVICES);
    const auto bind = [&]<class Function>(Function*& function, unsigned long ordinal) {
        // The cast accepts any address, so the ordinal has to belong to a function with exactly
        // the signature of the member.
        function = reinterpret_cast<Function*>(library.procAddress(ordinal));
    };
    LayoutServices services;
    bind(services.create, 306);
    bind(services.destroy, 307);
    bind(services.transform, 308);
    bind(services.setValues, 310);
    return services;
}

static const LayoutServices& services()
{
    static const LayoutServices services = bindServices();
    return services;
}

static constexpr unsigned long hebrew = 862, arabic = 864;

IBidiLayout::IBidiLayout() : codePage(WinQueryCp(1))
{
    // Every code page but the Arabic one gets the Hebrew locale.
    services().create(codePage == arabic ? "Ar_AA" : "Iw_IL", &layout);
}
IBidiLayout::~IBidiLayout()
{
    if (layout)
        services().destroy(layout);
}

// How the text is to stand when it is drawn.
static IBidiSettings displaySettings(const IBidiSettings& text, unsigned long codePage)
{
    IBidiSettings display = text;
    display.disableSymmetricSwapping();
    if (codePage == hebrew && text.textType() == 1)
        display.setTextShape(2);
    if (codePage != arabic)
        return display;
    // Orientations 0 and 2 change places and 1 stays: text with 2 is displayed with 0.
    if (text.textOrientation() != 1)
        display.setTextOrientation(text.textOrientation() == 2 ? 0 : 2);
    if (text.numeralDisplay() != 1)
        display.setNumeralDisplay(text.numeralDisplay() == 0 ? 2 : 0);
    return display;
}

IString IBidiLayout::displayed(const IString& text, const IBidiSettings& settings) const
{
    uint32_t mask = codePage == arabic ? 0xF11333FF : 0xF1130300;
    uint32_t output = displaySettings(settings, codePage).attributes;
    uint32_t input = settings.attributes;
    uint32_t zero = 0, one = 1, faultyIndex = 0;
    const LayoutValue values[] = {{0xA0000, &mask}, {0x80000, &output}, {0x90000, &input},
                                  {0x70000, &zero}, {0x60000, &one},    {0, nullptr}};
    // Set anew for each call, since the layout object still holds the settings of the last one.
    // Though this method is const, it changes that object, so two threads must not use one
    // IBidiLayout at once.
    services().setValues(layout, values, &faultyIndex);

    std::string characters(text, text.length());
    const uint32_t length = text.length();
    // Input and output are the same buffer with the same length.
    services().transform(layout, characters.data(), &length, characters.data(), &length, nullptr,
                         nullptr, nullptr);
    return IString(characters.data(), length);
}
