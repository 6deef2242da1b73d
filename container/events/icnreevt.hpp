// What happens while the user edits a text of a container, for the callbacks of ICnrEditHandler.
#pragma once
#include "icnrevt.hpp"

struct EditData;

class ICnrEditEvent : public ICnrEvent
{
public:
    using ICnrEvent::ICnrEvent;
    virtual ICnrObj* object() const;
    virtual IContainerColumn* column() const; // of the details view
    virtual ICnrCtl* container() const;

    char** textRef() const; // where the program's own pointer to the text is
    IString text() const;
    Boolean isContainerTitle() const;
    Boolean isLeftColumnTitle() const;
    Boolean isRightColumnTitle() const;
    Boolean isLeftDetailsData() const;
    Boolean isRightDetailsData() const;
    Boolean isDetailsData() const;

protected:
    const EditData* data() const;
};

class ICnrBeginEditEvent : public ICnrEditEvent
{
public:
    using ICnrEditEvent::ICnrEditEvent;
};

class ICnrEndEditEvent : public ICnrEditEvent
{
public:
    using ICnrEditEvent::ICnrEditEvent;
    // After the Esc key the text that stays. One that the program refused is here all the same.
    IString newText() const { return textOfField; }

private:
    friend class ICnrEditHandler;
    IString textOfField;
};

// The new text needs room. It is copied there when the event's result is true.
class ICnrReallocStringEvent : public ICnrEditEvent
{
public:
    using ICnrEditEvent::ICnrEditEvent;
    virtual IString currentText() const { return text(); }
    virtual IString newText() const;
    unsigned long newTextLength() const;
    void allocateText(); // where the text was made by new char[]
    void resizeText();   // where it is an IString
};
