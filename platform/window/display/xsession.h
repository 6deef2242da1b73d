// The desktop's session manager, which asks before the user is logged out (XSMP). The frames answer
// on a thread of their own, since they may ask the user.
#pragma once
#include <atomic>

class XHost;
struct _SmcConn;

class XSession
{
public:
    explicit XSession(XHost& host) : host(host) {}

    // Where there is a session manager. Nobody waits for it.
    void join();

    // All of these on the hidden thread.
    int file() const { return itsFile; } // that the manager writes to; -1: none
    void hear();
    void tellAnswer(); // if there is one

private:
    enum State { IDLE, WAITING, ASKING }; // waits for leave to ask the user, asks
    enum Answer { NONE, STAYS, GOES };

    void open();
    void describeProgram();
    void save(bool isEnd, bool mayAsk);
    void askFrames(bool mayAsk);
    void cancel();
    void leave();

    XHost& host;
    std::atomic<int> itsFile = -1;
    std::atomic<Answer> answer = NONE;
    _SmcConn* connection = nullptr;
    State state = IDLE;
};
