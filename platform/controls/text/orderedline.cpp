#include "platform/controls/text/orderedline.h"
#include "platform/graphics/clusters.h"
#include <algorithm>
#include <cstdlib>
#include <utility>

using graphics::CharacterPlace;

static CharacterPlace united(CharacterPlace whole, const CharacterPlace& part)
{
    const bool isEmpty = whole.left == whole.right;
    whole.left = isEmpty ? part.left : std::min(whole.left, part.left);
    whole.right = isEmpty ? part.right : std::max(whole.right, part.right);
    return whole;
}

int32_t OrderedLine::takeRoom(int32_t width)
{
    return isFromRight ? left -= width : std::exchange(right, right + width);
}

void OrderedLine::append(SpaceHandle space, std::string_view text)
{
    const std::vector<CharacterPlace> added = graphics::placesOf(space, text);
    int32_t width = 0;
    for (const CharacterPlace& place : added)
        width = std::max(width, place.right);
    const int32_t start = takeRoom(width);
    std::string_view rest = text;
    for (CharacterPlace place : added) {
        const bool isWhole = place.position == text.size() - rest.size();
        if (isWhole)
            graphics::takeCluster(rest);
        place.position += length;
        place.left += start;
        place.right += start;
        if (isWhole)
            places.push_back(place);
        else if (place.left < place.right)
            places.back() = united(places.back(), place);
    }
    length += text.size();
}

void OrderedLine::appendGap(int32_t width)
{
    const int32_t start = takeRoom(width);
    places.push_back({length++, start, start + width, isFromRight});
}

int32_t OrderedLine::widthAt(size_t position) const
{
    const auto place = std::ranges::lower_bound(places, position, {}, &CharacterPlace::position);
    return place != places.end() && place->position == position ? place->right - place->left : 0;
}

int32_t OrderedLine::cursorAt(size_t position) const
{
    const auto behind = std::ranges::lower_bound(places, position, {}, &CharacterPlace::position);
    if (behind != places.end())
        return (behind->isFromRight ? behind->right : behind->left) - left;
    if (places.empty())
        return 0;
    return (places.back().isFromRight ? places.back().left : places.back().right) - left;
}

size_t OrderedLine::positionAt(int32_t x) const
{
    size_t nearest = 0;
    int32_t distance = INT32_MAX;
    for (size_t i = 0; i <= places.size(); ++i) {
        const size_t position = i < places.size() ? places[i].position : length;
        const int32_t away = std::abs(cursorAt(position) - x);
        if (away < distance) {
            distance = away;
            nearest = position;
        }
    }
    return nearest;
}

std::vector<Span> OrderedLine::spans(size_t from, size_t to) const
{
    std::vector<Span> spans;
    for (const CharacterPlace& place : places)
        if (place.position >= from && place.position < to && place.left < place.right)
            spans.push_back({place.left - left, place.right - left});
    std::ranges::sort(spans, {}, &Span::left);
    std::vector<Span> joined;
    for (const Span& span : spans)
        if (!joined.empty() && joined.back().right == span.left)
            joined.back().right = span.right;
        else
            joined.push_back(span);
    return joined;
}

int32_t OrderedLine::wayTo(size_t position) const
{
    return isFromRight ? width() - cursorAt(position) : cursorAt(position);
}

int32_t OrderedLine::wayTo(const CharacterPlace& place) const
{
    return isFromRight ? right - place.right : place.left - left;
}

int32_t OrderedLine::wayToLetter(size_t position) const
{
    if (!position)
        return 0;
    const auto place = std::ranges::lower_bound(places, position, {}, &CharacterPlace::position);
    return place != places.end() ? wayTo(*place) : width();
}

size_t OrderedLine::letterFrom(int32_t way) const
{
    if (way <= 0)
        return 0;
    size_t first = length;
    int32_t nearest = INT32_MAX;
    for (const CharacterPlace& place : places)
        if (const int32_t start = wayTo(place); start >= way && start < nearest) {
            first = place.position;
            nearest = start;
        }
    return first;
}

int32_t OrderedLine::hiddenOnLeft(size_t first, int32_t room) const
{
    return isFromRight ? width() - room - wayToLetter(first) : wayToLetter(first);
}
