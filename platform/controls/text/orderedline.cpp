#include "platform/controls/text/orderedline.h"
#include "platform/graphics/clusters.h"
#include <algorithm>
#include <cstdlib>

using graphics::CharacterPlace;

static CharacterPlace united(CharacterPlace whole, const CharacterPlace& part)
{
    const bool isEmpty = whole.left == whole.right;
    whole.left = isEmpty ? part.left : std::min(whole.left, part.left);
    whole.right = isEmpty ? part.right : std::max(whole.right, part.right);
    return whole;
}

void OrderedLine::append(SpaceHandle space, std::string_view text)
{
    const CharacterPlace start = end;
    std::string_view rest = text;
    for (CharacterPlace place : graphics::placesOf(space, text)) {
        const bool isWhole = place.position == text.size() - rest.size();
        if (isWhole)
            graphics::takeCluster(rest);
        place.position += start.position;
        place.left += start.right;
        place.right += start.right;
        end.right = std::max(end.right, place.right);
        if (isWhole)
            places.push_back(place);
        else if (place.left < place.right)
            places.back() = united(places.back(), place);
    }
    end = {start.position + text.size(), end.right, end.right, false};
}

void OrderedLine::appendGap(int32_t width)
{
    const int32_t left = end.right, right = left + width;
    places.push_back({end.position, left, right, false});
    end = {end.position + 1, right, right, false};
}

int32_t OrderedLine::widthAt(size_t position) const
{
    const auto place = std::ranges::lower_bound(places, position, {}, &CharacterPlace::position);
    return place != places.end() && place->position == position ? place->right - place->left : 0;
}

size_t OrderedLine::fitting(int32_t width) const
{
    for (const CharacterPlace& place : places)
        if ((width -= place.right - place.left) < 0)
            return place.position;
    return end.position;
}

int32_t OrderedLine::cursorAt(size_t position) const
{
    const auto behind = std::ranges::lower_bound(places, position, {}, &CharacterPlace::position);
    if (behind != places.end())
        return behind->isFromRight ? behind->right : behind->left;
    if (places.empty())
        return 0;
    return places.back().isFromRight ? places.back().left : places.back().right;
}

size_t OrderedLine::positionAt(int32_t x) const
{
    size_t nearest = 0;
    int32_t distance = INT32_MAX;
    for (size_t i = 0; i <= places.size(); ++i) {
        const size_t position = i < places.size() ? places[i].position : end.position;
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
            spans.push_back({place.left, place.right});
    std::ranges::sort(spans, {}, &Span::left);
    std::vector<Span> joined;
    for (const Span& span : spans)
        if (!joined.empty() && joined.back().right == span.left)
            joined.back().right = span.right;
        else
            joined.push_back(span);
    return joined;
}
