/*
 * Checks that a counted object lives exactly as long as something uses it, with calls by hand,
 * through references and across threads. Counted keeps the number of its living objects in a plain
 * integer, which works because objects are made and destroyed on the main thread only.
 */
#include "check.h"
#include "iexcept.hpp"
#include "irefcnt.hpp"
#include "librarymessages.h"
#include <thread>
#include <vector>

static int living = 0;

class Counted : public IRefCounted
{
public:
    Counted() { ++living; }
    int value = 7;

private:
    // Private, so that code outside can't delete an object; it goes through the virtual destructor
    // of its base when the count runs out.
    ~Counted() override { --living; }
};

TEST("an object ends with its last use")
{
    // A new object already counts one use, so it takes two removeRef() calls after one addRef() to
    // end it.
    auto* object = new Counted;
    object->addRef();
    object->removeRef();
    CHECK_EQUAL(living, 1);
    object->removeRef();
    CHECK_EQUAL(living, 0);

    IReference<Counted> first(new Counted), second;
    second = first;
    first = IReference<Counted>();
    CHECK_EQUAL(living, 1);
    CHECK_EQUAL(second->value + (*second).value, 14);
    // The only reference left: releasing the old object before taking the new one would destroy it
    // here.
    second = second;
    {
        const IReference<IRefCounted> asBase = second;
        second = nullptr;
        CHECK_EQUAL(living, 1);
    }
    CHECK_EQUAL(living, 0);
}

TEST("an empty reference is an error that names its class")
{
    IReference<Counted> empty;
    CHECK(!empty);
    try {
        empty->value = 1;
        CHECK(!"thrown");
    } catch (const IInvalidRequest& exception) {
        CHECK_EQUAL(exception.errorId(), LibraryMessage::emptyReference);
        CHECK_EQUAL(exception.locationAtIndex(0)->functionName(),
                    "IReference<Counted>::operator->() const");
    }
    CHECK_THROWS(IInvalidRequest, (*empty).value);
}

TEST("threads share references")
{
    IReference<Counted> shared(new Counted);
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([shared] {
            for (int round = 0; round < 5000; ++round)
                IReference<Counted> copy(shared);
        });
    for (std::thread& thread : threads)
        thread.join();
    threads.clear();
    CHECK_EQUAL(living, 1);
    shared = nullptr;
    CHECK_EQUAL(living, 0);
    CHECK(IReferenceCounter::numberOfProcessors() > 0);
}
