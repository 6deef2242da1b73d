// A program from before all standards of C++, on the run time's streams and C library.
#include <fstream.h>
#include <iomanip.h>
#include <new.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <strstream.h>

class Error
{};

static void giveUp() { exit(3); }

static int half(int number) throw(Error)
{
    if (number % 2)
        throw Error();
    return number / 2;
}

static ostream& twice(ostream& stream) { return stream << 2; }

class Capitals : public streambuf
{
public:
    // No buffer is set up, so each character comes here singly. The shift suits small letters
    // only, 'd' becoming 'D', and the length of 4 in main keeps the newline out.
    virtual int overflow(int character)
    {
        cout << char(character - 'a' + 'A');
        return character;
    }
};

int main()
{
    char text[40], word[4];
    set_new_handler(giveUp);
    ostrstream line(text, sizeof text);
    // setw holds for the next item only: 4 becomes ...4, then 255 in hex gives ff, followed by the
    // 2.
    line << setw(4) << setfill('.') << half(8) << ' ' << hex << 255 << twice << L" wide" << ends;
    try {
        line << half(3);
    } catch (Error) {
        line.seekp(0);
    }
    istrstream words("12 three");
    int number;
    // Four places hold three letters and the null, so three is cut to thr.
    words >> number >> word;
    Capitals capitals;
    ostream(&capitals).write("done\n", 4) << flush;
    printf("\n");
    return strcmp(text, "...4 ff2 wide") == 0 && number == 12 && strcmp(word, "thr") == 0 ? 0 : 1;
}
