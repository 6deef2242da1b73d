// Services that nobody links: programs load them by these names when they first need them.
#pragma once

inline constexpr char HELP_SERVICES[] = "PANELHLP";
inline constexpr char BIDI_SERVICES[] = "PANELBID";
inline constexpr char SHAPING_SERVICES[] = "PANELSHP";
inline constexpr char THAI_SERVICES[] = "PANELTHA";
inline constexpr char MULTIMEDIA_CONTROLS[] = "PANELMMC";
inline constexpr char MEDIA_SERVICES[] = "PANELMED";
