#include "platform/kernel/threads/terminal.h"
#include "platform/kernel/threads/dispatch.h"
#include <atomic>
#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <pthread.h>
#include <termios.h>
#include <unistd.h>

static Terminal own;
static termios usual;
static std::atomic<bool> isInKeyMode;

static void openTerminal()
{
    int controlling = open("/dev/tty", O_RDWR | O_CLOEXEC);
    own = controlling >= 0 ? Terminal{controlling, controlling}
                           : Terminal{STDIN_FILENO, STDOUT_FILENO};
}

const Terminal& terminal()
{
    static pthread_once_t opened = PTHREAD_ONCE_INIT;
    pthread_once(&opened, openTerminal);
    return own;
}

// These would end the process without asking anybody. Those that a program catches are its own
// affair: it goes on, or ends in a way that puts the terminal back.
static constexpr int deadlySignals[] = {SIGABRT, SIGINT, SIGQUIT, SIGTERM, SIGHUP, SIGPIPE};

static void replaceAction(int signal, void (*expected)(int), void (*wanted)(int))
{
    struct sigaction action;
    if (sigaction(signal, nullptr, &action) != 0 || action.sa_handler != expected)
        return;
    action = {};
    action.sa_handler = wanted;
    sigaction(signal, &action, nullptr);
}

static void endWithTerminalBack(int signal) { endBySignal(signal); }

// Interrupt and quit still raise their signals; Ctrl-Z, Ctrl-S and Ctrl-Q are keys.
static termios withoutLines(termios mode)
{
    mode.c_lflag &= ~(ICANON | ECHO | IEXTEN);
    mode.c_iflag &= ~(ICRNL | INLCR | IXON);
    mode.c_cc[VSUSP] = _POSIX_VDISABLE;
    mode.c_cc[VMIN] = 1;
    mode.c_cc[VTIME] = 0;
    return mode;
}

void enterKeyMode()
{
    if (isInKeyMode || tcgetattr(terminal().input, &usual) != 0)
        return;
    isInKeyMode = true;
    for (int signal : deadlySignals)
        replaceAction(signal, SIG_DFL, endWithTerminalBack);
    termios keys = withoutLines(usual);
    tcsetattr(own.input, TCSANOW, &keys);
}

void leaveKeyMode()
{
    if (!isInKeyMode.exchange(false))
        return;
    int savedError = errno;
    tcsetattr(own.input, TCSANOW, &usual);
    for (int signal : deadlySignals)
        replaceAction(signal, endWithTerminalBack, SIG_DFL);
    errno = savedError;
}

void leaveKeyModeFor(int file)
{
    if (isInKeyMode && isatty(file))
        leaveKeyMode();
}

void forgetKeyMode() { isInKeyMode = false; }

[[gnu::destructor]] static void putTerminalBack() { leaveKeyMode(); }
