#include "immcdxa.hpp"
#include "immremhd.hpp"
#include "iobservr.hpp"
#include "tests/multimedia/disc.h"

TEST("handlers and observers hear once when a disc comes or goes")
{
    struct Listener : IObserver, IMMRemovableMediaHandler
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            if (event.id() == IMMRemovableMedia::mediaLoadedId)
                heard += event.eventData() ? "+" : "-";
            return *this;
        }
        void mediaLoaded() override { heard += "in"; }
        void mediaRemoved() override { heard += "out"; }
        IString heard;
    } listener;

    const TestDisc disc;
    disc.addTrack("1", 2);
    IMMCDXA drive;
    drive.enableNotification().addObserver(listener);
    listener.handleEventsFor(&drive);
    CHECK(drive.isMediaPresent() && drive.deviceType() == IMMDevice::cdXA && drive.upc() == "");
    drive.checkMedia();
    CHECK_EQUAL(listener.heard, "");
    disc.takeOut();
    drive.checkMedia();
    drive.checkMedia();
    CHECK(!drive.isMediaPresent() && drive.mode() == IMMDevice::notReady);
    CHECK_THROWS(IAccessError, drive.play());
    disc.addTrack("1", 1);
    drive.checkMedia();
    CHECK(listener.heard.includes("in") && listener.heard.includes("out"));
    CHECK(listener.heard.occurrencesOf("+") == 1 && listener.heard.occurrencesOf("-") == 1);

    drive.openDoor();
    CHECK(!drive.isMediaPresent() && drive.closeDoor().isMediaPresent());
    drive.lockDoor();
    CHECK_THROWS(IAccessError, drive.openDoor());
    CHECK(!drive.unlockDoor().openDoor().isMediaPresent());

    IMMRemovableMediaHandler other;
    CHECK_THROWS(IInvalidRequest, other.handleEventsFor(static_cast<IMMDevice*>(&drive)));
    listener.stopHandlingEventsFor(&drive);
    drive.removeObserver(listener);
}

TEST("a machine without a drive says so")
{
    const TestDisc disc;
    unsetenv("ORVIK_DISC");
    CHECK_THROWS(IAccessError, IMMCDXA());
}
