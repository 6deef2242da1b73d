/*
 * Writes small message files and checks the texts, lengths and codes that DosGetMessage gives for
 * them. Calls go through fetch, which passes the same two inserts and a buffer filled with '#', so
 * that untouched bytes can be told. A MessageFile points ORVIK_MESSAGES at its directory and
 * removes both at its end, so it has to outlive the calls that need it, and two at once would get
 * in each other's way.
 */
#include "check.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/system.h"
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <string>
#include <unistd.h>

// A message file in a directory of its own, found by its bare name.
class MessageFile
{
public:
    explicit MessageFile(const std::string& content, const char* name = "Some.MSG") : name(name)
    {
        // Fills in the X's in place, so it has to come before the first use of path().
        mkdtemp(directory);
        // The stream is a temporary and closes at the end of the statement, so the file is
        // complete before anyone looks for it.
        std::ofstream(path()) << content;
        setenv("ORVIK_MESSAGES", directory, 1);
    }
    ~MessageFile()
    {
        // rmdir takes only an empty directory, so the file goes first.
        unlink(path().c_str());
        rmdir(directory);
        unsetenv("ORVIK_MESSAGES");
    }
    std::string path() const { return std::string(directory) + '/' + name; }

private:
    const char* name;
    char directory[30] = "/tmp/messagesXXXXXX";
};

struct Answer
{
    ReturnCode code;
    size_t length;
    char text[100];
};

static Answer fetch(uint32_t number, const char* file, size_t size = sizeof Answer::text)
{
    Answer answer;
    const char* inserts[] = {"one", "two"};
    memset(answer.text, '#', sizeof answer.text);
    answer.code = DosGetMessage(inserts, 2, answer.text, size, number, file, &answer.length);
    return answer;
}

TEST("every return code has its text in the layer's own message file")
{
    auto hasText = [](ReturnCode code) {
        check::Case number(code);
        Answer answer = fetch(code, "C:\\HALVEX\\SYSTEM\\HVX001.MSG");
        CHECK_EQUAL(answer.code, NO_ERROR);
        CHECK(answer.length > 10);
    };
    for (ReturnCode code :
         {ERROR_INTERRUPT, ERROR_DUPLICATE_NAME, ERROR_NOT_OWNER, ERROR_THREAD_NOT_TERMINATED,
          ERROR_INVALID_THREADID, ERROR_QUEUE_NOT_FOUND, ERROR_TIMEOUT})
        hasText(code);
    // Runs through every number of the range, so a code added before ERROR_CODES_END needs a text
    // too.
    for (ReturnCode code = ERROR_FILE_NOT_FOUND; code < ERROR_CODES_END; ++code)
        hasText(code);
}

TEST("inserts, percent signs and line breaks")
{
    // Remarks, empty lines and the carriage return are dropped. In message 6, %3 has no insert and
    // stays, %% becomes one sign, and the backslash at the end is kept. Message 8 has no line
    // break behind it.
    MessageFile file("# remark\n\n5\tfive\r\n6\t%2 before %1, %3, 100%%\\nend\\\n7\t%\n8\tlast");
    const struct
    {
        uint32_t number;
        const char* text;
    } cases[] = {{5, "five"}, {6, "two before one, %3, 100%\nend\\"}, {7, "%"}, {8, "last"}};
    for (auto& expected : cases) {
        check::Case number(expected.number);
        Answer answer = fetch(expected.number, "some.msg");
        CHECK_EQUAL(answer.code, NO_ERROR);
        CHECK_EQUAL(answer.text, expected.text);
        CHECK_EQUAL(answer.length, strlen(expected.text));
    }
    CHECK_EQUAL(fetch(9, "some.msg").code, ERROR_MESSAGE_NOT_FOUND);
}

TEST("what a translated file lacks comes from the installed one")
{
    std::string missing;
    {
        MessageFile translated("5010\tDie Datei fehlt.\n", "KWT7.MSG");
        for (const std::string& file : {std::string("KWT7.MSG"), translated.path()}) {
            check::Case label(file.c_str());
            missing = fetch(5011, file.c_str()).text;
            CHECK_EQUAL(fetch(5010, file.c_str()).text, "Die Datei fehlt.");
            CHECK_EQUAL(fetch(99'999, file.c_str()).code, ERROR_MESSAGE_NOT_FOUND);
        }
    }
    // With the translated file gone, the same text shows that it came from the installed one
    // before.
    CHECK_EQUAL(fetch(5011, "KWT7.MSG").text, missing.c_str());
    CHECK(missing.length() > 10);
}

TEST("a message that does not fit fills the buffer and no more")
{
    MessageFile file("1\t%1 and more\n2\taä\n");
    // Five bytes hold "one " and the terminator; the byte behind them and a buffer of size 0 stay
    // untouched.
    Answer answer = fetch(1, "Some.MSG", 5);
    CHECK_EQUAL(answer.code, ERROR_MESSAGE_TOO_LONG);
    CHECK_EQUAL(answer.length, 4);
    CHECK_EQUAL(answer.text, "one ");
    CHECK_EQUAL(answer.text[5], '#');
    CHECK_EQUAL(fetch(1, "Some.MSG", 0).text[0], '#');
    // Beside the terminator there is room for a and one byte of ä, which is left out.
    CHECK_EQUAL(fetch(2, "Some.MSG", 3).text, "a"); // never half a character
}

TEST("missing, unreadable and damaged files are told apart")
{
    CHECK_EQUAL(fetch(1, "nowhere.msg").code, ERROR_MESSAGE_FILE_NOT_FOUND);
    CHECK_EQUAL(fetch(1, "/tmp").code, ERROR_MESSAGE_FILE_UNREADABLE);
    // In the first content message 1 itself is well formed, but the bad line before it spoils the
    // whole file.
    for (const char* content : {"one\n1\ttext\n", "1 text\n",
                                "\x7f"
                                "ELF\x01\x02",
                                "\t\t\n"}) {
        check::Case damaged(content);
        MessageFile file(content);
        CHECK_EQUAL(fetch(1, "Some.MSG").code, ERROR_MESSAGE_FILE_FORMAT);
    }
}
