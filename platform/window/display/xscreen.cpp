// The screen: its monitors, the room that panels leave on them, and its resolution.
#include "platform/window/display/xreply.h"
#include "platform/window/display/xwindow.h"
#include <algorithm>
#include <stdlib.h>
#include <xcb/randr.h>

// The user's main one is the first.
std::vector<PelRect> XHost::askMonitors()
{
    const auto monitors = has(xcb_randr_id)
                              ? answerOf(xcb_randr_get_monitors_reply, connection,
                                         xcb_randr_get_monitors(connection, root->root, true))
                              : nullptr;
    if (!monitors || !monitors->nMonitors)
        return {area()};
    std::vector<PelRect> areas;
    for (auto m = xcb_randr_get_monitors_monitors_iterator(monitors.get()); m.rem;
         xcb_randr_monitor_info_next(&m))
        areas.insert(m.data->primary ? areas.begin() : areas.end(),
                     {m.data->x, toHost(m.data->y + m.data->height), m.data->x + m.data->width,
                      toHost(m.data->y)});
    return areas;
}

bool XHost::isMonitor(const PelRect& place) const { return std::ranges::count(monitors, place); }

// Panels leave so much of all monitors together. A monitor wholly outside was not counted.
std::vector<PelRect> XHost::leavePanels(std::vector<PelRect> areas)
{
    const auto free = property(root->root, atoms[XA_NET_WORKAREA], XCB_ATOM_CARDINAL);
    if (free.size() >= 4) {
        constexpr uint32_t largest = INT16_MAX; // as places are in the X protocol
        const auto value = [&](size_t i) {
            return static_cast<int32_t>(std::min<uint32_t>(free[i], largest));
        };
        const int32_t x = value(0), y = value(1), width = value(2), height = value(3);
        for (PelRect& area : areas) {
            const PelRect rest = intersect(area, {x, toHost(y + height), x + width, toHost(y)});
            if (!isEmpty(rest))
                area = rest;
        }
    }
    return areas;
}

// 0 inside.
static int64_t distance(const PelRect& area, PelPoint point)
{
    const int64_t x = std::max({area.left - point.x, point.x - area.right + 1, 0});
    const int64_t y = std::max({area.bottom - point.y, point.y - area.top + 1, 0});
    return x * x + y * y;
}

PelRect XHost::workArea(const PelRect& where)
{
    const PelPoint middle{(where.left + where.right) / 2, (where.bottom + where.top) / 2};
    return *std::ranges::min_element(workAreas, {},
                                     [=](const PelRect& area) { return distance(area, middle); });
}

void XHost::updateWorkAreas()
{
    std::vector<PelRect> found = askMonitors(), areas = leavePanels(found);
    {
        CoreLock lock(coreMutex);
        monitors = std::move(found);
        workAreas = std::move(areas);
        for (const auto& [id, window] : windows) // managers don't tell of all that they move then
            moved.insert(id);
    }
    for (const WindowHandle window : spreadMaximized())
        queueInput({.kind = InputEvent::placed, .topLevel = window});
}

// Maximized windows fill the room that there is now.
std::vector<WindowHandle> XHost::spreadMaximized()
{
    std::vector<WindowHandle> changed;
    CoreLock lock(coreMutex);
    for (const auto& [id, window] : windows) {
        const Window* frame = findWindow(window->window);
        const PelRect room = workArea(window->where);
        if (frame && frame->has(WS_MAXIMIZED) && !window->isAt(room)) {
            window->place(room);
            changed.push_back(window->window);
        }
    }
    return changed;
}

int32_t XHost::resolution()
{
    constexpr uint32_t longest = 0x4000;
    constexpr int32_t usual = 96, largest = 1000;
    auto found = answerOf(xcb_get_property_reply, connection,
                          xcb_get_property(connection, false, root->root, XCB_ATOM_RESOURCE_MANAGER,
                                           XCB_ATOM_STRING, 0, longest));
    if (!found)
        return usual;
    const std::string settings(static_cast<char*>(xcb_get_property_value(found.get())),
                               static_cast<size_t>(xcb_get_property_value_length(found.get())));
    constexpr char name[] = "Xft.dpi:";
    const size_t at = settings.find(name);
    const int32_t dots = at == std::string::npos ? 0 : atoi(&settings[at + sizeof name - 1]);
    return dots > 0 ? std::min(dots, largest) : usual;
}
