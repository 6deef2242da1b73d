#pragma once

// Hands the platform what the locale modules know of the user's language.
void startUserLanguage();
