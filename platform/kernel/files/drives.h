// Drive letters. C: is the whole file tree of the host; ORVIK_DRIVES names others, as in
// "D=/mnt/data;E=/media/cdrom". Drive 1 is A.
#pragma once
#include "platform/kernel/base/futex.h"
#include "platform/kernel/files/names.h"
#include <stddef.h>

constexpr uint32_t BOOT_DRIVE = 3;

// Of a name that starts with a letter and a colon, else 0.
uint32_t driveOfName(const char* name);
// Behind the drive and the folders that a name tells.
const char* lastPartOf(const char* name);
// The drive whose directory a host path lies in, and where the path goes on below it.
uint32_t driveOfPath(const char* path, const char** rest);
uint32_t currentDrive();

// Turns drive letters and backslashes into a path of the host, without looking for the file. The
// name is a HostText already.
ReturnCode translateName(const char* name, char* path, size_t size);

// Guards the current directories of drives that are not current.
extern Lock leftDirectoriesLock;
