// What a program of another toolkit drags over our windows, which hear of it as of any other drag.
// It belongs to a thread with a queue of its own, where a window speaks for the source.
#pragma once
#include "platform/services/dragcourse.h"
#include <mutex>
#include <optional>
#include <string>
#include <vector>

class DragVisit
{
public:
    // Without files it is a text. Either may be empty.
    DragVisit(const std::string& uriList, const std::string& text);
    ~DragVisit(); // leaves, unless it was dropped
    DragVisit(const DragVisit&) = delete;

    // The operation that a drop would do there; 0: none. That may be a copy, whatever is wanted.
    uint16_t moveTo(WindowHandle topLevel, PelPoint pointer, uint16_t wanted);
    // Returns when the target has dealt with it: the operation that was done, 0 if it failed.
    uint16_t drop();
    bool isText() const { return !things.empty() && things[0].folder.empty(); }

private:
    struct Thing
    {
        std::string types, renderings, folder, name, text;
    };
    void addFiles(const std::vector<std::string>& files);
    void addText(const std::string& text);
    void offer();
    Thing* find(MessageWord id);
    MessageWord handle(uint32_t message, MessageWord p1, MessageWord p2);
    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2);

    std::vector<Thing> things;
    WindowHandle source = 0;
    DragInfo* info = nullptr;
    std::unique_lock<std::mutex> turn; // until our windows have heard all but the drop's result
    std::optional<DragCourse> course;
    uint16_t agreed = 0;
    size_t taken = 0;     // things
    bool isNamed = false; // a file went into a text, so it has to stay where it is
};
