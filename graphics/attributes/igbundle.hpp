// The thirteen attributes that drawing takes, each set or left open. A graphic context uses those
// that are set; a graphic may carry a bundle of its own.
//
//   #include <igshapes.hpp>
//   IGraphicBundle dashes;
//   dashes.setPenColor(IColor::Color::red).setPenType(IGraphicBundle::shortDash);
//   IGLine({0, 0}, {100, 50}).setGraphicBundle(dashes).drawOn(context);
#pragma once
#include "icolor.hpp"
#include "ipair.hpp"

// A declaration is enough, as the class is named here only in a reference and as a friend.
class IGraphicContext;

// Type, name and bit of each attribute, in the order in which a context takes them.
#define IGRAPHIC_ATTRIBUTES(ATTRIBUTE)                                                             \
    ATTRIBUTE(IColor, penColor, PenColor, 0x1)                                                     \
    ATTRIBUTE(IColor, fillColor, FillColor, 0x2)                                                   \
    ATTRIBUTE(IColor, backgroundColor, BackgroundColor, 0x4)                                       \
    ATTRIBUTE(IGraphicBundle::DrawOperation, drawOperation, DrawOperation, 0x1000)                 \
    ATTRIBUTE(IGraphicBundle::MixMode, mixMode, MixMode, 0x8)                                      \
    ATTRIBUTE(IGraphicBundle::BackgroundMixMode, backgroundMixMode, BackgroundMixMode, 0x10)       \
    ATTRIBUTE(IGraphicBundle::PenType, penType, PenType, 0x40)                                     \
    ATTRIBUTE(IGraphicBundle::PenEndingStyle, penEndingStyle, PenEndingStyle, 0x80)                \
    ATTRIBUTE(IGraphicBundle::PenJoiningStyle, penJoiningStyle, PenJoiningStyle, 0x100)            \
    ATTRIBUTE(unsigned long, penWidth, PenWidth, 0x20)                                             \
    ATTRIBUTE(unsigned long, penPattern, PenPattern, 0x200)                                        \
    ATTRIBUTE(unsigned long, fillPattern, FillPattern, 0x400)                                      \
    ATTRIBUTE(IPoint, patternOrigin, PatternOrigin, 0x800)

// Values and marks are kept apart. A getter gives the value whether or not the attribute is set,
// so where that matters the has function must be asked too. A reset takes away only the mark:
// after setPenWidth(5) and resetPenWidth(), penWidth() is still 5 but hasPenWidth() is false.
class IGraphicBundle
{
public:
    enum DrawOperation : unsigned char { fill, frame, fillAndFrame };
    // What is drawn over what is there.
    enum MixMode : unsigned char {
        // Bits of the source or of the target. For a source of 1100 and a target of 1010, the
        // example for the modes below, this gives 1110.
        orMix,
        overPaint,
        // Gives 0110. Drawing the same thing twice brings back what was there.
        xorMix,
        // The target stays 1010.
        leaveAlone,
        andMix,
        // Takes the source's bits out of the target: 0010.
        subtract,
        // The source where the target has no bits: 0100.
        maskSourceNot,
        zero,
        // The inverse of orMix: 0001.
        notMergeSource,
        // The inverse of xorMix: 1001.
        notXorSource,
        // The inverse of the target, whatever the source: 0101.
        invert,
        // The source or the inverse target: 1101.
        mergeSourceNot,
        // The inverse of the source, whatever the target: 0011.
        notCopySource,
        // The inverse source or the target: 1011.
        mergeNotSource,
        // The inverse of andMix: 0111.
        notMaskSource,
        one
    };
    enum BackgroundMixMode : unsigned char {
        backgroundLeaveAlone,
        backgroundOverPaint,
        backgroundOr,
        backgroundXor
    };
    enum PenType : unsigned char {
        solid,
        dot,
        shortDash,
        dashDot,
        doubleDot,
        longDash,
        dashDoubleDot,
        alternate,
        invisible
    };
    enum PenEndingStyle : unsigned char { flat, square, rounded };
    enum PenJoiningStyle : unsigned char { bevel, round, miter };

    // Patterns. A larger number is the handle of a bitmap. They go along as a drawing is moved or
    // zoomed, in their own size.
    static constexpr unsigned long dense1 = 1, dense2 = 2, dense3 = 3, dense4 = 4, dense5 = 5,
                                   dense6 = 6, dense7 = 7, dense8 = 8, vertical = 9,
                                   horizontal = 10, forwardDiagonal1 = 11, forwardDiagonal2 = 12,
                                   backwardDiagonal1 = 13, backwardDiagonal2 = 14, noShade = 15,
                                   filled = 16, halftone = 17, hatched = 18, diagonalHatched = 19;

    // The defaults of all contexts, none of them set.
    IGraphicBundle();
    // The attributes of a context, all set.
    explicit IGraphicBundle(const IGraphicContext& context);

    // For each attribute: setPenColor(color), penColor(), hasPenColor(), resetPenColor() …
#define DECLARE_ATTRIBUTE(Type, name, Name, bit)                                                   \
    IGraphicBundle& set##Name(const Type& value)                                                   \
    {                                                                                              \
        values.name = value;                                                                       \
        marks |= bit;                                                                              \
        return *this;                                                                              \
    }                                                                                              \
    Type name() const { return values.name; }                                                      \
    IBase::Boolean has##Name() const { return marks & bit; }                                       \
    IGraphicBundle& reset##Name()                                                                  \
    {                                                                                              \
        marks &= ~bit;                                                                             \
        return *this;                                                                              \
    }
    // A setter marks the attribute even when the value equals the default: setPenWidth(1) sets bit
    // 0x20, and the width then counts as chosen.
    IGRAPHIC_ATTRIBUTES(DECLARE_ATTRIBUTE)
#undef DECLARE_ATTRIBUTE

    IBase::Boolean operator==(const IGraphicBundle& other) const = default;

private:
    // The values and marks as a whole, and the constructor that takes both, have no public access.
    friend IGraphicContext;

    // The members must bear the names in the attribute list, since the generated functions write
    // values.name. One record lets all of them be copied and compared at once.
    struct Values
    {
        IColor penColor, fillColor, backgroundColor = IColor::white;
        DrawOperation drawOperation = fillAndFrame;
        MixMode mixMode = overPaint;
        BackgroundMixMode backgroundMixMode = backgroundLeaveAlone;
        PenType penType = solid;
        PenEndingStyle penEndingStyle = flat;
        PenJoiningStyle penJoiningStyle = bevel;
        unsigned long penWidth = 1;
        unsigned long penPattern = filled;
        unsigned long fillPattern = filled;
        IPoint patternOrigin;
        // Compares unset attributes too, so two bundles with the same marks differ if a value left
        // behind by a reset differs.
        bool operator==(const Values& other) const = default;
    };
    // The thirteen bits of the list together, 0x1 up to 0x1000. A further attribute would need the
    // next bit, 0x2000, and 0x3FFF here.
    static constexpr unsigned all = 0x1FFF;
    // Takes both as they are. With marks of 0, as in the default constructor, the values are there
    // but none counts as set.
    IGraphicBundle(const Values& values, unsigned marks) : values(values), marks(marks) {}

    Values values;
    unsigned marks = 0;
};
