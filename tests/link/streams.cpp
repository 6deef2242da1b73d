// The run time's C++ streams beside the standard library's, for texts of the class library too.
#include <fstream.h>
#include <iomanip.h>
#include <iostream>
#include <istring.hpp>
#include <sstream>
#include <strstream.h>

int main()
{
    IString name("Ada");
    strstream ours;
    std::stringstream theirs;
    ours << hex << 255 << L' ' << name << ends;
    theirs << std::hex << 255 << ' ' << name;
    cout << name << endl;
    std::cout << name << std::endl;
    bool same = theirs.str() == "ff Ada" && theirs.str() == ours.str();
    ours.rdbuf()->freeze(0);
    return same ? 0 : 1;
}
