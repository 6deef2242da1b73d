/*
 * Hands out the one locale of a module, put together from the objects that its language source
 * defines.
 */
#include "runtime/locale/modules/localemodule.hpp"

static constexpr SyntaxObject syntaxObject = {.codeSet = "UTF-8"};

static constinit LocaleObject locale = {
    .charmap = &unicodeCharmap,
    .ctype = &unicodeCtype,
    .monetary = &monetaryObject,
    .numeric = &numericObject,
    .response = &responseObject,
    .time = &timeObject,
    .syntax = &syntaxObject,
};

extern "C" [[gnu::visibility("default")]] LocaleObject* instantiate(const RuntimeCallbacks*,
                                                                    const LocaleMirror**)
{
    // The value of this pointer lies in another source, so the constant initializer above can't
    // read it.
    locale.collate = collateObject;
    return &locale;
}
