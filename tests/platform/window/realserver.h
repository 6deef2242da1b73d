// An X server of the test's own, a window manager for it, and a user who works from outside.
#pragma once
#include <filesystem>
#include <optional>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <string>
#include <unistd.h>

// Runs until the end of the scope, or of the test when that is killed.
class Process
{
public:
    // The command may tell a number when it is ready.
    explicit Process(const std::string& command)
        : output(popen(
              ("echo $$; exec setpriv --pdeathsig TERM " + command + " 2> /dev/null").c_str(), "r"))
    {
        if (fscanf(output, "%d %d", &id, &number) < 1)
            abort();
    }
    ~Process()
    {
        kill(id, SIGTERM);
        pclose(output);
    }
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    int id = 0, number = 0;

private:
    FILE* const output;
};

// A server of its own, whose picture lies in a file. Keys don't repeat, however long a busy machine
// takes to let go of one.
struct Server
{
    explicit Server(int depth = 24) : depth(depth) {}

    const int depth;
    char folder[24] = "/tmp/xserver-XXXXXX";
    const std::string picture = std::string(mkdtemp(folder)) + "/Xvfb_screen0";
    const Process process{"Xvfb -r -noreset -displayfd 1 -screen 0 800x600x" +
                          std::to_string(depth) + " -nolisten tcp -fbdir " + folder};
    const std::string display = "DISPLAY=:" + std::to_string(process.number);

    ~Server() { std::filesystem::remove_all(folder); }
};

// What xdotool says of windows that come and go, and while nobody has the keyboard, is no error.
inline bool userDoes(const std::string& what)
{
    return system(("exec 2> /dev/null; xdotool " + what).c_str()) == 0;
}

inline bool isOnScreen(const std::string& title)
{
    return userDoes("search --onlyvisible --name '" + title + "' > /dev/null");
}

// It runs what it was told to a little before it serves anybody: windows that come in between are
// forgotten. So it is asked for something until it does it.
inline void startManager(const Server& server, std::optional<Process>& manager)
{
    manager.emplace("env " + server.display + " openbox --startup 'echo 1'");
    const std::string asked = "env " + server.display +
                              " sh -c 'xdotool set_num_desktops 3; "
                              "[ \"$(xdotool get_num_desktops)\" = 3 ]'";
    while (system(asked.c_str()) != 0)
        usleep(10'000);
}
