// The object of a class that serves unless the program sets another one, which stays the program's.
#pragma once

template <class Object>
class IDMDefault
{
public:
    static Object* get()
    {
        static auto& own = *new Object;
        return current ? current : current = &own;
    }
    static Object* set(Object* object) { return current = object; }

private:
    static inline constinit Object* current = nullptr;
};
