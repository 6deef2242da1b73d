// Locks between threads and between processes. A thread may take the same lock again, and gives it
// back as often.
//
//   static IPrivateResource guard;
//   {
//       IResourceLock lock(guard);
//       std::puts("One thread at a time comes here.");
//   }
#pragma once
#include "istring.hpp"
#include "ivbase.hpp"
#include <atomic>
#include <memory>

class IResourceLock;

class IResource : public IVBase
{
public:
    IResource() = default;
    ~IResource() override;
    IResource(const IResource&) = delete;
    IResource& operator=(const IResource&) = delete;

    // Time-outs are milliseconds, -1 waits for ever.
    virtual void lock(long timeOut = -1);
    virtual void unlock();
    virtual unsigned long handle() const = 0;

protected:
    // Gives back what lock() took. Runs before the handle goes away.
    void releaseOwnLock();

private:
    std::atomic<IResourceLock*> ownLock = nullptr;
};

// Serves the threads of one process.
class IPrivateResource : public IResource
{
public:
    IPrivateResource();
    ~IPrivateResource() override;
    unsigned long handle() const override;

protected:
    explicit IPrivateResource(std::uint32_t mutexFlags);

private:
    std::uint32_t mutex = 0;
};

// All resources with the same key are one lock, in all processes of a user that run with the same
// version of the libraries; others don't keep each other out. When one dies with the lock, the next
// to ask for it hears of that once, as what it guards may be half changed. The lock is free then.
// Nobody hears of it when no other process had the resource at that time.
//
//   #include <iexcept.hpp>
//   #include <optional>
//   ISharedResource stock("stock");
//   std::optional<IResourceLock> lock;
//   while (!lock)
//       try {
//           lock.emplace(stock);
//       } catch (const IAccessError& error) {
//           if (error.errorId() != ISharedResource::ownerDied)
//               throw;
//       }
class ISharedResource : public IResource
{
public:
    static constexpr unsigned long ownerDied = 1036;

    explicit ISharedResource(const char* key);
    ~ISharedResource() override;
    unsigned long handle() const override;
    IString name() const;

private:
    friend class IObserverList;
    // Null when the system has no lock left.
    static std::unique_ptr<ISharedResource> openIfPossible(const char* key);
    ISharedResource(const IString& name, std::uint32_t mutex) : semaphoreName(name), mutex(mutex) {}

    IString semaphoreName;
    std::uint32_t mutex = 0;
};

// Holds a resource for a scope. A time-out throws an IOutOfSystemResource.
class IResourceLock : public IVBase
{
public:
    explicit IResourceLock(IResource& resource, long timeOut = -1);
    ~IResourceLock() override;
    IResourceLock(const IResourceLock&) = delete;
    IResourceLock& operator=(const IResourceLock&) = delete;

    virtual void setLock(long timeOut = -1);
    virtual void clearLock();

private:
    friend class IResource;
    enum Unlocked { unlocked };
    IResourceLock(IResource& resource, Unlocked) : resource(resource) {}
    void request(long timeOut) const;
    void release() const;

    IResource& resource;
    std::atomic<unsigned> timesTaken = 0;
};
