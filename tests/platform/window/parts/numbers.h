// Ids that the test's sources share with its resources.
#pragma once
#include <stdint.h>

#define ID_MAIN 100
enum CommandId : uint32_t {
    ID_OPEN = ID_MAIN + 100,
    ID_AUTO,
    ID_FILE,
    ID_VIEW,
    ID_TABLE,
    ID_CHART
};
constexpr uint32_t ID_HELP = 300, ID_FAR = 0x12345;
