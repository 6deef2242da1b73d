/*
 * Turns raw storage into QOM objects and ends them again, with a Cart that holds two Wheels as the
 * example. Class tables give size, alignment, parts and an initializer, and the run time works
 * from these tables alone when it builds arrays, lays out members behind an owner or walks through
 * nested objects.
 */
#include "check.h"
#include "platform/kernel/objectclass.h"
#include <qom.h>
#include <stdint.h>

struct Wheel
{
    // Has to come first, because the initializer casts the QOMObject pointer straight to a Wheel.
    QOMObject object;
    int size;
};
static const QOMClass wheelClass = {sizeof(Wheel), alignof(Wheel), nullptr, [](QOMObject* object) {
                                        reinterpret_cast<Wheel*>(object)->size = 28;
                                    }};

struct Cart
{
    QOMObject object;
    Wheel left, right;
};
// Says where in a Cart each part lies; the entry without a class ends the table.
static const QOMPart cartParts[] = {
    {&wheelClass, offsetof(Cart, left)}, {&wheelClass, offsetof(Cart, right)}, {nullptr, 0}};
static const QOMClass cartClass = {sizeof(Cart), alignof(Cart), cartParts, nullptr};

static int constructed, destructed;
static void construct(void* element)
{
    // The 28 comes from the wheel's initializer, so finding it here shows that the parts were set
    // up before the constructor ran.
    CHECK_EQUAL(static_cast<Cart*>(element)->left.size, 28);
    // The third element fails, which leaves two finished ones to be destructed.
    if (++constructed == 3)
        throw 3;
}
static void destruct(void*, int, int) { ++destructed; }

TEST("elements of an array are objects before they are constructed")
{
    alignas(Cart) char room[sizeof(size_t) + 4 * sizeof(Cart)];
    constructed = destructed = 0;
    CHECK_THROWS(int, __vec__new__qom(room, 4, sizeof(Cart), construct, destruct, &cartClass));
    CHECK_EQUAL(destructed, 2);
    // constructed already stands at 3, so these four calls count from 4 to 7 and none throws.
    auto* carts = static_cast<Cart*>(
        __vec__new__place__qom(room, 4, sizeof(Cart), construct, destruct, &cartClass));
    CHECK(static_cast<void*>(carts) == room);
    CHECK(carts[3].object.type == &cartClass && carts[3].right.object.type == &wheelClass);
}

TEST("members are laid out once, and found through pointers")
{
    struct Owner
    {
        char first;
        Wheel* wheels;
        Cart* cart;
    };
    __QOMMember members[] = {{&wheelClass, 0, offsetof(Owner, wheels), 3},
                             {&cartClass, 0, offsetof(Owner, cart), 1},
                             {nullptr, 0, 0, 0}};
    // The odd byte forces rounding: Owner takes 24 bytes, so the objects may start at 25 and move
    // to 32, which is sizeof(Owner) + 8.
    __QOMLayout layout = {sizeof(Owner) + 1, 1, false};
    // The second round must change nothing, or the size would count the objects twice.
    for (int i = 0; i < 2; ++i)
        __compute_embedded(members, &layout);
    CHECK_EQUAL(layout.alignment, alignof(Cart));
    CHECK_EQUAL(layout.size, sizeof(Owner) + 8 + 3 * sizeof(Wheel) + sizeof(Cart));

    alignas(Cart) char room[200];
    auto* owner = reinterpret_cast<Owner*>(room);
    __setup_embedded(owner, members);
    CHECK(reinterpret_cast<char*>(owner->wheels) == room + sizeof(Owner) + 8);
    CHECK(reinterpret_cast<char*>(owner->cart) == reinterpret_cast<char*>(owner->wheels + 3));
}

TEST("objects within others end once each, and what is no object ends the walk")
{
    static int wheels;
    auto end = [](QOMObject* object) { wheels += object->type == &wheelClass; };
    Cart* cart = new (&cartClass) Cart();
    __vec__new__place__qom(
        cart, 1, sizeof(Cart), [](void*) {}, nullptr, &cartClass);
    __destruct_embedded(&cart->object, end);
    CHECK_EQUAL(wheels, 2);
    // Without a type the left wheel is no object. The count staying at 2 shows that the right
    // wheel is not ended either, though its type is not cleared here.
    cart->left.object.type = nullptr;
    __destruct_embedded(&cart->object, end);
    CHECK_EQUAL(wheels, 2);

    static size_t deletedSize;
    void (*release)(QOMObject*, size_t) = [](QOMObject* object, size_t size) {
        deletedSize = size;
        operator delete(object, &cartClass);
    };
    // The function travels under a general pointer type and has to be called as what it is, with
    // the object and its size.
    __deleteQomObject(&cart->object, reinterpret_cast<void (*)()>(release), false);
    CHECK_EQUAL(deletedSize, sizeof(Cart));
}
