#include "platform/graphics/fonts/shaping.h"
#include "platform/kernel/modulenames.h"
#include "platform/kernel/modules.h"

namespace graphics {

ShapeWord* shapingServices()
{
    static ShapeWord* const only = [] {
        ModuleHandle module = 0;
        void* address = nullptr;
        if (!DosLoadModule(nullptr, 0, SHAPING_SERVICES, &module))
            DosQueryProcAddr(module, 0, "shapeWord", &address);
        return reinterpret_cast<ShapeWord*>(address);
    }();
    return only;
}

}
