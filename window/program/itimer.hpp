// Calls a function at intervals, on the thread that started the timer, while that thread runs a
// message loop. Copies name the same timer; it runs until it is stopped, whether or not an object
// is left. So a frame that may close before the program's other ones stops its timers in
// IFrameHandler::closed.
//
//   struct Clock : ITimerFn
//   {
//       void run(unsigned long) override { ++seconds; }
//       int seconds = 0;
//   };
//   ITimer timer(new Clock, 1000);
#pragma once
#include "irefcnt.hpp"

class ITimerFn : public IRefCounted
{
public:
    virtual void run(unsigned long timerId) = 0;
};

class ITimer : public IVBase
{
public:
    ITimer();
    // Not more often than every 10 ms.
    ITimer(const IReference<ITimerFn>& function, unsigned long milliseconds);
    // A timer that runs.
    explicit ITimer(unsigned long id);
    ITimer(const ITimer& other);
    ITimer& operator=(const ITimer& other);
    ~ITimer() override;
    IString asString() const override;
    IString asDebugInfo() const override;
    Boolean operator==(const ITimer& other) const { return slot == other.slot; }

    // These throw while it runs.
    virtual ITimer& start(const IReference<ITimerFn>& function);
    virtual ITimer& start(const IReference<ITimerFn>& function, unsigned long milliseconds);

    virtual ITimer& stop();
    virtual ITimer& setInterval(unsigned long milliseconds);
    unsigned long interval() const;
    Boolean isStarted() const;
    unsigned long id() const;

    // Walks the timers that run.
    class Cursor : public IVBase
    {
    public:
        virtual Boolean setToFirst();
        virtual Boolean setToNext();
        virtual Boolean isValid() const;
        virtual void invalidate() { slot = 0; }

    private:
        friend ITimer;
        unsigned long slot = 0;
    };
    static ITimer timerAt(const Cursor& cursor);

private:
    unsigned long slot;
};
