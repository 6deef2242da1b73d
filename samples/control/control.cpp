// Two controls of a class of its own (stars.h) in a window, which places them like any others.
#include "stars.h"
#include <iapp.hpp>
#include <iframe.hpp>
#include <imcelcv.hpp>
#include <istattxt.hpp>

// Asks for two opinions in stars and shows their sum. The window observes both controls; when the
// number of either changes, dispatchNotificationEvent reads both and writes the sum anew. Nothing
// else writes that text, so the observing must begin before the constructor sets the first number.
enum { frameId = 1, canvasId, foodId, musicId, sumId };

class OpinionWindow : public IFrameWindow, public IObserver
{
public:
    OpinionWindow()
        : IFrameWindow("Control", frameId), canvas(canvasId, this, this),
          foodText(foodId, &canvas, &canvas, {}, labelStyle), food(foodId, &canvas, &canvas),
          musicText(musicId, &canvas, &canvas, {}, labelStyle), music(musicId, &canvas, &canvas),
          sum(sumId, &canvas, &canvas)
    {
        foodText.setText("How was the ~food?").setAlignment(IStaticText::centerLeft);
        musicText.setText("And the ~music?").setAlignment(IStaticText::centerLeft);
        // Labels stand in column 2 and stars in column 4; the columns and rows between them stay
        // empty as gaps.
        canvas.addToCell(&foodText, 2, 2).addToCell(&food, 4, 2);
        canvas.addToCell(&musicText, 2, 4).addToCell(&music, 4, 4);
        // Spans three columns, 2 to 4, beneath the labels and the stars.
        canvas.addToCell(&sum, 2, 6, 3);
        setClient(&canvas);

        for (Stars* stars : {&food, &music})
            handleNotificationsFor(*stars);
        // A change from 0 to 4, which the window hears of: the sum begins as "You give 4 of 10
        // stars."
        food.setNumber(4);
        food.setFocus();
        show();
    }
    ~OpinionWindow()
    {
        // The members are destroyed only after this body, so both controls still exist here.
        for (Stars* stars : {&food, &music})
            stopHandlingNotificationsFor(*stars);
    }

private:
    IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
    {
        if (event.id() == Stars::numberId)
            sum.setText("You give " + IString(food.number() + music.number()) + " of " +
                        IString(2 * Stars::most) + " stars.");
        return *this;
    }

    static constexpr IStaticText::Style labelStyle =
        IStaticText::classDefaultStyle | IStaticText::mnemonic;
    IMultiCellCanvas canvas;
    IStaticText foodText;
    Stars food;
    IStaticText musicText;
    Stars music;
    IStaticText sum;
};

int main()
{
    OpinionWindow window;
    IApplication::current().run();
}
