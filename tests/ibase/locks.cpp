/*
 * Checks that a resource lock keeps out other threads and processes but not the thread that holds
 * it. Since the holder may take the lock again, a test can't learn from its own thread whether it
 * is held. So isFree() tries it from a new thread, and the named lock is tried from a child
 * process that gets the key through its environment. With time-out 0 such an attempt fails at once
 * with an exception instead of waiting.
 */
#include "check.h"
#include "iexcept.hpp"
#include "ireslock.hpp"
#include "librarymessages.h"
#include <atomic>
#include <cstdlib>
#include <thread>
#include <unistd.h>
#include <vector>

// Whether another thread could take the lock now.
static bool isFree(IResource& resource)
{
    bool isTaken = false;
    std::thread([&] {
        try {
            IResourceLock lock(resource, 0);
        } catch (const IOutOfSystemResource& exception) {
            isTaken = exception.errorId() == LibraryMessage::lockNotFree;
        }
    }).join();
    return !isTaken;
}

TEST("a lock holds for its scope, and its thread may take it again")
{
    IPrivateResource resource;
    CHECK(isFree(resource));
    {
        IResourceLock outer(resource);
        {
            IResourceLock inner(resource, 0);
            inner.setLock();
            CHECK(!isFree(resource));
        }
        CHECK(!isFree(resource));
        // The extra setLock() on the inner lock leaves no hold behind: this single clearLock()
        // frees the resource, and the end of outer then has nothing left to give back.
        outer.clearLock();
        CHECK(isFree(resource));
    }
    CHECK(isFree(resource));
}

TEST("a lock gives back only what it took")
{
    IPrivateResource resource;
    IResourceLock held(resource);
    IResourceLock cleared(resource);
    cleared.clearLock();
    CHECK_THROWS(IAccessError, cleared.clearLock());
    CHECK(!isFree(resource));
}

TEST("a resource can be locked without a lock object")
{
    IPrivateResource resource;
    // No error on a resource that was never locked, whereas the surplus unlock() at the end, after
    // real use, throws.
    resource.unlock();
    resource.lock();
    resource.lock(0);
    resource.unlock();
    CHECK(!isFree(resource));
    resource.unlock();
    CHECK(isFree(resource));
    CHECK_THROWS(IAccessError, resource.unlock());

    resource.lock();
}

TEST("a time-out may be longer than 49 days")
{
    IPrivateResource resource;
    std::atomic<bool> isTaken = false;
    std::thread other([&] {
        IResourceLock lock(resource);
        isTaken = true;
        usleep(20'000);
    });
    while (!isTaken)
        std::this_thread::yield();
    // In milliseconds 2^32 is about 49.7 days. Cut to 32 bits it would be 0, and the attempt would
    // fail while the other thread still holds the lock for its 20 ms.
    IResourceLock lock(resource, 1L << 32);
    other.join();
}

TEST("one thread at a time")
{
    IPrivateResource resource;
    // Not atomic, so only the lock keeps additions from getting lost: 8 threads with 2000 rounds
    // each make 16000.
    long count = 0;
    std::vector<std::thread> threads;
    for (int number = 0; number < 8; ++number)
        threads.emplace_back([&] {
            for (int round = 0; round < 2000; ++round)
                if (round % 2) {
                    IResourceLock lock(resource);
                    ++count;
                } else {
                    resource.lock();
                    ++count;
                    resource.unlock();
                }
        });
    for (std::thread& thread : threads)
        thread.join();
    CHECK_EQUAL(count, 16000);
}

CHILD(triesSharedLock)
{
    ISharedResource resource(std::getenv("LOCK_KEY"));
    try {
        IResourceLock lock(resource, 0);
    } catch (const IOutOfSystemResource&) {
        return 1;
    }
    return 0;
}

TEST("a named lock is the same in every process")
{
    const IString key = "test\\" + IString(getpid()), variable = "LOCK_KEY=" + key;
    const char* const variables[] = {variable, nullptr};
    ISharedResource resource(key), again(key);
    CHECK_EQUAL(resource.name(), "\\SEM32\\" + key);
    // Shows that the child can take a free lock, so that the 1 below must come from the lock held
    // here.
    CHECK_EQUAL(check::run(triesSharedLock, "", variables).exitCode, 0);
    IResourceLock lock(resource);
    CHECK_EQUAL(check::run(triesSharedLock, "", variables).exitCode, 1);
    CHECK(!isFree(again));
}
