// A program on a real X server when the user logs out.
#include "platform/kernel/exceptions.h"
#include "platform/window/dialogs.h"
#include "tests/platform/window/realserver.h"
#include "tests/platform/window/testframe.h"
#include <X11/SM/SMlib.h>
#include <thread>

namespace {

// Ends the session for its one program, and again when that is against it.
class SessionManager
{
public:
    explicit SessionManager(const Server& server) : server(server)
    {
        endureClosedPipes(); // the program may go before it is told to
        char error[256];
        const auto trusts = [](char*) -> Bool { return true; };
        SmsInitialize("test", "1", welcome, this, trusts, sizeof error, error);
        IceListenForConnections(&count, &sockets, sizeof error, error);
        const IceListenObj socket = sockets[count - 1]; // a file, not the network
        IceSetHostBasedAuthProc(socket, trusts);
        char* const name = IceGetListenConnectionString(socket);
        // This is a whole environment entry, so the test can hand it to the program as it is. The
        // name was allocated by ICElib for the caller, who frees it.
        address = std::string("SESSION_MANAGER=") + name;
        free(name);
        // The default handler of ICElib ends the process. With one that returns, a broken
        // connection comes back to serve() as IceProcessMessagesIOError.
        IceSetIOErrorHandler([](IceConn) {});
        thread = std::thread([this, socket] { serve(socket); });
    }
    ~SessionManager()
    {
        // serve() waits for a connection and then for its end, so this blocks until a program has
        // come and gone. The sockets it accepts from must last until then.
        thread.join();
        IceFreeListenObjs(count, sockets);
    }

    std::string address;
    int refusals = 0;

private:
    static SessionManager& self(SmPointer data) { return *static_cast<SessionManager*>(data); }

    static Status welcome(SmsConn, SmPointer data, unsigned long* mask, SmsCallbacks* calls, char**)
    {
        *mask = SmsRegisterClientProcMask | SmsInteractRequestProcMask | SmsInteractDoneProcMask |
                SmsSaveYourselfRequestProcMask | SmsSaveYourselfP2RequestProcMask |
                SmsSaveYourselfDoneProcMask | SmsCloseConnectionProcMask |
                SmsSetPropertiesProcMask | SmsDeletePropertiesProcMask | SmsGetPropertiesProcMask;
        *calls = {};
        // A new program gets a fresh ID and then, as the session protocol wants, a first local
        // save without shutdown or interaction. The answer to that save is the first one that
        // goOn() counts.
        calls->register_client = {[](SmsConn program, SmPointer, char* before) -> Status {
                                      free(before);
                                      char* const id = SmsGenerateClientID(program);
                                      SmsRegisterClientReply(program, id);
                                      free(id);
                                      SmsSaveYourself(program, SmSaveLocal, false,
                                                      SmInteractStyleNone, false);
                                      return true;
                                  },
                                  data};
        // With one program there is no queue for the user's attention, so the request is granted
        // at once.
        calls->interact_request = {[](SmsConn program, SmPointer, int) { SmsInteract(program); },
                                   data};
        // A refusal has to be answered with the news that the shutdown is off. The program still
        // reports its save as done, which takes goOn() to the next round.
        calls->interact_done = {[](SmsConn program, SmPointer data, Bool isRefusal) {
                                    if (isRefusal)
                                        SmsShutdownCancelled(program);
                                    self(data).refusals += isRefusal;
                                },
                                data};
        calls->save_yourself_done = {
            [](SmsConn program, SmPointer data, Bool) { self(data).goOn(program); }, data};
        calls->set_properties = {[](SmsConn, SmPointer, int count, SmProp** properties) {
                                     for (int i = 0; i < count; ++i)
                                         SmFreeProperty(properties[i]);
                                     free(properties);
                                 },
                                 data};
        // After leave() the connection is gone, so IceProcessMessages no longer reports success
        // and the loop in serve() ends.
        calls->close_connection = {[](SmsConn program, SmPointer, int count, char** reasons) {
                                       SmFreeReasons(count, reasons);
                                       leave(program);
                                   },
                                   data};
        return true;
    }

    // First the program has joined, then it was against the end, then for it.
    void goOn(SmsConn itsProgram)
    {
        // Kept for serve(), which has no other way to the program when the connection breaks.
        program = itsProgram;
        // Answer 1 follows the registration, answer 2 the refused logout, answer 3 the accepted
        // one. So two logouts are sent, after answers 1 and 2, and the third answer lets the
        // program die.
        if (++answers == 3)
            return SmsDie(program);
        // Blocks until the frame can be seen. A logout sent earlier could find the program without
        // a frame to ask.
        system(("env " + server.display +
                " xdotool search --sync --onlyvisible --name Frame > /dev/null")
                   .c_str());
        // This time it is a real logout: shutdown is true, and the program may interact with the
        // user, which gives it the chance to refuse.
        SmsSaveYourself(program, SmSaveBoth, true, SmInteractStyleAny, false);
    }

    static void leave(SmsConn program)
    {
        // Has to be fetched first, since SmsCleanUp() frees what it is read from. Without
        // negotiation the connection closes at once instead of asking the other side.
        const IceConn connection = SmsGetIceConnection(program);
        SmsCleanUp(program);
        IceSetShutdownNegotiation(connection, false);
        IceCloseConnection(connection);
    }

    void serve(IceListenObj socket)
    {
        IceAcceptStatus status{};
        const IceConn connection = IceAcceptConnection(socket, &status);
        IceProcessMessagesStatus heard{};
        while (heard == IceProcessMessagesSuccess)
            heard = IceProcessMessages(connection, nullptr, nullptr);
        // A broken connection brings no close message, so the cleanup is done here. After an
        // orderly close the callback has done it already, and a second one would free the
        // connection twice.
        if (heard == IceProcessMessagesIOError)
            leave(program);
    }

    const Server& server;
    SmsConn program = nullptr;
    int answers = 0, count = 0;
    IceListenObj* sockets = nullptr;
    std::thread thread;
};

}

CHILD(isAskedToEnd)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "Frame", 0, 100, 100, 200, 100, 0,
                        WINDOW_TOP, 0, nullptr, nullptr);
    WinSubclassWindow(
        frame,
        [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) -> MessageWord {
            // Counts over both logouts. The first WM_CLOSE returns 0 and posts no WM_QUIT, which
            // is the refusal; the second posts it, and the message loop below ends.
            static int closed = 0;
            if (message == WM_SAVEAPPLICATION)
                printf("save ");
            if (message == WM_CLOSE) {
                printf("close ");
                if (++closed == 1)
                    return 0;
                WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, 0);
            }
            return WinDefDlgProc(window, message, p1, p2);
        });
    WinShowWindow(frame, true);
    QueueMessage message;
    while (WinGetMsg(0, &message, 0, 0, 0))
        WinDispatchMsg(0, &message);
    return 0;
}

TEST("before the user is logged out, frames may save, ask, and be against it")
{
    // The manager keeps a reference to the server, so the server is declared first and destroyed
    // last.
    const Server server;
    SessionManager manager(server);
    const char* variables[] = {server.display.c_str(), manager.address.c_str(), nullptr};
    CHECK_EQUAL(check::run(isAskedToEnd, "", variables).output, "save close save close ");
    CHECK_EQUAL(manager.refusals, 1);
}
