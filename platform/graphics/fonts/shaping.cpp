#include "platform/graphics/fonts/shaping.h"
#include "platform/kernel/modulenames.h"

namespace graphics {

ShapeWord* shapingServices()
{
    static auto* const only =
        reinterpret_cast<ShapeWord*>(findService(SHAPING_SERVICES, "shapeWord"));
    return only;
}

}
