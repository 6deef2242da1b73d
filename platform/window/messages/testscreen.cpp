#include "platform/window/testscreen.h"
#include "platform/graphics/errors.h"
#include "platform/window/core/core.h"
#include "platform/window/messages/keyboard.h"
#include <mutex>
#include <png.h>
#include <string>

// There is one for all threads, which take turns.
class TestKeyboard
{
public:
    Keyboard* operator->() const
    {
        static Keyboard& only = *Keyboard::makeOwn();
        return &only;
    }

private:
    static constinit inline std::mutex lock;
    const std::lock_guard<std::mutex> turn{lock};
};

// Events come at a steady pace, so that no test depends on how fast it runs.
static uint32_t nextTime(uint32_t step = 10)
{
    static std::atomic<uint32_t> time;
    return time += step;
}

static PelPoint pointer()
{
    PelPoint point;
    WinQueryPointerPos(WINDOW_DESKTOP, &point);
    return point;
}

// As a server sees to it, the top-level window under a pressed button hears of the pointer until
// the release, where no other of ours shows.
static std::atomic<WindowHandle> holdsPointer;

static WindowHandle topLevelUnder(PelPoint position)
{
    const WindowHandle under = WinWindowFromPoint(WINDOW_DESKTOP, &position, false);
    return under > WINDOW_OBJECT ? under : 0;
}

static WindowHandle hearerAt(PelPoint position)
{
    const WindowHandle under = topLevelUnder(position);
    return under ? under : holdsPointer.load();
}

bool testScreenOpen(int32_t width, int32_t height) { return openMemoryScreen({width, height}); }

void testPointerTo(int32_t x, int32_t y)
{
    queueInput({.kind = InputEvent::moved,
                .time = nextTime(),
                .position = {x, y},
                .topLevel = hearerAt({x, y}),
                .modifiers = TestKeyboard()->modifiers()});
}

void testButton(int32_t button, bool down)
{
    constexpr int32_t wheelUp = 4, wheelDown = 5;
    constexpr int32_t numbers[] = {0, 1, 3, 2}; // of the host's buttons here
    TestKeyboard()->noteMouse();
    InputEvent event{.kind = InputEvent::button,
                     .time = nextTime(),
                     .position = pointer(),
                     .topLevel = hearerAt(pointer()),
                     .modifiers = TestKeyboard()->modifiers(),
                     .down = down};
    if (button == wheelUp || button == wheelDown) {
        event.kind = InputEvent::wheel;
        event.number = button == wheelUp ? 1 : -1;
        if (!down)
            return;
    } else {
        event.number = button >= 1 && button <= 3 ? numbers[button] : 0;
        holdsPointer = down ? topLevelUnder(event.position) : 0;
    }
    queueInput(event);
}

void testClick(int32_t x, int32_t y, int32_t button)
{
    nextTime(1000); // no double click with the last one
    testPointerTo(x, y);
    testButton(button, true);
    testButton(button, false);
}

// The key that has the symbol, and whether it takes Shift.
static xkb_keycode_t findKey(xkb_keysym_t symbol, bool* shifted)
{
    xkb_keymap* keymap = TestKeyboard()->keymap;
    for (xkb_level_index_t level = 0; level < 2; ++level)
        for (xkb_keycode_t key = xkb_keymap_min_keycode(keymap);
             key <= xkb_keymap_max_keycode(keymap); ++key) {
            const xkb_keysym_t* symbols;
            const int count = xkb_keymap_key_get_syms_by_level(keymap, key, 0, level, &symbols);
            if (count == 1 && symbols[0] == symbol) {
                if (shifted)
                    *shifted = level;
                return key;
            }
        }
    return 0;
}

static void pressKey(xkb_keycode_t key, bool down)
{
    if (!key)
        return;
    if (holdsPointer)
        TestKeyboard()->noteMouse();
    // As a server does: the event tells the modifiers before the key, then it counts.
    InputEvent event;
    {
        const TestKeyboard keyboard;
        event = keyboard->key(key, down);
        xkb_state_update_key(keyboard->state, key, down ? XKB_KEY_DOWN : XKB_KEY_UP);
    }
    event.time = nextTime();
    event.position = pointer();
    queueInput(event);
}

void testKey(const char* name, bool down)
{
    pressKey(findKey(xkb_keysym_from_name(name, XKB_KEYSYM_NO_FLAGS), nullptr), down);
}

static const char* modifierKey(const std::string& name)
{
    return name == "Shift" ? "Shift_L" : name == "Ctrl" ? "Control_L" : "Alt_L";
}

void testStroke(const char* keys)
{
    const std::string stroke = keys;
    const size_t plus = stroke.find('+');
    if (plus == std::string::npos || plus == stroke.size() - 1) {
        testKey(keys, true);
        testKey(keys, false);
        return;
    }
    const char* modifier = modifierKey(stroke.substr(0, plus));
    testKey(modifier, true);
    testStroke(keys + plus + 1);
    testKey(modifier, false);
}

void testType(const char* text)
{
    for (; *text; ++text) {
        bool shifted = false;
        const xkb_keycode_t key =
            findKey(xkb_utf32_to_keysym(static_cast<unsigned char>(*text)), &shifted);
        if (shifted)
            testKey("Shift_L", true);
        pressKey(key, true);
        pressKey(key, false);
        if (shifted)
            testKey("Shift_L", false);
    }
}

void testCloseRequest(WindowHandle topLevel) { requestClose(topLevel); }

void testHostFocus(WindowHandle topLevel)
{
    queueInput({.kind = InputEvent::entered, .time = nextTime(), .topLevel = topLevel});
}

void testScreenLost() { loseScreen(); }

bool testRun()
{
    QueueMessage message;
    while (WinPeekMsg(0, &message, 0, 0, 0, true))
        WinDispatchMsg(0, &message);
    return !WinPeekMsg(0, &message, 0, WM_QUIT, WM_QUIT, true);
}

PointerHandle testPointerShape()
{
    CoreLock lock(coreMutex);
    return inputFocus.shape;
}

int32_t testPixel(int32_t x, int32_t y)
{
    const std::shared_ptr<Surface>& picture = screen().surface;
    if (!picture || x < 0 || y < 0 || x >= picture->width || y >= picture->height)
        return -1;
    std::lock_guard drawing(picture->lock);
    return picture->pixels[(picture->height - 1 - y) * picture->stride + x] & 0xFFFFFF;
}

bool testPicture(const char* pngFile)
{
    const std::shared_ptr<Surface>& picture = screen().surface;
    if (!picture)
        return fail(WINERR_NOT_FOUND);
    std::lock_guard drawing(picture->lock);
    std::vector<uint8_t> bytes;
    bytes.reserve(size_t{3} * picture->width * picture->height);
    for (int32_t y = 0; y < picture->height; ++y)
        for (int32_t x = 0; x < picture->width; ++x) {
            const uint32_t pel = picture->pixels[y * picture->stride + x];
            for (int shift : {16, 8, 0})
                bytes.push_back(static_cast<uint8_t>(pel >> shift));
        }
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = picture->width;
    image.height = picture->height;
    image.format = PNG_FORMAT_RGB;
    return png_image_write_to_file(&image, pngFile, 0, bytes.data(), 0, nullptr);
}
