// Fonts and transforms as drawing calls take them. Programs get these records from fonts, font
// dialogs and matrices, so they stand alone and are installed.
#pragma once
#include <stdint.h>

// What is asked of a font.
struct FontAttributes
{
    uint16_t usRecordLength;
    uint16_t fsSelection;
    int32_t lMatch;
    char szFacename[32];
    uint16_t idRegistry;
    uint16_t usCodePage;
    int32_t lMaxBaselineExt;
    int32_t lAveCharWidth;
    uint16_t fsType;
    uint16_t fsFontUse;
};
static_assert(sizeof(FontAttributes) == 56);

struct FontMetrics // lengths in pels, descenders positive
{
    char szFacename[32];
    uint16_t idRegistry, usCodePage;
    int32_t lEmHeight, lXHeight;
    int32_t lMaxAscender, lMaxDescender;
    int32_t lLowerCaseAscent, lLowerCaseDescent;
    int32_t lInternalLeading, lExternalLeading;
    int32_t lAveCharWidth, lMaxCharInc, lEmInc;
    int32_t lMaxBaselineExt;
    int16_t sXDeviceRes, sYDeviceRes;
    int16_t sNominalPointSize; // tenths of a point
    uint16_t fsType, fsDefn, fsSelection;
    int32_t lSubscriptXSize, lSubscriptYSize, lSubscriptXOffset, lSubscriptYOffset;
    int32_t lSuperscriptXSize, lSuperscriptYSize, lSuperscriptXOffset, lSuperscriptYOffset;
    int32_t lMatch;
    uint8_t reserved[96];
};
static_assert(sizeof(FontMetrics) == 228);

// x' = x m11 + y m21 + m31, y' = x m12 + y m22 + m32. Factors have 16 binary places.
struct TransformMatrix
{
    int32_t m11, m12;
    int32_t m13;
    int32_t m21, m22;
    int32_t m23;
    int32_t m31, m32, m33;
};
