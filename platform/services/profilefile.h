// One profile as a text file that people can read and mend:
//
//   [Player]
//   volume=50%00
//
// A % and two digits are any byte.
#pragma once
#include <optional>
#include <string>
#include <sys/stat.h>
#include <vector>

struct ProfileKey
{
    std::string name, value;
};

struct ProfileApplication
{
    std::string name;
    std::vector<ProfileKey> keys;
};

using ProfileApplications = std::vector<ProfileApplication>;

// All who use a file in this process share one of these. Other processes write the file, too.
class ProfileFile
{
public:
    explicit ProfileFile(std::string path) : path(std::move(path)) {}

    // False when it can't be written.
    bool makeIfMissing();
    // What the file holds now.
    const ProfileApplications& read();
    // Puts something in the value's place, or takes the key away.
    bool write(const std::string& application, const std::string& key,
               const std::optional<std::string>& value);
    bool remove(const std::string& application);

    const std::string path;

private:
    template <class Change>
    bool change(const Change& change);
    bool save() const;

    ProfileApplications applications;
    struct stat known
    {}; // the file that they were read from
};
