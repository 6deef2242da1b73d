// Font files: which faces there are, and FreeType's view of them.
#pragma once
#include <ft2build.h>
#include <mutex>
#include <stdint.h>
#include <string>
#include <string_view>

#include FT_FREETYPE_H

namespace graphics {

// Guards FreeType and everything below.
extern std::mutex fontLock;

// Faces are known by their place in the list: first the system's own, then those of the machine.
int32_t faceCount();
const std::string& faceName(int32_t face);
bool isFixedFace(int32_t face);
// Without regard to case; -1 when there is none of that name.
int32_t findFace(std::string_view name);

struct FaceFile
{
    FT_Face face = nullptr; // null when the machine has no fonts at all
    bool isBold = false, isItalic = false;
};
// The nearest file to the style that the face has.
FaceFile openFace(int32_t face, bool bold, bool italic);
// A file of any face that has the character, or null. All words of a script come in the same.
FT_Face findFaceWith(char32_t character);
FT_Face findEmojiFaceWith(char32_t character); // one in colours

}
