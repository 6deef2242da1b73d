// What we drag, as programs of other toolkits get it. They may ask from any thread, also for a
// while after the drop; the items stay until then.
#pragma once
#include "platform/services/drag.h"
#include <memory>
#include <optional>
#include <string>
#include <vector>

class DragOffer
{
public:
    DragOffer(DragInfo& info, std::shared_ptr<const DragUnderWay> underWay);

    std::vector<std::string> formats() const; // none: only our own programs can take it
    std::optional<std::string> data(const std::string& format) const;
    bool allows(uint16_t operation) const;
    uint16_t operationFor(uint16_t wanted) const; // of copy, move and link; 0: none of them
    // After a drop: tells the source what the target did; 0: nothing.
    void end(uint16_t operation);

private:
    enum Form { NOTHING, NAME, CONTENTS }; // how a text is fetched
    struct Thing
    {
        DragItem* item;
        std::string file;
        Form text;
    };
    std::string textOf(const Thing& thing) const;

    DragInfo& info;
    const std::shared_ptr<const DragUnderWay> underWay;
    std::vector<Thing> things;
};
