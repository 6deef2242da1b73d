/*
 * Checks colours and transforms by their numbers alone, without drawing. Colours are made in
 * several ways and asked for their RGB value, index and name; those of the desktop are also
 * changed and refreshed. Transforms are built step by step and compared with matrices worked out
 * by hand, up to the limits of their fixed-point numbers.
 */
#include "check.h"
#include "icolor.hpp"
#include "iexcept.hpp"
#include "itrnsfrm.hpp"

TEST("colours are known by name, by parts and by number")
{
    // What is unknown falls back: the name 99 to black, the number 99999 to white.
    const struct
    {
        IColor color;
        long rgb, index;
        IColor::Color value;
    } cases[] = {
        {IColor(), 0x000000, -1, IColor::black},
        {IColor(static_cast<IColor::Color>(99)), 0x000000, -1, IColor::black},
        {IColor(255, 255, 255), 0xFFFFFF, -2, IColor::white},
        {IColor(0, 0, 170), 0x0000AA, 9, IColor::darkBlue},
        {IColor(IColor::Color::red).setBlue(255), 0xFF00FF, 3, IColor::pink},
        {IColor(-2l), 0xFFFFFF, -2, IColor::white},
        {IColor(99999l), 0xFFFFFF, -2, IColor::white},
    };
    for (const auto& [color, rgb, index, value] : cases) {
        check::Case label(rgb);
        CHECK_EQUAL(color.asRGBLong(), rgb);
        CHECK_EQUAL(color.index(), index);
        CHECK(color.value() == value);
    }
    const auto isBlack = [](const auto& color) { return color == IColor(IColor::black); };
    CHECK(isBlack(IColor())); // the name works in templates, too
    // 171 is one beside dark blue, and a colour without a name can't give one.
    CHECK_THROWS(IInvalidRequest, IColor(0, 0, 171).value());
    CHECK_THROWS(IInvalidRequest, IColor(-3l));
    CHECK_THROWS(IInvalidRequest, IColor(static_cast<IColor::SystemColor>(46)));
    CHECK_THROWS(IInvalidRequest, IDeviceColor(static_cast<IDeviceColor::DeviceColor>(3)));
}

TEST("a colour of the desktop follows the user's choice until a part of it is set")
{
    IGUIColor text(IColor::windowText);
    const long before = text.asRGBLong();
    IColor following(IColor::windowText);
    text.setColor(IColor(1, 2, 3));
    CHECK(following.refreshSystemColor() && following.asRGBLong() == 0x010203);
    CHECK_EQUAL(text.asRGBLong(), before);
    following.setRed(9);
    // Gives the desktop its colour back, and at the same time shows that the other object, with
    // its own red part, no longer follows.
    text.setColor(IColor(before >> 16, before >> 8, before));
    CHECK(!following.refreshSystemColor() && following.asRGBLong() == 0x090203);
}

TEST("each step of a transform comes behind those before")
{
    ITransformMatrix matrix;
    matrix.translateBy({10, 0}).scaleBy(2, 2).rotateBy(90, {10, 0});
    // The origin goes to (10, 0), then to (20, 0), and turned about (10, 0) to (10, 10).
    CHECK(matrix == ITransformMatrix(0, 2, -2, 0, 10, 10));
    matrix.setM11(0.5).setM22(-0.00001);
    // Fractions are counted in 65536ths: 0.5 is 0x8000, and -0.00001 is -0.66 of one, which
    // becomes 0 and not -1.
    CHECK_EQUAL(matrix.asMatrixRecord().m11, 0x8000);
    CHECK_EQUAL(matrix.asMatrixRecord().m22, 0);
    CHECK(ITransformMatrix(matrix.asMatrixRecord()) == matrix);
    CHECK(ITransformMatrix().scaleBy(40000, -40000) == ITransformMatrix(32768, 0, 0, -32768, 0, 0));
    CHECK(matrix.setM31(3'000'000'000).setM32(-5'000'000'000).m31() == INT32_MAX);
    CHECK_EQUAL(matrix.m32(), INT32_MIN);
    CHECK(ITransformMatrix().rotateBy(90 + 360 * 1000) == ITransformMatrix(0, 1, -1, 0, 0, 0));
}

TEST("what turns in small steps about its centre stays where it is")
{
    ITransformMatrix matrix;
    // Rounding errors of 360 turns must not add up to a shift.
    for (int degrees = 0; degrees < 360; ++degrees)
        matrix.rotateBy(1, {400, 300}).translateBy({5, 5}).translateBy({-5, -5});
    CHECK(matrix.m31() == 0 && matrix.m32() == 0);
}
