// Window words and texts.
#include "platform/graphics/errors.h"
#include "platform/window/messages/delivery.h"
#include <algorithm>
#include <string.h>

// The caller holds coreMutex, and the result is good for as long as it does. A window without a
// queue counts as invalid, and the error is set here, so callers just return.
static Window* findWithWords(WindowHandle handle)
{
    Window* window = findWindow(handle);
    if (window && window->queue)
        return window;
    fail(WINERR_INVALID_WINDOW);
    return nullptr;
}

// The words that the class gave room for.
template <class Word>
static Word* wordAt(Window& window, int32_t index)
{
    // The index counts bytes. With 8 bytes of room a 32-bit word fits at 4, since 4 + 4 = 8, but
    // not at 5. Negative ones are turned away first, because the sum is unsigned.
    if (index >= 0 && index + sizeof(Word) <= window.words.size())
        return reinterpret_cast<Word*>(&window.words[index]);
    fail(WINERR_INVALID_INDEX);
    return nullptr;
}

// A bad index gives 0, which a stored 0 can be told from by the error alone.
template <class Word>
static Word readWord(Window& window, int32_t index)
{
    Word value{};
    // Copied byte by byte, since an index such as 2 needn't be aligned for the type.
    if (const Word* word = wordAt<Word>(window, index))
        memcpy(&value, word, sizeof value);
    return value;
}

// The pointer turns into the result: null, for an index out of range, means false and nothing
// written.
template <class Word>
static bool writeWord(Window& window, int32_t index, Word value)
{
    Word* word = wordAt<Word>(window, index);
    if (word)
        memcpy(word, &value, sizeof value);
    return word;
}

uint32_t WinQueryWindowULong(WindowHandle window, int32_t index)
{
    CoreLock lock(coreMutex);
    Window* target = findWithWords(window);
    if (!target)
        return 0;
    // The named indexes are dealt with first, and what is left is taken as an offset into the
    // class's own bytes.
    switch (index) {
    case QWS_ID:
        return target->id;
    case QWL_STYLE:
        return target->style;
    case QWL_QUEUE:
        return target->queue->handle;
    case QWL_BIDI:
        return target->bidi;
    default:
        return readWord<uint32_t>(*target, index);
    }
}

uint16_t WinQueryWindowUShort(WindowHandle window, int32_t index)
{
    CoreLock lock(coreMutex);
    Window* target = findWithWords(window);
    if (!target)
        return 0;
    return index == QWS_ID ? target->id : readWord<uint16_t>(*target, index);
}

void* WinQueryWindowPtr(WindowHandle window, int32_t index)
{
    CoreLock lock(coreMutex);
    Window* target = findWithWords(window);
    if (!target)
        return nullptr;
    // The procedure is held atomically, hence the load, and isn't part of the class's bytes.
    return index == QWP_PROCEDURE ? reinterpret_cast<void*>(target->procedure.load())
                                  : readWord<void*>(*target, index);
}

// Takes over the caller's lock and gives it up before the class hears of the change, so that its
// function may call back into the window functions. What is needed afterwards is copied first,
// because the window may be gone once the lock is free.
static bool writeStyle(CoreLock& lock, Window& window, uint32_t style)
{
    const uint32_t before = window.style;
    const WindowHandle handle = window.handle;
    const WindowClass& kind = *window.kind;
    window.style = style;
    lock.unlock();
    // Writing the same style again stays silent. The class gets the old style and can query the
    // new one.
    if (kind.styleWritten && before != style)
        kind.styleWritten(handle, before);
    return true;
}

bool WinSetWindowULong(WindowHandle window, int32_t index, uint32_t value)
{
    CoreLock lock(coreMutex);
    Window* target = findWithWords(window);
    if (!target)
        return false;
    if (index == QWL_STYLE)
        return writeStyle(lock, *target, value);
    if (index != QWL_BIDI)
        return writeWord(*target, index, value);
    target->bidi = value;
    return true;
}

bool WinSetWindowUShort(WindowHandle window, int32_t index, uint16_t value)
{
    CoreLock lock(coreMutex);
    Window* target = findWithWords(window);
    if (!target)
        return false;
    if (index != QWS_ID)
        return writeWord(*target, index, value);
    target->id = value;
    return true;
}

bool WinSetWindowPtr(WindowHandle window, int32_t index, void* value)
{
    CoreLock lock(coreMutex);
    Window* target = findWithWords(window);
    if (!target)
        return false;
    if (index != QWP_PROCEDURE)
        return writeWord(*target, index, value);
    // Null leaves the old procedure in place and fails, whereas in the class's own words null is a
    // value like others.
    if (value)
        target->procedure = reinterpret_cast<WindowProcedure>(value);
    return value || fail(WINERR_INVALID_PARAMETER);
}

WindowProcedure WinSubclassWindow(WindowHandle window, WindowProcedure procedure)
{
    CoreLock lock(coreMutex);
    Window* target = findWithWords(window);
    if (!target)
        return nullptr;
    if (!procedure) {
        fail(WINERR_INVALID_PARAMETER);
        return nullptr;
    }
    // Reading the old procedure and storing the new one is a single step, so the caller gets
    // exactly the one it replaced and can pass messages on to it.
    return target->procedure.exchange(procedure);
}

// ---- Texts. They travel by message: a control may keep its own, and handlers watch them.

// Another program's windows would read and write at our addresses in their own memory.
static bool isOfThisProgram(WindowHandle window) { return WinQueryAnchorBlock(window); }

bool WinSetWindowText(WindowHandle window, const char* text)
{
    if (!isOfThisProgram(window))
        return fail(WINERR_INVALID_WINDOW);
    if (!text)
        text = "";
    // The structure lives on this stack, which is enough because WinSendMsg returns after the
    // handling. The cast is there because the same field serves WinQueryWindowText as a buffer; a
    // handler that wrote through it here would change the caller's constant text.
    WindowParams params{.status = PARAMS_TEXT | PARAMS_TEXTLENGTH,
                        .textLength = static_cast<uint32_t>(strlen(text)),
                        .text = const_cast<char*>(text)};
    return WinSendMsg(window, WM_SETWINDOWPARAMS, reinterpret_cast<MessageWord>(&params), 0);
}

int32_t WinQueryWindowTextLength(WindowHandle window)
{
    if (!isOfThisProgram(window))
        return fail(WINERR_INVALID_WINDOW);
    // The length starts at zero, so a window that doesn't answer counts as having no text.
    WindowParams params{.status = PARAMS_TEXTLENGTH};
    WinSendMsg(window, WM_QUERYWINDOWPARAMS, reinterpret_cast<MessageWord>(&params), 0);
    return params.textLength;
}

int32_t WinQueryWindowText(WindowHandle window, int32_t size, char* buffer)
{
    if (size <= 0 || !buffer)
        return fail(WINERR_INVALID_PARAMETER);
    *buffer = 0;
    // The buffer holds an empty text by now, so a failure, or a handler that writes nothing,
    // leaves the caller something valid.
    if (!isOfThisProgram(window))
        return fail(WINERR_INVALID_WINDOW);
    WindowParams params{
        .status = PARAMS_TEXT, .textLength = static_cast<uint32_t>(size), .text = buffer};
    WinSendMsg(window, WM_QUERYWINDOWPARAMS, reinterpret_cast<MessageWord>(&params), 0);
    // Counted in the buffer itself, whatever the handler returned. With a size of 10 the result is
    // 9 at most, even if no terminating zero was written.
    return static_cast<int32_t>(strnlen(buffer, size - 1));
}
