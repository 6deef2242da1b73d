// Trace lines, switched on by the environment: ORVIK_TRACE=ON sends them to the queue that
// tracereader shows, ORVIK_TRACETO to STDERR, STDOUT or the FILE that ORVIK_TRACEFILE names. An
// object writes a line when its scope begins and one when it ends; what is written in between
// stands indented.
//
//   ITrace trace("Letter::print");
//   ITrace::write("The paper is in its place.");
#pragma once
#include "ivbase.hpp"

class ITrace : public IVBase
{
public:
    // Keeps the pointer to the name: pass a constant text.
    explicit ITrace(const char* functionName = nullptr, long lineNumber = 0);
    ~ITrace() override;
    ITrace(const ITrace&) = delete;
    ITrace& operator=(const ITrace&) = delete;

    static void write(const char* text);
    static void write(const IString& text);

    static void enableTrace();
    static void disableTrace();
    static Boolean isTraceEnabled();
    static void enableLineNumbers();
    static void disableLineNumbers();
    static Boolean areLineNumbersEnabled();
    static void enablePrefix();
    static void disablePrefix();
    static Boolean isPrefixEnabled();

    enum Destination { queue, standardError, standardOutput, file };
    static void sendToQueue();
    static void sendToStandardError();
    static void sendToStandardOutput();
    static void sendToFile();
    static Destination destination();

    static unsigned long threadId();
    // Bytes between the caller's place on the stack and its end.
    static unsigned long remainingStack();

private:
    friend class ORVIK_Init;
    // Reads the environment first.
    static Boolean isTracing();

    const char* tracedFunction = nullptr;
};

// Prints to the trace queue, line by line. Answers the number of characters, or less than 0 when
// the queue fails; without a queue nothing happens.
int traceQueuePrintf(const char* format, ...) __attribute__((format(printf, 1, 2)));
