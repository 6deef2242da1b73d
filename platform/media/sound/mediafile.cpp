/*
 * Opens media files as streams that own their handle, and writes new ones through a callback.
 */
#include "platform/media/sound/mediafile.h"
#include "platform/media/mediaservices.h"
#include "platform/services/filereplacement.h"
#include "platform/services/plainfiles.h"
#include <errno.h>
#include <fcntl.h>

uint32_t openMediaFile(const char* path, File& file, uint64_t& size)
{
    struct stat status;
    const int handle = openPlainFile(path, &status);
    file.reset(handle < 0 ? nullptr : fdopen(handle, "rb"));
    if (!file)
        return errno == ENOENT ? MEDIA_FILE_NOT_FOUND : MEDIA_FILE_DAMAGED;
    size = static_cast<uint64_t>(status.st_size);
    return MEDIA_OK;
}

uint32_t replaceFile(const char* path, const std::function<bool(FILE*)>& write)
{
    const bool isReplaced = writeFileAnew(path, 0666, [&](int handle) {
        // The stream gets a duplicate, since its fclose would otherwise close the handle that
        // writeFileAnew passed in.
        const File file(fdopen(fcntl(handle, F_DUPFD_CLOEXEC, 0), "wb"));
        // Flushing here shows a failed write, as on a full disk; the closer drops what fclose
        // answers.
        return file && write(file.get()) && fflush(file.get()) == 0;
    });
    return isReplaced ? MEDIA_OK : MEDIA_FILE_NOT_WRITTEN;
}
