// Settings of programs, kept in files: a profile holds applications, each with keys, each with a
// value of bytes. Names compare exactly and keep the order in which they were written.
#pragma once
#include "platform/window/window.h"

using ProfileHandle = int64_t;
// These are always open. They lie in the user's folder for settings, or in ORVIK_PROFILES.
enum : ProfileHandle { PROFILE_SYSTEM = -2, PROFILE_USER = -1 };

// With the lengths or buffers 0, a query fills in the lengths. They count the NULs.
struct ProfileNames
{
    uint32_t userLength;
    char* user;
    uint32_t systemLength;
    char* system;
};

LAYER_CALLS_BEGIN

// Makes the file if there is none. 0 when it is no profile or can't be made.
ProfileHandle PrfOpenProfile(AnchorBlock anchor, const char* fileName);
bool PrfCloseProfile(ProfileHandle profile);
bool PrfQueryProfile(AnchorBlock anchor, ProfileNames* names);

// Without a key, the keys of an application are the value; without either, the applications are.
// Each name ends with a NUL, and one more ends the list. An empty list has no size.
bool PrfQueryProfileSize(ProfileHandle profile, const char* application, const char* key,
                         uint32_t* size);
// Copies as much as there is room for, with a NUL behind it, and answers its length without that.
uint32_t PrfQueryProfileString(ProfileHandle profile, const char* application, const char* key,
                               const char* standard, void* buffer, uint32_t size);
// The size becomes the value's, also when there was no room for it.
bool PrfQueryProfileData(ProfileHandle profile, const char* application, const char* key,
                         void* buffer, uint32_t* size);

bool PrfWriteProfileData(ProfileHandle profile, const char* application, const char* key,
                         const void* data, uint32_t size);
// No value deletes the key, no key the application.
bool PrfWriteProfileString(ProfileHandle profile, const char* application, const char* key,
                           const char* value);

LAYER_CALLS_END
