// The text of a profile, which people can read and mend:
//
//   [Player]
//   volume=50%00
//
// A % and two digits are any byte. Lines that mean nothing stay where they are.
#pragma once
#include <list>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class ProfileText
{
public:
    explicit ProfileText(std::string_view text = {});
    ProfileText(ProfileText&&) = default;
    ProfileText& operator=(ProfileText&&) = default;

    // False for other texts.
    bool isProfile() const;
    std::string text() const;

    // In the order in which they were written.
    std::vector<std::string> applications() const;
    std::vector<std::string> keysOf(const std::string& application) const;
    const std::string* valueOf(const std::string& application, const std::string& key) const;

    void set(const std::string& application, const std::string& key, const std::string& value);
    // An application goes with its last key.
    void remove(const std::string& application, const std::string& key);
    void remove(const std::string& application);

private:
    struct Line
    {
        std::string text;
        bool isKey = false;
        std::string key = {}, value = {};
    };
    using Lines = std::list<Line>;
    struct Application
    {
        std::string name, heading;
        Lines lines = {};
        std::unordered_map<std::string, Lines::iterator> keys = {};
    };
    using Applications = std::list<Application>;

    Application& add(const std::string& name, std::string heading);
    bool endsWithBlankLine() const;

    std::string lineEnd = "\n";
    std::vector<std::string> linesBefore; // the first application
    Applications all;
    std::unordered_map<std::string, Applications::iterator> byName;
};
