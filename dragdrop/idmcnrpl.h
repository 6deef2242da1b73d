// Where things are in a container. Points are those of icons: in its workspace, counted as the
// program counts.
#pragma once
#include "irect.hpp"

class ICnrCtl;
class ICnrObj;

IPoint workspacePoint(const ICnrCtl& container, const IPoint& onDesktop);
// In the window system's own coordinates. Empty when it isn't in sight.
IRectangle iconPlace(const ICnrCtl& container, const ICnrObj& object);
void moveIcon(const ICnrCtl& container, const ICnrObj& object, const IPoint& place);
