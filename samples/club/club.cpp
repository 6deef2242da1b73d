// A program in two languages. Its texts come from a library for each, club_en and club_de, which
// are made of one resource file; samples/CMakeLists.txt shows how.
#include "club.h"
#include <cstdlib>
#include <iapp.hpp>
#include <icmdhdr.hpp>
#include <iframe.hpp>
#include <ipushbut.hpp>
#include <isetcv.hpp>
#include <istattxt.hpp>
#include <optional>
#include <string_view>

class ClubWindow : public IFrameWindow, public ICommandHandler
{
public:
    ClubWindow()
        : IFrameWindow(ID_CLUB, defaultStyle() | menuBar), canvas(ID_CANVAS, this, this),
          text(ID_WELCOME, &canvas, &canvas), join(ID_JOIN, &canvas, &canvas)
    {
        text.setText(ID_WELCOME);
        join.setText(ID_JOIN).enableTabStop();
        canvas.setDeckOrientation(ISetCanvas::vertical).setMargin({20, 20}).setPad({10, 10});
        setClient(&canvas);
        handleEventsFor(this);
        join.setFocus();
        show();
    }
    ~ClubWindow() { stopHandlingEventsFor(this); }

    // What the user has chosen, if he has.
    const char* nextLanguage() const { return next; }

protected:
    Boolean command(ICommandEvent& event) override
    {
        switch (event.commandId()) {
        case ID_JOIN:
            text.setText(ID_JOINED);
            return true;
        case ID_ENGLISH:
            return change("club_en"), true;
        case ID_GERMAN:
            return change("club_de"), true;
        }
        return false;
    }

private:
    void change(const char* language)
    {
        next = language;
        close();
    }

    const char* next = nullptr;
    ISetCanvas canvas;
    IStaticText text;
    IPushButton join;
};

static const char* usersLanguage()
{
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(variable); value && *value)
            return std::string_view(value).starts_with("de") ? "club_de" : "club_en";
    return "club_en";
}

// Texts are read as windows are made, so another language takes a new window.
int main()
{
    for (const char* language = usersLanguage(); language;) {
        IApplication::current().setUserResourceLibrary(language);
        ClubWindow window;
        IApplication::current().run();
        language = window.nextLanguage();
    }
}
