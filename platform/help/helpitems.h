// The items of the help window.
#pragma once

enum HelpItem {
    HELP_SEARCH = 10,
    HELP_PAGES,
    HELP_TEXT,
    HELP_SEEALSO,
    HELP_LINKS,
    HELP_BACK,
    HELP_CONTENTS,
    HELP_INDEX,
    HELP_HISTORY,
    HELP_TUTORIAL,
    HELP_FIND,
    HELP_TITLE,
};
