// Rolls dice. What you see here: a window with menus and keys from resources, controls that lay
// themselves out, a drawing that follows the window's size, a timer, a pop-up menu, errors shown to
// the user, and windows on threads of their own.
#include "dice.h"
#include <algorithm>
#include <iapp.hpp>
#include <icmdhdr.hpp>
#include <iexcept.hpp>
#include <ifont.hpp>
#include <iframe.hpp>
#include <igrafctx.hpp>
#include <igshapes.hpp>
#include <iinfoa.hpp>
#include <imcelcv.hpp>
#include <imenuhdr.hpp>
#include <imoushdr.hpp>
#include <imsgbox.hpp>
#include <ipainhdr.hpp>
#include <ipopmenu.hpp>
#include <ipushbut.hpp>
#include <isetcv.hpp>
#include <ithread.hpp>
#include <itimer.hpp>
#include <random>
#include <vector>

// ---- The dice, which know nothing of windows

struct Die
{
    void roll() { turnsLeft = 10; }

    int face = 1, turnsLeft = 0;
};

class Dice : public std::vector<Die>
{
public:
    void add() { emplace_back().roll(); }
    void take()
    {
        if (empty())
            throw IInvalidRequest("There is no die left to take away.");
        pop_back();
    }
    void roll()
    {
        for (Die& die : *this)
            die.roll();
    }
    // One turn of those that roll. False: all lie still.
    bool turn()
    {
        bool isRolling = false;
        for (Die& die : *this)
            if (die.turnsLeft > 0) {
                --die.turnsLeft;
                die.face = anyFace(chance);
                isRolling = true;
            }
        return isRolling;
    }
    int sum() const
    {
        int sum = 0;
        for (const Die& die : *this)
            sum += die.face;
        return sum;
    }

private:
    std::mt19937 chance{std::random_device()()};
    std::uniform_int_distribution<int> anyFace{1, 6};
};

// ---- The table that they lie on

class Table : public ICanvas, public IPaintHandler
{
public:
    Table(IWindow* board, const Dice& dice) : ICanvas(ID_TABLE, board, board), dice(dice)
    {
        handleEventsFor(this);
    }
    ~Table() { stopHandlingEventsFor(this); }

    void setColors(const IColor& newBody, const IColor& newEyes)
    {
        body = newBody;
        eyes = newEyes;
        refresh();
    }

protected:
    Boolean paintWindow(IPaintEvent& event) override
    {
        event.clearBackground(IColor(38, 102, 74));
        IGraphicContext context(event.presSpaceHandle());

        // As large as they fit, side by side.
        const long count = std::max<long>(dice.size(), 1), step = size().width() / count;
        const long side = std::min(step, size().height()) * 3 / 4;
        IPoint center(step / 2, size().height() / 2);
        for (const Die& die : dice) {
            drawDie(context, IRectangle(ISize(side, side)).centeredAt(center), die.face);
            center += IPair(step, 0);
        }
        return true;
    }

private:
    void drawDie(IGraphicContext& context, const IRectangle& place, int face) const
    {
        const long step = place.width() / 4, radius = place.width() / 11;
        const auto drawBody = [&](const IRectangle& place) {
            context.draw(IGRectangle(place).setRounding(ISize(step, step)));
        };
        context.setDrawOperation(IGraphicBundle::fill).setFillColor(IColor(28, 78, 56));
        drawBody(place.movedBy(IPair(radius / 2, -radius / 2))); // its shadow
        context.setFillColor(body);
        drawBody(place);

        // Pairs of eyes: in the middle, on one diagonal, on the other, at the sides.
        const auto drawEyes = [&](long x, long y) {
            context.draw(IGEllipse(place.center() + IPair(x * step, y * step), radius));
            context.draw(IGEllipse(place.center() - IPair(x * step, y * step), radius));
        };
        context.setFillColor(eyes);
        if (face % 2)
            drawEyes(0, 0);
        if (face > 1)
            drawEyes(-1, 1);
        if (face > 3)
            drawEyes(1, 1);
        if (face == 6)
            drawEyes(1, 0);
    }

    const Dice& dice;
    IColor body = IColor::white, eyes = IColor::black;
};

// ---- The window around it

class DiceWindow : public IFrameWindow,
                   public ICommandHandler,
                   public IMenuHandler,
                   public IMouseHandler
{
public:
    // One window with its message loop; every thread can have its own.
    static void run(void*)
    {
        DiceWindow window;
        while (!window.processMessages())
            ;
    }

    DiceWindow()
        : IFrameWindow(ID_DICE, defaultStyle() | menuBar | resourceIcon | resourceAccelerator),
          board(ID_BOARD, this, this), table(&board, dice), sum(ID_SUM, &board, &board),
          buttons(ID_BUTTONS, &board, &board), roll(ID_ROLL, &buttons, &buttons),
          add(ID_ADD, &buttons, &buttons), take(ID_TAKE, &buttons, &buttons), info(this)
    {
        roll.setText("~Roll");
        add.setText("~Add one");
        take.setText("~Take one away");
        for (IPushButton* button : {&roll, &add, &take})
            button->enableTabStop();
        buttons.setMargin({10, 10}).setPad({8, 8});
        sum.setAlignment(IStaticText::centerCenter).setFont(IFont().setPointSize(16));
        info.setInactiveText(ID_HINT);

        // The table and the sum get all the room that the buttons leave.
        board.addToCell(&table, 1, 1, 2).addToCell(&sum, 1, 2).addToCell(&buttons, 2, 2);
        board.setColumnWidth(1, 0, true).setRowHeight(1, 0, true);
        setClient(&board);

        ICommandHandler::handleEventsFor(this);
        IMenuHandler::handleEventsFor(this);
        IMouseHandler::handleEventsFor(&table);
        dice.add();
        dice.add();
        letRoll();
        roll.setFocus();
        show();
    }
    ~DiceWindow()
    {
        timer.stop();
        IMouseHandler::stopHandlingEventsFor(&table);
        IMenuHandler::stopHandlingEventsFor(this);
        ICommandHandler::stopHandlingEventsFor(this);
    }

protected:
    // A button, a menu item or a key was chosen.
    Boolean command(ICommandEvent& event) override
    {
        switch (event.commandId()) {
        case ID_ROLL:
            dice.roll();
            break;
        case ID_ADD:
            dice.add();
            break;
        case ID_TAKE:
            dice.take();
            break;
        case ID_NEW_WINDOW:
            IThread(run, nullptr);
            return true;
        case ID_WHITE:
            table.setColors(IColor::white, IColor::black);
            return true;
        case ID_RED:
            table.setColors(IColor(196, 43, 43), IColor::white);
            return true;
        case ID_BLUE:
            table.setColors(IColor(36, 84, 168), IColor::white);
            return true;
        default:
            return false;
        }
        letRoll();
        return true;
    }

    Boolean mouseClicked(IMouseClickEvent& event) override
    {
        const bool isPressed = event.mouseAction() == IMouseClickEvent::down ||
                               event.mouseAction() == IMouseClickEvent::doubleClick;
        if (event.mouseButton() != IMouseClickEvent::button1 || !isPressed || dice.empty())
            return false;
        dice[event.mousePosition().x() * dice.size() / table.size().width()].roll();
        letRoll();
        return true;
    }

    // The user asks for a menu, with the mouse or a key.
    Boolean makePopUpMenu(IMenuEvent& event) override
    {
        auto* menu = new IPopUpMenu(ID_COLORS, this);
        menu->setAutoDeleteObject();
        menu->show(event.mousePosition());
        return true;
    }

private:
    // An exception that is none of the library's own ends the loop, which can go on. False then.
    bool processMessages()
    {
        try {
            IThread::current().processMsgs();
            return true;
        } catch (const std::exception& exception) {
            if (isValid())
                info.setInactiveText(exception.what());
            return false;
        }
    }

    struct Turn : public ITimerFn
    {
        explicit Turn(DiceWindow& window) : window(window) {}
        void run(unsigned long) override { window.turn(); }
        DiceWindow& window;
    };
    void letRoll()
    {
        if (!timer.isStarted())
            timer.start(new Turn(*this), 50);
        turn();
    }
    void turn()
    {
        if (!dice.turn())
            timer.stop();
        table.refresh();
        sum.setText("Sum: " + IString(dice.sum()));
    }

    Dice dice;
    ITimer timer;
    IMultiCellCanvas board;
    Table table;
    IStaticText sum;
    ISetCanvas buttons;
    IPushButton roll, add, take;
    IInfoArea info;
};

// ---- Errors that no handler catches

class ErrorBox : public IWindowExceptionHook
{
    // A timer may fail again and again; each thread shows one box at a time.
    struct Box : public IMessageBox
    {
        explicit Box(IWindow* owner) : IMessageBox(owner) { ++shown; }
        ~Box() { --shown; }
        static inline thread_local int shown = 0;
    };

    Boolean handleException(IException& exception, IEvent& event) override
    {
        if (!Box::shown)
            Box(event.window())
                .show(exception.text(), IMessageBox::okButton | IMessageBox::warningIcon);
        return true;
    }
};

int main()
{
    ErrorBox errors;
    IWindow::setExceptionHook(&errors);
    DiceWindow::run(nullptr);
    IThread::current().waitForAllThreads();
}
