/*
 * Checks that profiles keep texts and numbers under an application and a key, and that wrong calls
 * are reported with the right exception. The long test works in a fresh folder, which the
 * environment must name before the user's profile is first opened there. Its steps build on each
 * other: the cursor checks and the counts depend on which keys were added and deleted before them.
 */
#include "check.h"
#include "iexcept.hpp"
#include "iprofile.hpp"
#include <filesystem>
#include <stdlib.h>

TEST("an error names the operation that the program called")
{
    try {
        IProfile::userProfile().elementWithKey(nullptr);
        check::fail(__FILE__, __LINE__, "a key is needed");
    } catch (const IInvalidParameter& exception) {
        const IExceptionLocation& place = *exception.locationAtIndex(0);
        CHECK_EQUAL(place.fileName(), "iprofile");
        CHECK_EQUAL(place.functionName(),
                    "IProfile::elementWithKey(const char*,const char*) const");
    }
}

TEST("programs keep texts and numbers in profiles and find them by name")
{
    char folder[] = "/tmp/profiles-XXXXXX";
    // mkdtemp writes the real name over the X's in folder, so the setenv below passes on the
    // finished path.
    const std::filesystem::path path = mkdtemp(folder);
    setenv("ORVIK_PROFILES", folder, 1);
    const std::string file = path / "own";

    IProfile own(file.c_str());
    // No default application is set yet, so a key alone does not say where to look.
    CHECK_THROWS(IInvalidParameter, own.elementWithKey("k"));
    own.setDefaultApplicationName("Player");
    // The length is given because the text holds a zero byte; without it the string would end
    // after "a".
    own.addOrReplaceElementWithKey("name", IString("a\0b", 3));
    own.addOrReplaceElementWithKey("volume", -50).addOrReplaceElementWithKey("x", "", "Other");
    IProfile copy(own);
    CHECK(copy.handle() != own.handle() && copy.elementWithKey("name") == IString("a\0b", 3));
    CHECK(copy.integerWithKey("volume") == -50 && copy.length("volume") == 4);
    CHECK_EQUAL(copy.elementWithKey("x", "Other"), "");
    CHECK_THROWS(IAccessError, copy.elementWithKey("none"));
    CHECK_THROWS(IAccessError, copy.integerWithKey("x", "none"));
    // Both values lie outside 32 bits, one above 2^32 and one below -2^31, so a narrower step on
    // the way would change them.
    for (const long large : {1'750'000'000'000L, -3'000'000'000L})
        CHECK_EQUAL(
            own.addOrReplaceElementWithKey("x", large, "Other").integerWithKey("x", "Other"),
            large);

    IProfile::Cursor keys(own, nullptr);
    CHECK_EQUAL(own.applicationOrKeyAt(keys), "name");
    CHECK(keys.setToNext() && own.applicationOrKeyAt(keys) == "volume" && !keys.setToNext());
    // After a step past the last key even setToPrevious fails; setToLast or setToFirst puts the
    // cursor back.
    CHECK(!keys.setToPrevious() && keys.setToLast() && keys.setToPrevious() && keys.isValid(true));
    CHECK(!keys.setToPrevious() && keys.setToFirst());
    copy.deleteElementWithKey("name");
    // The deletion through copy shows in own, as both work on one profile. Plain isValid still
    // holds for the cursor, while isValid(true) also asks whether its key is still there.
    CHECK(keys.isValid() && !keys.isValid(true) && !own.containsKeyName("name"));
    own.addOrReplaceElementWithKey("", 1).addOrReplaceElementWithKey("last", 2);
    // The keys left are "volume", "" and "last", the applications "Player" and "Other".
    CHECK(own.numberOfKeys() == 3 && own.numberOfApplications() == 2);
    CHECK(own.numberOfKeys("") == 0 && !own.containsKeyName("Other", ""));
    own.deleteElementWithApplication("Other").deleteElementWithApplication();
    CHECK(!own.containsApplication("Player") && !IProfile::Cursor(own).setToFirst());

    IProfile user = IProfile::userProfile();
    user.addOrReplaceElementWithKey("k", 1, "A");
    copy = user;
    IProfile::deleteProfile(user.name());
    IProfile::deleteProfile(own.name());
    CHECK(copy.containsApplication("A") && copy.name() == (path / "user.profile").c_str());
    // Deleting removes the file of own, but the user's profile stays in place.
    CHECK(!std::filesystem::exists(file) && std::filesystem::exists(path / "user.profile"));
    try {
        IProfile("/no/such/folder/file");
        check::fail(__FILE__, __LINE__, "there is no such folder");
    } catch (const IAccessError& exception) {
        CHECK(IString(exception.text()).includes("/no/such/folder/file: "));
    }
    std::filesystem::remove_all(path);
}
