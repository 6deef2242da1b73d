// A profile in its file. All who use one in this process share an object; other processes read and
// write the file, too. What fails throws a std::system_error.
#pragma once
#include "platform/services/profiletext.h"
#include <functional>
#include <sys/stat.h>

class ProfileFile
{
public:
    explicit ProfileFile(std::string path) : path(std::move(path)) {}

    void makeIfMissing();
    // What the file holds now. Other texts are a "bad message".
    const ProfileText& read();
    // Such a text gets another name, which stderr tells, and the file begins anew.
    void setAsideOtherText();
    // The file holds the change when this returns.
    void change(const std::function<void(ProfileText& text)>& change);

    const std::string path;
    bool wasNeverMade = false; // as there was no place for it, perhaps until now

private:
    bool holdsOtherText();
    void save() const;

    ProfileText text;
    struct stat known
    {}; // the file that it was read from
};
