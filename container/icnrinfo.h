// The settings of a container as the window system keeps them.
#pragma once
#include "platform/controls/container.h"

struct ICnrInfo : ContainerInfo
{
    ICnrInfo() : ContainerInfo{.size = sizeof(ContainerInfo)} {}
};
