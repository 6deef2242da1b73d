#include "runtime/locale/modules/localemodule.hpp"

static constinit LocaleObject locale = {
    .charmap = &unicodeCharmap,
    .ctype = &unicodeCtype,
    .monetary = &monetaryObject,
    .numeric = &numericObject,
    .response = &responseObject,
    .time = &timeObject,
};

extern "C" [[gnu::visibility("default")]] LocaleObject* instantiate(const RuntimeCallbacks*,
                                                                    const LocaleMirror**)
{
    locale.collate = collateObject;
    return &locale;
}
