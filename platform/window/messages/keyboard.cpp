#include "platform/window/messages/keyboard.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/language.h"
#include "platform/window/messages.h"
#include <string.h>
#include <string_view>
#include <utility>

namespace {

constexpr uint32_t scanCodeOffset = 8; // X counts from there

struct KeyEntry
{
    xkb_keysym_t symbol;
    uint16_t virtualKey;
    char character; // that comes with it whatever modifiers are down; 0 = none
};

constexpr KeyEntry keys[] = {
    {XKB_KEY_BackSpace, VK_BACKSPACE, '\b'},
    {XKB_KEY_Tab, VK_TAB, '\t'},
    {XKB_KEY_ISO_Left_Tab, VK_BACKTAB, 0},
    {XKB_KEY_Return, VK_NEWLINE, '\r'},
    {XKB_KEY_Linefeed, VK_NEWLINE, '\r'}, // programs that type for the user end lines with it
    {XKB_KEY_KP_Enter, VK_ENTER, '\r'},
    {XKB_KEY_Escape, VK_ESC, '\x1B'},
    {XKB_KEY_space, VK_SPACE, ' '},
    {XKB_KEY_Shift_L, VK_SHIFT, 0},
    {XKB_KEY_Shift_R, VK_SHIFT, 0},
    {XKB_KEY_Control_L, VK_CTRL, 0},
    {XKB_KEY_Control_R, VK_CTRL, 0},
    {XKB_KEY_Alt_L, VK_ALT, 0},
    {XKB_KEY_Alt_R, VK_ALT, 0},
    {XKB_KEY_ISO_Level3_Shift, VK_ALTGRAF, 0},
    {XKB_KEY_Break, VK_BREAK, 0},
    {XKB_KEY_Pause, VK_PAUSE, 0},
    {XKB_KEY_Caps_Lock, VK_CAPSLOCK, 0},
    {XKB_KEY_Scroll_Lock, VK_SCROLLLOCK, 0},
    {XKB_KEY_Num_Lock, VK_NUMLOCK, 0},
    {XKB_KEY_Print, VK_PRINTSCREEN, 0},
    {XKB_KEY_Sys_Req, VK_SYSRQ, 0},
    {XKB_KEY_Page_Up, VK_PAGEUP, 0},
    {XKB_KEY_Page_Down, VK_PAGEDOWN, 0},
    {XKB_KEY_End, VK_END, 0},
    {XKB_KEY_Home, VK_HOME, 0},
    {XKB_KEY_Left, VK_LEFT, 0},
    {XKB_KEY_Up, VK_UP, 0},
    {XKB_KEY_Right, VK_RIGHT, 0},
    {XKB_KEY_Down, VK_DOWN, 0},
    {XKB_KEY_Insert, VK_INSERT, 0},
    {XKB_KEY_Delete, VK_DELETE, 0},
    // The keypad, by its editing keys and by its digits.
    {XKB_KEY_KP_Page_Up, VK_PAGEUP, 0},
    {XKB_KEY_KP_Page_Down, VK_PAGEDOWN, 0},
    {XKB_KEY_KP_End, VK_END, 0},
    {XKB_KEY_KP_Home, VK_HOME, 0},
    {XKB_KEY_KP_Left, VK_LEFT, 0},
    {XKB_KEY_KP_Up, VK_UP, 0},
    {XKB_KEY_KP_Right, VK_RIGHT, 0},
    {XKB_KEY_KP_Down, VK_DOWN, 0},
    {XKB_KEY_KP_Insert, VK_INSERT, 0},
    {XKB_KEY_KP_Delete, VK_DELETE, 0},
    {XKB_KEY_KP_0, VK_INSERT, 0},
    {XKB_KEY_KP_1, VK_END, 0},
    {XKB_KEY_KP_2, VK_DOWN, 0},
    {XKB_KEY_KP_3, VK_PAGEDOWN, 0},
    {XKB_KEY_KP_4, VK_LEFT, 0},
    {XKB_KEY_KP_6, VK_RIGHT, 0},
    {XKB_KEY_KP_7, VK_HOME, 0},
    {XKB_KEY_KP_8, VK_UP, 0},
    {XKB_KEY_KP_9, VK_PAGEUP, 0},
    {XKB_KEY_KP_Decimal, VK_DELETE, 0},
};

KeyEntry entryOf(xkb_keysym_t symbol)
{
    if (symbol >= XKB_KEY_F1 && symbol <= XKB_KEY_F24)
        return {symbol, static_cast<uint16_t>(VK_F1 + symbol - XKB_KEY_F1), 0};
    for (const KeyEntry& entry : keys)
        if (entry.symbol == symbol)
            return entry;
    return {symbol, 0, 0};
}

// The letter at that place on a US keyboard; 0 = none.
char letterAt(uint32_t scanCode)
{
    static constexpr struct
    {
        uint32_t first;
        std::string_view letters;
    } rows[] = {{16, "qwertyuiop"}, {30, "asdfghjkl"}, {44, "zxcvbnm"}};
    for (const auto& row : rows)
        if (scanCode >= row.first && scanCode < row.first + row.letters.size())
            return row.letters[scanCode - row.first];
    return 0;
}

// What the layout has on the key.
xkb_keysym_t symbolOn(xkb_keymap* keymap, xkb_layout_index_t layout, xkb_keycode_t key,
                      bool withShift = false)
{
    const xkb_keysym_t* symbols;
    const int count = xkb_keymap_key_get_syms_by_level(keymap, key, layout, withShift, &symbols);
    return count == 1 ? symbols[0] : xkb_keysym_t{XKB_KEY_NoSymbol};
}

// The symbol's character if it is one from first to last, else 0.
char characterWithin(xkb_keysym_t symbol, xkb_keysym_t first, xkb_keysym_t last)
{
    return symbol >= first && symbol <= last ? static_cast<char>(symbol) : '\0';
}

char letterOn(xkb_keymap* keymap, xkb_layout_index_t layout, xkb_keycode_t key)
{
    return characterWithin(symbolOn(keymap, layout, key), XKB_KEY_a, XKB_KEY_z);
}

bool hasLetters(xkb_keymap* keymap, xkb_layout_index_t layout)
{
    const xkb_keycode_t last = xkb_keymap_max_keycode(keymap);
    for (xkb_keycode_t key = xkb_keymap_min_keycode(keymap); key <= last; ++key)
        if (letterOn(keymap, layout, key))
            return true;
    return false;
}

// Of the character as the process's texts have it.
uint16_t firstBytes(char32_t character)
{
    const std::string text = textOfCharacter(character);
    return static_cast<uint16_t>(static_cast<uint8_t>(text[0]) | // the text's end is a zero
                                 static_cast<uint8_t>(text[1]) << 8);
}

}

// Only tables in UTF-8 can be read, and there is one for each language.
static std::string composeLocale()
{
    const char* const locale = usersLocale("LC_CTYPE");
    const std::string language(locale, strcspn(locale, ".@"));
    return language == "C" || language == "POSIX" ? "en_US.UTF-8" : language + ".UTF-8";
}

// Many languages have none, as Luxembourgish. The American one has the accents of all.
static xkb_compose_table* makeComposeTable(xkb_context* context)
{
    xkb_context_set_log_level(context, XKB_LOG_LEVEL_CRITICAL);
    for (const std::string& locale : {composeLocale(), std::string("en_US.UTF-8")})
        if (xkb_compose_table* table = xkb_compose_table_new_from_locale(
                context, locale.c_str(), XKB_COMPOSE_COMPILE_NO_FLAGS))
            return table;
    return nullptr;
}

Keyboard::Keyboard(xkb_keymap* keymap, xkb_state* state) : keymap(keymap), state(state)
{
    xkb_context* context = xkb_context_new(XKB_CONTEXT_NO_FLAGS);
    xkb_compose_table* table = makeComposeTable(context);
    if (table)
        compose = xkb_compose_state_new(table, XKB_COMPOSE_STATE_NO_FLAGS);
    xkb_compose_table_unref(table);
    xkb_context_unref(context);
}

Keyboard::~Keyboard()
{
    xkb_compose_state_unref(compose);
    use(nullptr, nullptr);
}

void Keyboard::use(xkb_keymap* newKeymap, xkb_state* newState)
{
    xkb_state_unref(std::exchange(state, newState));
    xkb_keymap_unref(std::exchange(keymap, newKeymap));
}

Keyboard* Keyboard::makeOwn()
{
    xkb_context* context = xkb_context_new(XKB_CONTEXT_NO_FLAGS);
    const xkb_rule_names names{"evdev", "pc105", "us", "", ""};
    xkb_keymap* keymap = xkb_keymap_new_from_names(context, &names, XKB_KEYMAP_COMPILE_NO_FLAGS);
    xkb_context_unref(context);
    return keymap ? new Keyboard(keymap, xkb_state_new(keymap)) : nullptr;
}

uint16_t Keyboard::modifiers() const
{
    const auto isOn = [this](const char* name) {
        return xkb_state_mod_name_is_active(state, name, XKB_STATE_MODS_EFFECTIVE) > 0;
    };
    return static_cast<uint16_t>((isOn(XKB_MOD_NAME_SHIFT) ? KEY_SHIFT : 0) |
                                 (isOn(XKB_MOD_NAME_CTRL) ? KEY_CTRL : 0) |
                                 (isOn(XKB_MOD_NAME_ALT) ? KEY_ALT : 0));
}

// Where digits need the shift key, as on French keyboards, shortcuts go without it. The Turkish "ı"
// has the capital "I". Under a layout without Latin letters they go by another one of the user's,
// else by the US one.
char Keyboard::shortcutCharacter(uint32_t keyCode) const
{
    const xkb_layout_index_t current =
        xkb_state_serialize_layout(state, XKB_STATE_LAYOUT_EFFECTIVE);
    const bool isStroke = modifiers() & (KEY_CTRL | KEY_ALT);
    if (hasLetters(keymap, current)) {
        if (symbolOn(keymap, current, keyCode) == XKB_KEY_idotless)
            return 'i';
        const xkb_keysym_t shifted = symbolOn(keymap, current, keyCode, true);
        return isStroke ? characterWithin(shifted, XKB_KEY_0, XKB_KEY_9) : '\0';
    }
    for (xkb_layout_index_t layout = 0; layout < xkb_keymap_num_layouts(keymap); ++layout)
        if (hasLetters(keymap, layout))
            return isStroke ? characterWithin(symbolOn(keymap, layout, keyCode), XKB_KEY_exclam,
                                              XKB_KEY_asciitilde)
                            : letterOn(keymap, layout, keyCode);
    return letterAt(keyCode - scanCodeOffset);
}

// Some keys write several characters, such as lam and alef. All but the first are left for later.
char32_t Keyboard::takeComposed()
{
    std::string text(xkb_compose_state_get_utf8(compose, nullptr, 0), '\0');
    xkb_compose_state_get_utf8(compose, text.data(), text.size() + 1);
    char32_t first = 0;
    text.erase(0, static_cast<size_t>(decodeUtf8(first, text.data(), text.size())));
    further = text;
    return first;
}

// Dead keys and what they make of the next key.
Keyboard::Character Keyboard::characterOf(xkb_keysym_t symbol, bool down)
{
    const uint32_t codePoint = symbol == XKB_KEY_Delete ? 0 : xkb_keysym_to_utf32(symbol);
    const Character plain{codePoint, KEY_CHARACTER};
    if (!compose || !down || xkb_compose_state_feed(compose, symbol) == XKB_COMPOSE_FEED_IGNORED)
        return plain;
    switch (xkb_compose_state_get_status(compose)) {
    case XKB_COMPOSE_COMPOSING:
        return {plain.codePoint, KEY_DEAD};
    case XKB_COMPOSE_CANCELLED:
        return {plain.codePoint, KEY_CHARACTER | KEY_INVALIDCOMPOSITE};
    case XKB_COMPOSE_COMPOSED:
        return {takeComposed(), KEY_CHARACTER | KEY_COMPOSITE};
    default:
        return plain;
    }
}

void Keyboard::keepHeld(std::span<const uint8_t, 31> keys)
{
    constexpr uint32_t first = 8;
    for (uint32_t keyCode = first; keyCode < held.size(); ++keyCode)
        held[keyCode] = keys[(keyCode - first) / 8] >> keyCode % 8 & 1;
    lastPressed = 0; // the window manager may have had a use for it
}

InputEvent Keyboard::typed(char32_t character)
{
    return {.kind = InputEvent::key,
            .down = true,
            .p1 = KEY_CHARACTER | KEY_COMPOSITE | 1u << 16,
            .p2 = firstBytes(character) | MessageWord{character} << 32};
}

InputEvent Keyboard::key(uint32_t keyCode, bool down)
{
    further.clear();
    const xkb_keysym_t symbol = xkb_state_key_get_one_sym(state, keyCode);
    KeyEntry entry = entryOf(symbol);
    Character character = characterOf(symbol, down);
    if (character.flags & KEY_COMPOSITE) // maybe of a dead key and the space bar
        entry = {symbol, 0, 0};
    else if (entry.character)
        character = {static_cast<uint32_t>(entry.character), KEY_CHARACTER};
    uint16_t modifiers = this->modifiers();
    if (symbol == XKB_KEY_Menu) { // stands for the keys that ask for the context menu
        entry.virtualKey = VK_F1 + 9;
        modifiers = KEY_SHIFT;
    }

    uint16_t flags = modifiers | KEY_SCANCODE;
    if (entry.virtualKey)
        flags |= KEY_VIRTUAL;
    const bool isShortcut = modifiers & (KEY_CTRL | KEY_ALT) && !entry.character;
    if (isShortcut)
        further.clear();
    else if (character.codePoint || character.flags == KEY_DEAD)
        flags |= character.flags;
    if (!down)
        flags |= KEY_UP;
    if (held[keyCode & 0xFF])
        flags |= KEY_REPEATED;
    if (!down && lastPressed == keyCode)
        flags |= KEY_LONE;
    held[keyCode & 0xFF] = down;
    lastPressed = down ? keyCode : 0;

    const MessageWord scanCode = (keyCode - scanCodeOffset) & 0xFF;
    const MessageWord codePoint = character.codePoint, shortcut = shortcutCharacter(keyCode);
    return {.kind = InputEvent::key,
            .modifiers = modifiers,
            .down = down,
            .p1 = flags | 1u << 16 | scanCode << 24 | shortcut << 32,
            .p2 = halves(firstBytes(character.codePoint), entry.virtualKey) | codePoint << 32};
}
