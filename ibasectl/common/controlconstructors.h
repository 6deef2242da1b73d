#pragma once
#include "require.h"

// The name by which logs know the constructor that makes a control's window, too.
#define CONSTRUCTOR_OF(Class)                                                                      \
#Class "::" #Class "(unsigned long,IWindow*,IWindow*,const IRectangle&,const Style&)"
