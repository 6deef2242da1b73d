// What came of the places that a search has been at, so that it follows no road twice.
#pragma once
#include <stddef.h>
#include <stdint.h>

// A place in the program and one in the subject, and what else decides how the search goes on.
struct SearchPlace
{
    uint64_t context;
    uint32_t instruction;
    uint32_t position;
    bool operator==(const SearchPlace&) const = default;
};

class SearchMemory
{
public:
    enum Result : uint8_t { UNKNOWN, FAILED, MATCHED };

    SearchMemory() = default;
    ~SearchMemory();
    SearchMemory(const SearchMemory&) = delete;

    Result recall(const SearchPlace& place);
    void keep(const SearchPlace& place, Result result);
    void forgetAll();
    // Whether searches come back often enough to what is kept.
    bool isWorthwhile() const { return hits >= kept / 8; }

private:
    // What is known of places side by side, with a bit for each.
    struct Entry
    {
        SearchPlace first;
        uint64_t known, matched;
    };
    static constexpr uint32_t PLACES = 64;
    static uint64_t bitOf(const SearchPlace& place)
    {
        return uint64_t{1} << place.position % PLACES;
    }

    Entry* find(SearchPlace place) const;
    bool grow();
    void startAnew();

    Entry* entries = nullptr;
    size_t room = 0, count = 0;
    size_t kept = 0, hits = 0; // in all
    uint32_t farthest = 0;
};
