// What the entry field and the multi-line edit field do alike.
#pragma once
#include "platform/controls/common/control.h"
#include "platform/controls/text/editing.h"

// What the mouse selects: the more, the more often it was pressed at the place.
enum class Reach { position, word, line };

struct TextField : ControlData
{
    TextField(uint32_t readOnlyStyle, size_t limit) : readOnlyStyle(readOnlyStyle), limit(limit) {}

    const uint32_t readOnlyStyle;
    EditedText edited;
    size_t limit; // of the text, in bytes
    bool isChanged = false;
    bool isTelling = false; // of a change, which the program may correct
    Caret caret;
    bool isDragging = false;
    bool isHeld = false; // the selection, which may be dragged away
    Reach reach = Reach::position;
    uint32_t pressTime = 0;
    size_t firstPressed = 0, lastPressed = 0; // what a drag adds to

    virtual void showCursor(WindowHandle window) = 0; // after it has moved
    // The place between two characters that is nearest.
    virtual size_t positionAt(WindowHandle window, PelPoint point) = 0;
    // Keys that mean something else in the other kind of field.
    virtual bool useKey(WindowHandle window, const KeyStroke& stroke) = 0;
    virtual bool isWrittenBy(const KeyStroke& stroke) const;
    // False: the field has no room or no use for the text.
    virtual bool replaceSelection(WindowHandle window, std::string_view added,
                                  bool isTyped = false) = 0;
    virtual std::string kept(std::string_view text) const { return std::string(text); }
    virtual void replaceAll(WindowHandle window, std::string text) = 0; // by the program
    virtual std::string copied(WindowHandle window) = 0;                // for the clipboard
    // Such a text is one word for the keys and the mouse: nobody sees others.
    virtual bool isHidden(WindowHandle) const { return false; }
};

bool isReadOnly(WindowHandle window);
bool overwrites(WindowHandle window); // the character behind the cursor, with the next key
void moveTo(WindowHandle window, size_t position, bool selects);
void type(WindowHandle window, std::string_view text);
// The field may be gone afterwards.
void tellChange(WindowHandle window, uint32_t code);
// These answer whether there was something to cut, to copy or to paste.
bool cut(WindowHandle window);
bool copy(WindowHandle window);
bool paste(WindowHandle window);

// In place of controlProcedure.
MessageWord textFieldProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                               MessageWord p2);
