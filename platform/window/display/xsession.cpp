#include "platform/window/display/xsession.h"
#include "platform/window/display/xhost.h"
#include "platform/window/frames/sessionend.h"
#include <X11/SM/SMlib.h>
#include <algorithm>
#include <errno.h>
#include <fcntl.h>
#include <stdlib.h>
#include <string.h>
#include <string>
#include <thread>
#include <unistd.h>

static XSession& self(SmPointer data) { return *static_cast<XSession*>(data); }

void XSession::join()
{
    if (!getenv("SESSION_MANAGER"))
        return;
    std::thread([this] { open(); }).detach();
}

void XSession::open()
{
    // The libraries' own handlers end the program.
    IceSetIOErrorHandler([](IceConn) {});
    IceSetErrorHandler([](IceConn, Bool, int, unsigned long, int, int, IcePointer) {});
    SmcSetErrorHandler([](SmcConn, Bool, int, unsigned long, int, int, SmPointer) {});
    SmcCallbacks calls{};
    calls.save_yourself = {[](SmcConn, SmPointer data, int, Bool isEnd, int interaction, Bool) {
                               self(data).save(isEnd, interaction == SmInteractStyleAny);
                           },
                           this};
    calls.die = {[](SmcConn, SmPointer data) { self(data).leave(); }, this};
    calls.save_complete = {[](SmcConn, SmPointer) {}, this};
    calls.shutdown_cancelled = {[](SmcConn, SmPointer data) { self(data).cancel(); }, this};
    constexpr unsigned long all = SmcSaveYourselfProcMask | SmcDieProcMask |
                                  SmcSaveCompleteProcMask | SmcShutdownCancelledProcMask;
    char* id = nullptr;
    char error[256];
    connection = SmcOpenConnection(nullptr, nullptr, SmProtoMajor, SmProtoMinor, all, &calls,
                                   nullptr, &id, sizeof error, error);
    free(id);
    if (!connection)
        return;
    describeProgram();
    const int file = IceConnectionNumber(SmcGetIceConnection(connection));
    fcntl(file, F_SETFD, FD_CLOEXEC);
    itsFile = file;
    host.presentSoon(); // the hidden thread takes over
}

// What the protocol demands. Nobody but the user starts the program again.
void XSession::describeProgram()
{
    const auto text = [](char* value) {
        return SmPropValue{static_cast<int>(strlen(value)), value};
    };
    char never = SmRestartNever;
    std::string user = std::to_string(getuid());
    SmPropValue program = text(program_invocation_name), userId = text(user.data()),
                restart{1, &never};
    const auto property = [](const char* name, const char* type, SmPropValue& value) {
        return SmProp{const_cast<char*>(name), const_cast<char*>(type), 1, &value};
    };
    SmProp properties[] = {
        property(SmProgram, SmARRAY8, program),
        property(SmUserID, SmARRAY8, userId),
        property(SmCloneCommand, SmLISTofARRAY8, program),
        property(SmRestartCommand, SmLISTofARRAY8, program),
        property(SmRestartStyleHint, SmCARD8, restart),
    };
    SmProp* all[std::size(properties)];
    std::ranges::transform(properties, all, [](SmProp& each) { return &each; });
    SmcSetProperties(connection, std::size(all), all);
}

void XSession::hear()
{
    if (IceProcessMessages(SmcGetIceConnection(connection), nullptr, nullptr) ==
        IceProcessMessagesIOError)
        leave();
}

void XSession::leave()
{
    itsFile = -1;
    IceSetShutdownNegotiation(SmcGetIceConnection(connection), false);
    SmcCloseConnection(connection, 0, nullptr);
    connection = nullptr;
}

// A save that isn't the session's end, such as the one that follows right after joining, is nothing
// to the program's windows.
void XSession::save(bool isEnd, bool mayAsk)
{
    if (!isEnd)
        SmcSaveYourselfDone(connection, true);
    else if (!mayAsk)
        askFrames(false);
    else if (SmcInteractRequest(
                 connection, SmDialogNormal,
                 [](SmcConn, SmPointer data) { self(data).askFrames(true); }, this))
        state = WAITING;
    else
        SmcSaveYourselfDone(connection, false);
}

void XSession::askFrames(bool mayAsk)
{
    state = mayAsk ? ASKING : IDLE;
    std::thread([this, mayAsk] {
        saveFrames();
        answer = !mayAsk || closeFrames() ? GOES : STAYS;
        host.presentSoon();
    }).detach();
}

void XSession::tellAnswer()
{
    const Answer given = answer.exchange(NONE);
    if (given == NONE || !connection)
        return;
    if (state == ASKING)
        SmcInteractDone(connection, given == STAYS);
    SmcSaveYourselfDone(connection, given == GOES);
    state = IDLE;
}

// The user stays after all. Frames that are being asked may still take their time.
void XSession::cancel()
{
    if (state == WAITING)
        SmcSaveYourselfDone(connection, false);
    state = IDLE;
}
