#include "platform/kernel/threads/interruptedcode.h"
#include <cerrno>
#include <cstdint>
#include <cstring>
#include <dlfcn.h>
#include <link.h>
#include <unwind.h>

static constexpr uint8_t hostCall[] = {0x0F, 0x05}; // the instruction

static const char* fileOf(const void* code)
{
    dl_find_object module;
    return _dl_find_object(const_cast<void*>(code), &module) ? nullptr
                                                             : module.dlfo_link_map->l_name;
}

static bool startsWith(const char* text, const char* start, size_t length)
{
    return strncmp(text, start, length) == 0;
}

// The host's libraries, and those that lie beside this one, may hold locks that everybody needs.
// The program itself has no name here, and what the host maps into every process has no folder.
bool isProgramCode(const void* code)
{
    const char* file = fileOf(code);
    const char* ours = fileOf(reinterpret_cast<void*>(isProgramCode));
    if (!file || !ours || (*file && !strchr(file, '/')))
        return false;
    const char* lastSlash = strrchr(ours, '/');
    bool isBesideOurs = lastSlash && startsWith(file, ours, lastSlash - ours + 1);
    return !isBesideOurs && !startsWith(file, "/lib", 4) && !startsWith(file, "/usr/lib", 8);
}

bool hasEndedHostCall(const ucontext_t& place)
{
    const auto* code = static_cast<const uint8_t*>(codeAt(place));
    return place.uc_mcontext.gregs[REG_RAX] == -EINTR &&
           memcmp(code - sizeof hostCall, hostCall, sizeof hostCall) == 0;
}

static bool isBeforeHostCall(const ucontext_t& place)
{
    return memcmp(codeAt(place), hostCall, sizeof hostCall) == 0;
}

bool isWaitingInHost(const ucontext_t& place)
{
    return hasEndedHostCall(place) || isBeforeHostCall(place);
}

void endHostCall(ucontext_t& place)
{
    if (!isBeforeHostCall(place))
        return;
    place.uc_mcontext.gregs[REG_RIP] += sizeof hostCall;
    place.uc_mcontext.gregs[REG_RAX] = -EINTR;
}

// The way from the interrupted function out of its module.
struct WayOut
{
    const void* start;
    const char* file;
    bool hasBegun;
    const void* end;
};

// The frames of the handler that asks come first.
static _Unwind_Reason_Code followWayOut(_Unwind_Context* frame, void* data)
{
    WayOut& way = *static_cast<WayOut*>(data);
    const auto* code = reinterpret_cast<const void*>(_Unwind_GetIP(frame));
    way.hasBegun = way.hasBegun || code == way.start;
    if (!way.hasBegun || fileOf(code) == way.file)
        return _URC_NO_REASON;
    way.end = code;
    return _URC_NORMAL_STOP;
}

bool isCalledByProgram(const ucontext_t& place)
{
    const void* start = codeAt(place);
    WayOut way = {start, fileOf(start), false, nullptr};
    _Unwind_Backtrace(followWayOut, &way);
    return way.end && isProgramCode(way.end);
}
