// What a font keeps, for its source files, and the space that it is for.
#pragma once
#include "ifont.hpp"
#include "platform/graphics/graphics.h"
#include "windowspace.h"
#include <algorithm>
#include <optional>

// The given space, or one of the desktop for the duration of a call.
class IFontSpace
{
public:
    explicit IFontSpace(const IPresSpaceHandle& given)
        : space(given ? static_cast<SpaceHandle>(given) : static_cast<SpaceHandle>(own.emplace()))
    {}
    operator SpaceHandle() const { return space; }

    PelSize resolution() const
    {
        int32_t dots[2] = {};
        DevQueryCaps(GpiQueryDevice(space), CAPS_HORIZONTAL_FONT_RES, 2, dots);
        return {dots[0], dots[1]};
    }

private:
    std::optional<IWindowSpace> own;
    const SpaceHandle space;
};

struct IFont::Data
{
    struct Use // of the font in a space, under an id of that space
    {
        SpaceHandle space;
        int32_t id;
        unsigned count = 0; // of the copies that use it
    };

    void setFace(const char* name);
    // A font is never chosen for what its record had before.
    void forgetMeasures()
    {
        metrics.reset();
        widths.clear();
    }
    auto useIn(SpaceHandle space) { return std::ranges::find(uses, space, &Use::space); }

    bool isScalable = false; // else a bitmap font
    bool isFixed = false;
    bool fixedOnly = false; // as the program wants it
    std::optional<FontMetrics> metrics;
    std::vector<std::int32_t> widths;
    FontAttributes attributes{.usRecordLength = sizeof(FontAttributes)};
    IPoint angle{1, 0}, shear{0, 1};
    unsigned long points = 0;
    FixedSize box{};
    Direction direction = defaultDirection;
    std::vector<Use> uses;
};
