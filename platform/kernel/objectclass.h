/* Classes that describe themselves to whoever handles their objects. Each object begins with the
   address of its class:

     struct Wheel { struct QOMObject object; int size; };
     const struct QOMClass wheelClass = {sizeof(struct Wheel), 8}; */
#ifndef ORVIK_OBJECTCLASS_H
#define ORVIK_OBJECTCLASS_H
#include <stddef.h>

struct QOMClass;

struct QOMObject
{
    const struct QOMClass* type;
};

/* An object that lies within another. */
struct QOMPart
{
    const struct QOMClass* type;
    size_t offset;
};

struct QOMClass
{
    size_t size;
    size_t alignment;
    const struct QOMPart* parts; /* null, or ended by one without a class */
    /* Gives a new object its first values, after its parts. Null leaves them 0. */
    void (*initialise)(struct QOMObject* object);
};

#endif
