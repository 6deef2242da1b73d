/*
 * Lets programs of one user exchange window messages and questions as datagrams, one fixed-size
 * letter each. openPeers must succeed first: until then isForeign says no to every handle. A
 * question gets a number in a table shared by all threads and guarded by its lock, then its letter
 * is sent and the asker waits. On the other side servePeers reads the letter and serve acts on it;
 * the answer comes back with the same number, by which takeAnswer finds the question, fills it and
 * wakes the asker.
 */
#include "platform/window/messages/peers.h"
#include "platform/graphics/errors.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/textbuffer.h"
#include "platform/kernel/threads.h"
#include "platform/kernel/windowprograms.h"
#include "platform/services/drag.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/messages/input.h"
#include <atomic>
#include <map>
#include <stdio.h>
#include <string.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

int peerSocket = -1;

namespace {

enum Kind : uint32_t { SEND, POST, ASK_THREAD, ASK_TARGET, ASK_TEXT, ANSWER };

// Sent as raw bytes, so sender and receiver must agree on the size and on each field's place.
struct Letter
{
    Kind kind;
    uint32_t program; // of the sender
    uint32_t number;  // of the question, which its answer repeats
    WindowHandle window;
    uint32_t message;
    MessageWord p1, p2;
    // Programs of all versions know these places.
    union
    {
        char text[256]; // of an answer, in UTF-8
        struct
        {
            // Puts the next field into the last four bytes of the 256 that text takes, so the
            // letter keeps its size.
            char unused[252];
            uint32_t started; // when the user started the sender to speak for him; else 0
        } asker;              // of SEND and POST
    };
};

// Somebody may wait for its answer, in the order of questions, while the thread serves others.
struct Question
{
    Question(std::shared_ptr<SentMessage> message, uint32_t program)
        : message(std::move(message)), program(program)
    {}

    std::shared_ptr<SentMessage> message;
    uint32_t program; // that is asked
    std::string text;
};

struct Questions
{
    std::mutex lock;
    std::map<uint32_t, std::shared_ptr<Question>> open;
    uint32_t last = 0;
};

// Made at first use and never destroyed, so a thread that still runs while the process ends finds
// it whole.
Questions& questions()
{
    static Questions& only = *new Questions;
    return only;
}
}

// The top byte of a handle: 0x03000010 belongs to program 3.
uint32_t programOf(WindowHandle window) { return window >> 24; }

bool isForeign(WindowHandle window)
{
    return peerSocket >= 0 && programOf(window) && programOf(window) != windowProgram;
}

// ---- The way

static socklen_t addressFor(uint64_t key, sockaddr_un& address)
{
    // The path's first byte stays zero, which on Linux means an abstract name: no file is made,
    // and the name goes with the socket.
    address = {.sun_family = AF_UNIX, .sun_path = {}};
    const int length =
        snprintf(address.sun_path + 1, sizeof address.sun_path - 1, "orvik-%016lx", key);
    // Every byte of an abstract name counts, so the length takes in the leading zero but not the
    // one at the end. "orvik-" and 16 digits give 2 + 1 + 22 = 25.
    return static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) + 1 + length);
}

void openPeers()
{
    const uint32_t program = ownWindowProgram();
    sockaddr_un address;
    const int own = program ? socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0) : -1;
    if (own < 0)
        return;
    const int yes = 1;
    const timeval patience{1, 0};
    setsockopt(own, SOL_SOCKET, SO_PASSCRED, &yes, sizeof yes);
    // If the receiver's queue stays full for a second, sendto gives up with EAGAIN, which
    // postToPeer reports as a busy program.
    setsockopt(own, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
    const socklen_t size = addressFor(keyOfWindowProgram(program), address);
    if (bind(own, reinterpret_cast<sockaddr*>(&address), size) != 0) {
        close(own);
        return;
    }
    windowProgram = program;
    peerSocket = own;
}

static bool transmit(uint32_t program, Letter letter)
{
    const uint64_t key = keyOfWindowProgram(program);
    letter.program = windowProgram;
    // Not for the other kinds: in an answer this would overwrite the end of the text.
    if (letter.kind == SEND || letter.kind == POST)
        letter.asker.started = screen().host->startTime();
    sockaddr_un address;
    const socklen_t size = addressFor(key, address);
    return key && sendto(peerSocket, &letter, sizeof letter, MSG_NOSIGNAL,
                         reinterpret_cast<sockaddr*>(&address), size) == sizeof letter;
}

// ---- Asking

static uint32_t enter(std::shared_ptr<Question> question)
{
    const std::lock_guard guard(questions().lock);
    // The number is taken and read back under one lock, else two threads could get the same one.
    questions().open[++questions().last] = std::move(question);
    return questions().last;
}

static void forget(uint32_t number)
{
    const std::lock_guard guard(questions().lock);
    questions().open.erase(number);
}

// Who kept silent the last time has only a short chance the next time, unless it has to answer.
static std::shared_ptr<Question> ask(uint32_t program, Letter letter,
                                     uint32_t patience = WAIT_FOREVER)
{
    static std::atomic<uint32_t> silentProgram = 0;
    constexpr uint32_t chance = 100;
    const auto question = std::make_shared<Question>(
        std::make_shared<SentMessage>(letter.window, letter.message, letter.p1, letter.p2,
                                      currentThreadId()),
        program);
    // Entered before the letter goes, since the answer may arrive before this thread runs on.
    letter.number = enter(question);
    // Takes the question off the table on every way out. An answer that comes later finds no
    // number and is dropped.
    struct Closed
    {
        ~Closed() { forget(number); }
        const uint32_t number;
    } const closed{letter.number};
    const bool isSent = transmit(program, letter);
    if (isSent && patience == WAIT_FOREVER)
        awaitAnswer(*question->message, program, patience);
    else if (isSent) {
        // If program 3 lets its time run out, it is noted, and the next limited question to it
        // waits only 100. Any answer to a limited question clears the note.
        awaitAnswer(*question->message, program, silentProgram == program ? chance : patience);
        silentProgram = question->message->done ? 0 : program;
    }
    return question;
}

MessageWord sendToPeer(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    return ask(programOf(window), {SEND, 0, 0, window, message, p1, p2, {}})->message->answer;
}

// They never answer.
static void forgetDeadPrograms()
{
    const std::lock_guard guard(questions().lock);
    std::erase_if(questions().open, [](const auto& entry) {
        const std::shared_ptr<Question>& question = entry.second;
        // The table holds one reference, and ask holds another while it waits. Questions from
        // leaveWithPeer have only the table's, so nobody else would remove them.
        const bool isAwaited = question.use_count() > 1;
        return !isAwaited && !processOfWindowProgram(question->program);
    });
}

// Returns without waiting; takeAnswer later fills the caller's message.
bool leaveWithPeer(const std::shared_ptr<SentMessage>& message)
{
    forgetDeadPrograms();
    const uint32_t program = programOf(message->window);
    Letter letter{SEND, 0, 0, message->window, message->id, message->p1, message->p2, {}};
    letter.number = enter(std::make_shared<Question>(message, program));
    if (transmit(program, letter))
        return true;
    forget(letter.number);
    return false;
}

bool postToPeer(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    // transmit may fail before it reaches sendto, and an old EAGAIN would then pass for a busy
    // program.
    errno = 0;
    return transmit(programOf(window), {POST, 0, 0, window, message, p1, p2, {}}) ||
           fail(errno == EAGAIN ? WINERR_PROGRAM_BUSY : WINERR_INVALID_WINDOW);
}

uint32_t peerThreadOf(WindowHandle window)
{
    const auto question = ask(programOf(window), {ASK_THREAD, 0, 0, window, 0, 0, 0, {}}, PATIENCE);
    return static_cast<uint32_t>(question->message->answer);
}

bool isInPeer(WindowHandle window)
{
    const auto question = ask(programOf(window), {ASK_THREAD, 0, 0, window, 0, 0, 0, {}}, PATIENCE);
    // Silence is no proof that the window is gone: it counts as there while its program runs.
    return question->message->done ? question->message->answer != 0
                                   : processOfWindowProgram(programOf(window)) != 0;
}

WindowHandle peerTargetAt(WindowHandle topLevel, PelPoint onDesktop)
{
    // A coordinate of -1 travels as 4294967295, and serve's cast makes it -1 again.
    const auto x = static_cast<uint32_t>(onDesktop.x), y = static_cast<uint32_t>(onDesktop.y);
    const auto question =
        ask(programOf(topLevel), {ASK_TARGET, 0, 0, topLevel, 0, x, y, {}}, PATIENCE);
    return static_cast<WindowHandle>(question->message->answer);
}

std::string peerText(uint32_t program, MessageWord handle)
{
    return ask(program, {ASK_TEXT, 0, 0, 0, 0, handle, 0, {}})->text;
}

// ---- Answering, on the host's thread but for sent messages

void answerPeer(const SentMessage& message)
{
    transmit(message.program, {ANSWER, 0, message.number, 0, 0, message.answer, 0, {}});
}

static std::atomic<uint32_t> textsGiven = 0;
uint32_t textsGivenToPeers() { return textsGiven; }

static void takeAnswer(const Letter& letter)
{
    const std::lock_guard guard(questions().lock);
    const auto found = questions().open.find(letter.number);
    if (found == questions().open.end())
        return;
    Question& question = *found->second;
    // A text that fills all 256 bytes has no zero at its end, hence the bounded length.
    question.text = processText({letter.text, strnlen(letter.text, sizeof letter.text)});
    question.message->answer = letter.p1;
    // Text and answer must be in place before this, as the waiting thread may read them at once.
    release(*question.message);
    // Comes last: the table may hold the only reference, and the question would die with it.
    questions().open.erase(found);
}

static void serve(const Letter& letter)
{
    // Unless a case fills it in, the answer is 0.
    Letter answer{ANSWER, 0, letter.number, 0, 0, 0, 0, {}};
    if ((letter.kind == SEND || letter.kind == POST) && letter.asker.started)
        screen().host->takeStartOf(letter.asker.started);
    switch (letter.kind) {
    case ANSWER:
        return takeAnswer(letter);
    case POST:
        WinPostMsg(letter.window, letter.message, letter.p1, letter.p2);
        return;
    case SEND:
        // If taken, the answer goes out later through answerPeer. If refused, 0 is sent at once so
        // that the sender doesn't wait in vain.
        if (deliverFromPeer(letter.window, letter.message, letter.p1, letter.p2, letter.program,
                            letter.number))
            return;
        break;
    case ASK_THREAD: {
        uint32_t thread = 0;
        if (!isForeign(letter.window) && WinQueryWindowProcess(letter.window, nullptr, &thread))
            answer.p1 = thread;
        break;
    }
    case ASK_TARGET:
        answer.p1 = targetAt(letter.window,
                             {static_cast<int32_t>(letter.p1), static_cast<int32_t>(letter.p2)});
        break;
    case ASK_TEXT: {
        char text[256];
        DrgQueryStrName(letter.p1, sizeof text, text);
        // In UTF-8 the text may need more bytes than before, so the room is given anew.
        copyText(hostText(std::string(text)), answer.text, sizeof answer.text);
        ++textsGiven;
        break;
    }
    }
    // Letters of an unknown kind get here too and are answered with 0.
    transmit(letter.program, answer);
}

// Nobody but the user's own programs is heard.
static bool isFromUser(const msghdr& header)
{
    // The kernel adds the sender's credentials because openPeers set SO_PASSCRED. A letter without
    // them is refused.
    for (cmsghdr* part = CMSG_FIRSTHDR(&header); part;
         part = CMSG_NXTHDR(const_cast<msghdr*>(&header), part))
        if (part->cmsg_level == SOL_SOCKET && part->cmsg_type == SCM_CREDENTIALS) {
            ucred sender;
            memcpy(&sender, CMSG_DATA(part), sizeof sender);
            return sender.uid == geteuid();
        }
    return false;
}

// Empties the queue without blocking and returns once nothing is left or reading fails.
void servePeers()
{
    for (;;) {
        Letter letter;
        alignas(cmsghdr) char room[CMSG_SPACE(sizeof(ucred))];
        iovec content{&letter, sizeof letter};
        msghdr header{};
        header.msg_iov = &content;
        header.msg_iovlen = 1;
        header.msg_control = room;
        header.msg_controllen = sizeof room;
        const ssize_t size = recvmsg(peerSocket, &header, MSG_DONTWAIT | MSG_CMSG_CLOEXEC);
        if (size < 0)
            return;
        // A shorter letter would leave fields unset; it is skipped and the loop goes on.
        if (size == sizeof letter && isFromUser(header))
            serve(letter);
    }
}
