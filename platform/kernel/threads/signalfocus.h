#pragma once

// While this lives, a child of the process has the signal focus: what is typed to interrupt it is
// not meant for its parent, although the host sends it to both.
struct FocusOfChild
{
    FocusOfChild();
    ~FocusOfChild();
};
