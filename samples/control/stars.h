// A control of one's own, for as many stars as the user gives. Everything about it that its owner
// needs to know stands here; how it looks and what the mouse and the keys do, in stars.cpp.
#pragma once
#include <icanvas.hpp>
#include <ikeyhdr.hpp>
#include <imoushdr.hpp>
#include <iobservr.hpp>
#include <ipainhdr.hpp>

class Stars : public ICanvas, IPaintHandler, IMouseHandler, IKeyboardHandler, IObserver
{
public:
    static constexpr int most = 5;
    // What observers hear when there are more or fewer.
    static constexpr char numberId[] = "Stars::number";

    Stars(unsigned long id, IWindow* parent, IWindow* owner);
    ~Stars();

    int number() const { return given; }
    Stars& setNumber(int number);

    Boolean isTabStop() const override { return true; }
    ISize calcMinimumSize() const override;

private:
    Boolean paintWindow(IPaintEvent& event) override;
    Boolean mouseClicked(IMouseClickEvent& event) override;
    Boolean virtualKeyPress(IKeyboardEvent& event) override;
    Boolean characterKeyPress(IKeyboardEvent& event) override;
    IObserver& dispatchNotificationEvent(const INotificationEvent& event) override;

    int given = 0;
};
