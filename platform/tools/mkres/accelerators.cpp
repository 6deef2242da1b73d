/*
 * Compiles the block of an accelerator table into bytes: the number of entries, the code page,
 * then flags, key and command of each entry, all in 16 bits. compileAccelerators() loops over the
 * block and refuses repeated keys. readAccelerator() takes the parts of an entry in a fixed order:
 * modifiers, key, command, results.
 */
#include "platform/window/accelerators.h"
#include "compile.h"
#include "platform/kernel/system.h"
#include "writer.h"
#include <set>

static constexpr Option modifiers[] = {
    {"CTRL", AF_CONTROL}, {"ALT", AF_ALT}, {"SHIFT", AF_SHIFT}, {"LONEKEY", AF_LONEKEY}};
static constexpr Option results[] = {{"SYSCOMMAND", AF_SYSCOMMAND}, {"HELP", AF_HELP}};

static constexpr Option keys[] = {
    {"SHIFTKEY", VK_SHIFT},
    {"CTRLKEY", VK_CTRL},
    {"ALTKEY", VK_ALT},
    {"BREAK", VK_BREAK},
    {"BACKSPACE", VK_BACKSPACE},
    {"TAB", VK_TAB},
    {"BACKTAB", VK_BACKTAB},
    {"NEWLINE", VK_NEWLINE},
    {"PAUSE", VK_PAUSE},
    {"CAPSLOCK", VK_CAPSLOCK},
    {"ESC", VK_ESC},
    {"SPACE", VK_SPACE},
    {"PAGEUP", VK_PAGEUP},
    {"PAGEDOWN", VK_PAGEDOWN},
    {"END", VK_END},
    {"HOME", VK_HOME},
    {"LEFT", VK_LEFT},
    {"UP", VK_UP},
    {"RIGHT", VK_RIGHT},
    {"DOWN", VK_DOWN},
    {"PRINTSCREEN", VK_PRINTSCREEN},
    {"INSERT", VK_INSERT},
    {"DELETE", VK_DELETE},
    {"SCROLLLOCK", VK_SCROLLLOCK},
    {"NUMLOCK", VK_NUMLOCK},
    {"ENTER", VK_ENTER},
    {"SYSRQ", VK_SYSRQ},
};

static bool takeFunctionKey(Script& script, uint32_t& key)
{
    // F1 is tried before F12, so take() has to match whole words. The codes are taken to follow
    // each other: F12 is VK_F1 + 11.
    for (uint32_t number = 1; number <= 24; ++number)
        if (script.take(("F" + std::to_string(number)).c_str())) {
            key = VK_F1 + number - 1;
            return true;
        }
    return false;
}

static Accelerator readCharacter(Script& script)
{
    const Place place = script.place();
    const std::string text = script.text();
    const auto lead = static_cast<unsigned char>(text[0]);
    // The first byte of UTF-8 tells the length: é starts with 0xC3 and needs 2 bytes. For an empty
    // text, text[0] is a NUL, which asks for 1 byte, so the sizes differ and the error follows.
    const size_t length = lead < 0x80 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    if (text.size() == length)
        return acceleratorFor(text);
    script.error(place, "an accelerator key is one character");
    return {};
}

static Accelerator readAccelerator(Script& script)
{
    uint32_t flags = 0, key = 0;
    while (takeOption(script, modifiers, flags))
        ;
    if (script.isText()) {
        const Accelerator character = readCharacter(script);
        // Adds to the modifiers taken before, as the character may bring flags of its own.
        flags |= character.flags;
        key = character.key;
    } else if (script.take("SCANCODE")) {
        flags |= AF_SCANCODE;
        key = static_cast<uint32_t>(script.number(1, 0xFF));
    } else {
        flags |= AF_VIRTUALKEY;
        if (!takeFunctionKey(script, key) && !takeOption(script, keys, key))
            script.unexpected("a key");
    }
    const uint16_t command = script.id();
    while (takeOption(script, results, flags))
        ;
    return {static_cast<uint16_t>(flags), static_cast<uint16_t>(key), command};
}

std::string compileAccelerators(Script& script)
{
    constexpr uint16_t results = AF_SYSCOMMAND | AF_HELP;
    // The number of entries stands before them but is known only after the loop, so they gather in
    // a writer of their own.
    Writer entries;
    std::set<uint32_t> known;
    script.expect("{");
    while (script.inBlock()) {
        const Place place = script.place();
        const Accelerator entry = readAccelerator(script);
        // Flags go in the upper 16 bits and the key in the lower. SYSCOMMAND and HELP are left
        // out, since they choose what a key does, not which key it is: CTRL with F1 can't be in
        // the table both with HELP and without.
        if (!known.insert((entry.flags & ~results) << 16 | entry.key).second)
            script.error(place, "the key is in the table already");
        for (const uint16_t value : {entry.flags, entry.key, entry.command})
            entries.put16(value);
    }
    Writer table;
    table.put16(static_cast<int64_t>(known.size()));
    table.put16(UTF_8);
    table.putBytes(entries.bytes());
    return table.bytes();
}
