/*
 * Compiles a HELPTABLE: for FRAME 10 PANEL 20 { 11 21 } it writes 10, 20, the item count 1, then
 * 11 and 21, with the number of frames in front.
 */
#include "compile.h"
#include "writer.h"

std::string compileHelpTable(Script& script)
{
    Writer frames;
    int frameCount = 0;
    for (script.expect("{"); script.inBlock(); ++frameCount) {
        script.expect("FRAME");
        const uint16_t frame = script.id();
        script.expect("PANEL");
        const uint16_t general = script.id();

        // The count precedes the pairs, so they wait here until the brace closes.
        Writer items;
        int itemCount = 0;
        for (script.expect("{"); script.inBlock(); ++itemCount) {
            items.put16(script.id());
            items.put16(script.id());
        }
        for (const int value : {int{frame}, int{general}, itemCount})
            frames.put16(value);
        frames.putBytes(items.bytes());
    }
    Writer table;
    table.put16(frameCount);
    table.putBytes(frames.bytes());
    return table.bytes();
}
