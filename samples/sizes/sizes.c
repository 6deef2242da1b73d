/* Tells how much the files in folders hold. What you see here: a C program on the run time that
   reads folders by the host's dirent.h, works on a thread, and speaks the user's language. */
#include <dirent.h>
#include <locale.h>
#include <nl_types.h>
#include <process.h>
#include <semaphore.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/stat.h>
#include <time.h>

enum { PROGRESS = 1, RESULT, UNREADABLE, USAGE }; /* as numbered in de.txt */

static nl_catd texts;
static sem_t isDone;
static _Atomic long files, bytes, unreadable;

static const char* text(int number, const char* english)
{
    return catgets(texts, 1, number, english);
}

static void look(const char* folder)
{
    DIR* const entries = opendir(folder);
    if (!entries) {
        fprintf(stderr, text(UNREADABLE, "%s can't be read.\n"), folder);
        ++unreadable;
        return;
    }
    for (struct dirent* entry; (entry = readdir(entries));) {
        if (!strcmp(entry->d_name, ".") || !strcmp(entry->d_name, ".."))
            continue;
        char* const path = malloc(strlen(folder) + strlen(entry->d_name) + 2);
        sprintf(path, "%s/%s", folder, entry->d_name);
        struct stat file;
        if (entry->d_type == DT_DIR)
            look(path);
        else if (entry->d_type == DT_REG && _stat(path, &file) == 0) {
            ++files;
            bytes += file.st_size;
        }
        free(path);
    }
    closedir(entries);
}

static void work(void* folder)
{
    look(folder);
    sem_post(&isDone);
}

int main(int count, char** arguments)
{
    setlocale(LC_ALL, "");
    setlocale(LC_CTYPE, "C.UTF-8"); /* texts are UTF-8 in every language */
    if (!getenv("NLSPATH"))
        _putenv("NLSPATH=" CATALOGUES);
    texts = catopen("sizes.cat", NL_CAT_LOCALE);
    if (count != 2) {
        fprintf(stderr, text(USAGE, "Name a folder.\n"));
        return 2;
    }

    sem_init(&isDone, 0, 0);
    if (_beginthread(work, NULL, 1 << 20, arguments[1]) == -1) {
        perror("sizes");
        return 1;
    }
    struct timespec next = {time(NULL) + 1, 0};
    for (; sem_timedwait(&isDone, &next) != 0; ++next.tv_sec)
        printf(text(PROGRESS, "%ld files so far\n"), files);
    printf(text(RESULT, "%ld files hold %ld KB.\n"), files, bytes / 1024);
    return unreadable > 0;
}
