// Rolls dice. What you see here: a window with menus and keys from resources, buttons that lay
// themselves out, a drawing that follows the window's size, a pop-up menu, errors shown to the
// user, and windows on threads of their own.
#include "dice.h"
#include <algorithm>
#include <iapp.hpp>
#include <icanvas.hpp>
#include <icmdhdr.hpp>
#include <iexcept.hpp>
#include <iframe.hpp>
#include <igrafctx.hpp>
#include <igshapes.hpp>
#include <iinfoa.hpp>
#include <imenubar.hpp>
#include <imenuhdr.hpp>
#include <imsgbox.hpp>
#include <ipainhdr.hpp>
#include <ipopmenu.hpp>
#include <ipushbut.hpp>
#include <isetcv.hpp>
#include <ithread.hpp>
#include <numeric>
#include <random>
#include <vector>

// ---- The dice, which know nothing of windows

class Dice
{
public:
    void roll()
    {
        for (int& die : dice)
            die = face(chance);
    }
    void add() { dice.push_back(face(chance)); }
    void take()
    {
        if (dice.empty())
            throw IInvalidRequest("There is no die left to take away.");
        dice.pop_back();
    }
    int sum() const { return std::accumulate(dice.begin(), dice.end(), 0); }
    const std::vector<int>& faces() const { return dice; }

private:
    std::vector<int> dice = {5, 2};
    std::mt19937 chance{std::random_device()()};
    std::uniform_int_distribution<int> face{1, 6};
};

// ---- The table that they lie on

class Table : public ICanvas, public IPaintHandler
{
public:
    Table(IWindow* frame, const Dice& dice) : ICanvas(ID_TABLE, frame, frame), dice(dice)
    {
        IPaintHandler::handleEventsFor(this);
    }
    ~Table() { IPaintHandler::stopHandlingEventsFor(this); }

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
        const long count = std::max<long>(dice.faces().size(), 1);
        const long side = std::min(size().width() / count, size().height()) * 4 / 5;
        const long step = size().width() / count;
        IPoint center(step / 2, size().height() / 2);
        for (int face : dice.faces()) {
            drawDie(context, IRectangle(ISize(side, side)).centeredAt(center), face);
            center += IPair(step, 0);
        }
        return true;
    }

private:
    void drawDie(IGraphicContext& context, const IRectangle& place, int face) const
    {
        context.setDrawOperation(IGraphicBundle::fill).setFillColor(body);
        context.draw(IGRectangle(place).setRounding(place.size() / IPair(3)));

        // Eyes by columns: both corners of a diagonal, then of the other one, the sides, the
        // middle.
        const long step = place.width() / 4, radius = place.width() / 11;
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

class DiceWindow : public IFrameWindow, public ICommandHandler, public IMenuHandler
{
public:
    DiceWindow()
        : IFrameWindow(ID_DICE, defaultStyle() | menuBar | resourceIcon | resourceAccelerator),
          table(this, dice), buttons(ID_BUTTONS, this, this), roll(ID_ROLL, &buttons, &buttons),
          add(ID_ADD, &buttons, &buttons), take(ID_TAKE, &buttons, &buttons), info(this)
    {
        roll.setText("Roll");
        add.setText("Add one");
        take.setText("Take one away");
        buttons.setMargin({10, 10}).setPad({8, 8});

        setClient(&table);
        addExtension(&buttons, belowClient);
        showSum();
        ICommandHandler::handleEventsFor(this);
        IMenuHandler::handleEventsFor(&table);
        roll.setFocus();
        show();
    }
    ~DiceWindow()
    {
        IMenuHandler::stopHandlingEventsFor(&table);
        ICommandHandler::stopHandlingEventsFor(this);
    }

protected:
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
        showSum();
        return true;
    }

    // The user asks the table for a menu.
    Boolean makePopUpMenu(IMenuEvent& event) override
    {
        auto* menu = new IPopUpMenu(ID_COLORS, &table);
        menu->setAutoDeleteObject();
        menu->show(event.mousePosition());
        return true;
    }

private:
    void showSum()
    {
        table.refresh();
        info.setInactiveText("The sum is " + IString(dice.sum()) + ".");
    }

public:
    // One window with its message loop; every thread can have its own.
    static void run(void*)
    {
        DiceWindow window;
        IThread::current().processMsgs();
    }

private:
    Dice dice;
    Table table;
    ISetCanvas buttons;
    IPushButton roll, add, take;
    IInfoArea info;
};

// ---- Errors that no handler catches

class ErrorBox : public IWindowExceptionHook
{
    Boolean handleException(IException& exception, IEvent& event) override
    {
        IMessageBox(event.window())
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
