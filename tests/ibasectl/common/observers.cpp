/*
 * Checks that a control or frame may be deleted in the middle of one of its own functions, by
 * whoever is told of the change. Ender owns the window and deletes it at the first notification or
 * message to the owner; endsIn() makes a control, hands it to an Ender, runs one change and sees
 * that the window is gone. The function that made the change then still has to return without
 * touching its object.
 */
#include "check.h"
#include "icombobx.hpp"
#include "icustbut.hpp"
#include "iinfoa.hpp"
#include "ilistbox.hpp"
#include "inotebk.hpp"
#include "iptarray.hpp"
#include "ispinbut.hpp"
#include "ispinnum.hpp"
#include "ispintxt.hpp"
#include "ititle.hpp"
#include "tests/container/testcontainer.h"
#include <malloc.h>
#include <memory>

namespace {
// Deletes a window object as soon as an observer or the owner hears of a change.
class Ender : public IObserver, public IHandler
{
public:
    explicit Ender(IWindow* window) : window(window)
    {
        // Registration comes with ownership: from here on the next change that is told ends the
        // window.
        window->enableNotification().addObserver(*this);
        if (IWindow* owner = window->owner())
            handleEventsFor(owner);
    }
    IObserver& dispatchNotificationEvent(const INotificationEvent&) override
    {
        // reset() clears the pointer before it deletes, so a notification sent during the
        // destruction finds null and deletes nothing twice.
        window.reset();
        return *this;
    }
    Boolean dispatchHandlerEvent(IEvent& event) override
    {
        // Some changes reach the owner as a message first, among them the question for an item's
        // height when the owner draws a list.
        if (event.eventId() == WM_CONTROL || event.eventId() == WM_MEASUREITEM)
            window.reset();
        return false;
    }
    std::unique_ptr<IWindow> window;
};

const char* const texts[] = {"one", "two", "three"};

template <class Control>
void endsIn(const char* label, void (*change)(Control&), void (*prepare)(Control&) = nullptr)
{
    const check::Case row(label);
    TestFrame frame;
    Control* control;
    // These two classes are made from the frame alone, without an id or a place.
    if constexpr (std::is_same_v<Control, IInfoArea> || std::is_same_v<Control, ITitle>)
        control = new Control(&frame);
    else
        control = new Control(5, &frame, &frame, {10, 10, 200, 100});
    // This must run before the Ender exists, or the preparation itself would end the control.
    if (prepare)
        prepare(*control);
    const Ender ender(control);
    change(*control);
    CHECK(!ender.window);
}

template <class List>
void listEnds()
{
    using Cursor = typename List::Cursor;
    constexpr auto fill = [](List& list) { list.add(0, texts, 3); };
    endsIn<List>("several items", fill);
    endsIn<List>("an item and a cursor", [](List& list) {
        // The cursor leaves its scope after the list has been deleted, so its destructor has to
        // cope with that, too.
        Cursor cursor(list, Cursor::allItems);
        list.addAsLast("one", cursor);
    });
    endsIn<List>(
        "an item that goes",
        [](List& list) {
            Cursor cursor(list, Cursor::allItems);
            cursor.setToFirst();
            list.removeAt(cursor);
        },
        fill);
}

void fillContainer(ICnrCtl& container)
{
    container.setMultipleSelection();
    for (const char letter : {'a', 'b', 'c'}) {
        auto* object = new Letter(letter);
        container.addObject(object).setSelected(object);
    }
    // The last letter goes below the first object, so moving or copying that one concerns a child
    // as well.
    container.addObject(new Letter('d'), container.objectAt(0ul));
}
}

TEST("who hears that a frame goes out of sight may delete it")
{
    // glibc now overwrites freed memory, so a late access meets garbage instead of the old values.
    mallopt(M_PERTURB, 0xA5);
    for (const bool isModal : {false, true}) {
        struct : IObserver
        {
            IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
            {
                // Without event data the notification says that the frame is hidden, not shown.
                if (event.id() == IWindow::visibleId && !event.eventData())
                    frame.reset();
                return *this;
            }
            std::unique_ptr<IFrameWindow> frame = std::make_unique<TestFrame>();
        } observer;
        observer.frame->show().enableNotification().addObserver(observer);
        if (isModal) {
            // The message has to be waiting already, as showModally() doesn't return until the
            // frame is closed.
            observer.frame->postEvent(WM_CLOSE);
            observer.frame->showModally();
        } else {
            observer.frame->dismiss(1);
        }
        CHECK(!observer.frame);
    }
}

TEST("who hears of a control's change may delete the control")
{
    mallopt(M_PERTURB, 0xA5); // what is gone can't be used by chance
    listEnds<IListBox>();
    listEnds<IComboBox>();
    endsIn<IListBox>(
        "all selected", [](IListBox& list) { list.selectAll(); },
        [](IListBox& list) { list.enableMultipleSelect(), list.add(0, texts, 3); });

    // Nothing needs to be prepared: the owner is asked for a height even when the list is empty.
    endsIn<IListBox>("drawn by the owner", [](IListBox& list) { list.enableDrawItem(); });

    endsIn<INumericSpinButton>("disabled", [](INumericSpinButton& spin) { spin.disable(); });
    constexpr auto fill = [](ITextSpinButton& spin) { spin.add(texts, 0, 3); };
    endsIn<ITextSpinButton>(
        "a text and a cursor",
        [](ITextSpinButton& spin) {
            ITextSpinButton::Cursor cursor(spin);
            cursor.setToFirst();
            spin.add("new", cursor);
        },
        fill);
    endsIn<ITextSpinButton>(
        "no texts", [](ITextSpinButton& spin) { spin.removeAll(); }, fill);
    endsIn<ISpinButton>(
        "numbers for texts", [](ISpinButton& spin) { spin.setInputType(ISpinButton::numeric); },
        [](ISpinButton& spin) {
            ISpinButton::Cursor cursor(spin);
            spin.addAsLast("one", cursor);
        });

    // The button has to be latched first, so that there is a state to lose.
    endsIn<ICustomButton>(
        "unlatched for good", [](ICustomButton& button) { button.disableLatching(); },
        [](ICustomButton& button) { button.enableLatching().setLatchedState(true); });
    endsIn<INotebook>("the first page", [](INotebook& book) {
        using Settings = INotebook::PageSettings;
        book.addLastPage(Settings("one", nullptr, Settings::majorTab));
    });
    endsIn<IInfoArea>("information", [](IInfoArea& area) { area.setInactiveText("new"); });
    endsIn<ITitle>("a title's part", [](ITitle& title) { title.setObjectText("new"); });

    // Three objects are selected beforehand, so going over to single selection has something to
    // take back.
    endsIn<ICnrCtl>(
        "one selected", [](ICnrCtl& container) { container.setSingleSelection(); }, fillContainer);
    endsIn<ICnrCtl>(
        "an object moved",
        [](ICnrCtl& container) {
            // The arguments are found while the container still exists; the answer is false
            // because it has gone during the move.
            CHECK(!container.moveObjectTo(container.objectAt(0ul), container.objectAt(2)));
        },
        fillContainer);
    endsIn<ICnrCtl>(
        "an object copied",
        [](ICnrCtl& container) { CHECK(!container.copyObjectTo(container.objectAt(0ul))); },
        fillContainer);
    // By now the containers have been deleted, so none of them still refers to a letter.
    Letter::deleteAll();
}
