#include "runtime/locale/modules/localemodule.hpp"

static constinit struct lconv conventions;
static constinit LocaleObject locale = {
    .conventions = &conventions,
    .charmap = &unicodeCharmap,
    .ctype = &unicodeCtype,
    .monetary = &monetaryObject,
    .numeric = &numericObject,
    .response = &responseObject,
    .time = &timeObject,
    .tod = &ownZone,
    .syntax = &plainSyntax,
};

extern "C" [[gnu::visibility("default")]] LocaleObject* instantiate(const RuntimeCallbacks*,
                                                                    const LocaleMirror**)
{
    locale.collate = collateObject;
    locale.init(&locale);
    return &locale;
}
