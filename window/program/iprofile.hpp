// Settings that last: a profile holds applications, each with keys, each with a value.
//
//   IProfile settings = IProfile::userProfile();
//   settings.setDefaultApplicationName("Player");
//   settings.addOrReplaceElementWithKey("volume", 50);
//
// What can't be written, as on a full disk, is an IAccessError. It ends a program that doesn't
// catch it.
//
// Each value is saved as it is set, and the whole profile with it. Thousands of them, as for each
// row of a table, take seconds: they are better one long text, or a file of the program's own.
#pragma once
#include "iguihndl.hpp"
#include "istring.hpp"
#include <optional>
#include <vector>

struct ICaller;

class IProfile : public IVBase
{
public:
    class Cursor;

    // A file of the program's own, which is made if there is none. One that holds something else
    // stays as it is: that is an IAccessError. An empty fileName.lock stays beside it, by which
    // programs that save wait for each other: the user's documents are no good place for both.
    explicit IProfile(const char* fileName);
    IProfile(const IProfile& other);
    IProfile& operator=(const IProfile& other);
    ~IProfile() override;

    static IProfile userProfile();
    static IProfile systemProfile();
    // Those two stay.
    static void deleteProfile(const char* fileName);

    virtual IString name() const { return fileName; }
    virtual IString applicationOrKeyAt(const Cursor& cursor) const;
    virtual IProfileHandle handle() const { return profile; }
    virtual unsigned long numberOfKeys(const char* application = nullptr) const;
    virtual unsigned long numberOfApplications() const;

    // It serves wherever no application is named.
    virtual IString defaultApplicationName() const { return defaultApplication; }
    virtual IProfile& setDefaultApplicationName(const char* application);

    virtual IString elementWithKey(const char* key, const char* application = nullptr) const;
    virtual long integerWithKey(const char* key, const char* application = nullptr) const;
    virtual IProfile& addOrReplaceElementWithKey(const char* key, const IString& value,
                                                 const char* application = nullptr);
    virtual IProfile& addOrReplaceElementWithKey(const char* key, long value,
                                                 const char* application = nullptr);
    virtual IProfile& deleteElementWithKey(const char* key, const char* application = nullptr);
    virtual IProfile& deleteElementWithApplication(const char* application = nullptr);
    virtual Boolean containsApplication(const char* application) const;
    virtual Boolean containsKeyName(const char* key, const char* application = nullptr) const;

    unsigned long length(const char* key, const char* application = nullptr) const;

private:
    IProfile(long profile, const IString& fileName) : profile(profile), fileName(fileName) {}
    // The functions are for exceptions: the public ones that ask.
    static long opened(const IProfile& other, const ICaller& caller);
    void closeFile();
    IString applicationFor(const char* application, const ICaller& caller) const;
    IProfile& write(const char* key, const void* value, unsigned long length,
                    const char* application, const ICaller& caller);

    long profile;
    IString fileName, defaultApplication;
};

// Walks through the applications of a profile, or the keys of one application.
class IProfile::Cursor : public IVBase
{
public:
    explicit Cursor(const IProfile& profile);
    // The default application without a name.
    Cursor(const IProfile& profile, const char* application);

    virtual Boolean setToFirst();
    virtual Boolean setToNext();
    virtual Boolean setToPrevious();
    virtual Boolean setToLast();
    // On demand only while the profile still has the same names.
    virtual Boolean isValid(Boolean checkForChange = false) const;
    virtual void invalidate();

private:
    friend class IProfile;
    std::vector<IString> readNames() const;

    long profile;
    std::optional<IString> application; // none: walks through the applications
    std::vector<IString> names;
    std::size_t position = 0;
};
