#include "platform/kernel/threads/interruptedcode.h"
#include "platform/kernel/programs/module.h"
#include <cerrno>
#include <cstdint>
#include <cstring>
#include <dlfcn.h>
#include <string_view>
#include <unwind.h>

static constexpr uint8_t hostCall[] = {0x0F, 0x05}; // the instruction

static const link_map* moduleOf(const void* code)
{
    dl_find_object module;
    return _dl_find_object(const_cast<void*>(code), &module) ? nullptr : module.dlfo_link_map;
}

static bool usesOurs(const link_map& module)
{
    const char* names = nullptr;
    for (const ElfW(Dyn)* entry = module.l_ld; entry->d_tag != DT_NULL; ++entry)
        if (entry->d_tag == DT_STRTAB)
            names = reinterpret_cast<const char*>(entry->d_un.d_ptr);
    for (const ElfW(Dyn)* entry = module.l_ld; entry->d_tag != DT_NULL; ++entry)
        if (entry->d_tag == DT_NEEDED && isOurs(names + entry->d_un.d_val))
            return true;
    return false;
}

// The host's libraries, ours, and others beside ours may hold locks that everybody needs. Those of
// the program may lie among them, and are known by their use of ours. The program itself has no
// name here, and what the host maps into every process has no folder.
bool isProgramCode(const void* code)
{
    const link_map* module = moduleOf(code);
    const link_map* self = moduleOf(reinterpret_cast<void*>(isProgramCode));
    if (!module || !self)
        return false;
    const std::string_view file = module->l_name, ownFile = self->l_name;
    if (file.find('/') == file.npos)
        return file.empty();
    const std::string_view folder = ownFile.substr(0, ownFile.rfind('/') + 1);
    const bool isBesideOurs = !folder.empty() && file.starts_with(folder);
    if (isBesideOurs && isOurs(file.substr(folder.size())))
        return false;
    const bool isAmongHosts = file.starts_with("/lib") || file.starts_with("/usr/lib");
    return (!isBesideOurs && !isAmongHosts) || usesOurs(*module);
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
    const link_map* module;
    bool hasBegun;
    const void* end;
};

// The frames of the handler that asks come first.
static _Unwind_Reason_Code followWayOut(_Unwind_Context* frame, void* data)
{
    WayOut& way = *static_cast<WayOut*>(data);
    const auto* code = reinterpret_cast<const void*>(_Unwind_GetIP(frame));
    way.hasBegun = way.hasBegun || code == way.start;
    if (!way.hasBegun || moduleOf(code) == way.module)
        return _URC_NO_REASON;
    way.end = code;
    return _URC_NORMAL_STOP;
}

bool isCalledByProgram(const ucontext_t& place)
{
    const void* start = codeAt(place);
    WayOut way = {start, moduleOf(start), false, nullptr};
    _Unwind_Backtrace(followWayOut, &way);
    return way.end && isProgramCode(way.end);
}
