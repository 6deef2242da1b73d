// All there is for tests. Needs no host headers, so it serves the run time's sources too.
//
//   TEST("a name that says what holds") { CHECK(ready()); CHECK_EQUAL(sum(2, 2), 4); }
//
//   CHILD(crashes) { return *static_cast<volatile int*>(nullptr); }
//   TEST("a crash ends by its signal") { CHECK_EQUAL(check::run(crashes).signal, 11); }
#pragma once
#include <stddef.h>
#include <type_traits>

namespace check {

// A node that links itself in when constructed and is never taken out, so it and its name must
// last as long as the program. TEST makes it static for that.
struct Test
{
    Test(const char* name, void (*body)());
    const char* name;
    void (*body)();
    Test* next;
};

// A piece of code that runs as the main function of a process of its own.
using ChildBody = int (*)();
// The name goes to the new process as an argument and is looked up there, so it should be unique:
// the first match runs.
struct Child
{
    Child(const char* name, ChildBody body);
    const char* name;
    ChildBody body;
    Child* next;
};

// How a child process ended and what it wrote.
struct Ending
{
    Ending() = default;
    // Declaring the move removes the copy, so the two texts have a single owner.
    Ending(Ending&& other);
    ~Ending();
    bool wrote(const char* text) const;
    int exitCode = -1; // -1 when a signal ended it
    int signal = 0;
    // Both texts are null until run fills them and are freed by the destructor; wrote needs them
    // filled. They end at the first zero byte the child wrote.
    char* output = nullptr;
    char* errors = nullptr;
};

// Variables are "NAME=value" texts added to the child's environment, the last one null.
Ending run(ChildBody child, const char* input = "", const char* const* variables = nullptr);

// Names the row of a table in whatever fails while it lives.
class Case
{
public:
    // Make it a named local: a temporary would end, and take its label back, at the semicolon. A
    // label beyond 119 characters is cut.
    explicit Case(const char* label);
    explicit Case(long number);
    ~Case();

private:
    char previous[120];
};

// The text of a value in a failure message.
class Shown
{
public:
    template <class T>
    explicit Shown(const T& value)
    {
        // The order of the branches matters. A bool is integral too and would show as 1 or 0, and
        // a char pointer must be met as text before the pointer branch would show its address.
        if constexpr (std::is_same_v<T, bool>)
            put(value ? "true" : "false");
        else if constexpr (std::is_enum_v<T>)
            put(static_cast<long long>(value));
        else if constexpr (std::is_integral_v<T> && std::is_signed_v<T>)
            put(static_cast<long long>(value));
        else if constexpr (std::is_integral_v<T>)
            put(static_cast<unsigned long long>(value));
        else if constexpr (std::is_floating_point_v<T>)
            put(static_cast<double>(value));
        else if constexpr (std::is_convertible_v<const T&, const char*>)
            put(static_cast<const char*>(value));
        else if constexpr (requires { value.c_str(); })
            put(value.c_str());
        else if constexpr (std::is_pointer_v<T>)
            put(reinterpret_cast<const void*>(value));
        else
            put("(an object)");
    }
    // Points into this object, so it holds only as long as the Shown does. In checkEqual the
    // temporaries live until fail has returned.
    const char* text() const { return buffer; }

private:
    void put(const char* value);
    void put(long long value);
    void put(unsigned long long value);
    void put(double value);
    void put(const void* value);
    // A longer text is cut to 999 characters, the opening quote included.
    char buffer[1000];
};

bool sameText(const char* one, const char* other);
void fail(const char* file, int line, const char* what, const char* actual = nullptr,
          const char* expected = nullptr);

template <class T>
constexpr bool isWhole = std::is_integral_v<T> || std::is_enum_v<T>;

template <class A, class B>
bool same(const A& a, const B& b)
{
    using DecayedA = std::decay_t<A>;
    using DecayedB = std::decay_t<B>;
    // 128 bits hold each signed and unsigned 64-bit value, so -1 and 18446744073709551615 differ
    // here, while a plain == would convert one and call them equal. Scoped enums can be compared
    // with numbers this way.
    if constexpr (isWhole<A> && isWhole<B>)
        return static_cast<__int128>(a) == static_cast<__int128>(b);
    else if constexpr (std::is_pointer_v<DecayedA> && std::is_pointer_v<DecayedB> &&
                       std::is_convertible_v<const A&, const char*> &&
                       std::is_convertible_v<const B&, const char*>)
        return sameText(a, b);
    else
        return a == b;
}

// As a function it evaluates both expressions once, and it builds the texts only after a mismatch.
template <class A, class B>
void checkEqual(const A& actual, const B& expected, const char* what, const char* file, int line)
{
    if (!same(actual, expected))
        fail(file, line, what, Shown(actual).text(), Shown(expected).text());
}
}

#define CHECK_JOIN2(a, b) a##b
// The extra step expands __LINE__ before ## joins it; joined directly, the name would be
// checkTest__LINE__ each time.
#define CHECK_JOIN(a, b) CHECK_JOIN2(a, b)

#define TEST(name) CHECK_TEST(name, CHECK_JOIN(checkTest, __LINE__))
// Ends in a function head, so the braces after TEST become the body. The name comes from the line,
// so two tests cannot share one.
#define CHECK_TEST(name, function)                                                                 \
    static void function();                                                                        \
    static check::Test CHECK_JOIN(function, Entry)(name, function);                                \
    static void function()

// The name serves as function, as text for the command line and, with Entry added, as the list
// node.
#define CHILD(name)                                                                                \
    static int name();                                                                             \
    static check::Child name##Entry(#name, name);                                                  \
    static int name()

// The loop makes it one statement that is fit for an if with else. A failure is counted and the
// test goes on.
#define CHECK(condition)                                                                           \
    do {                                                                                           \
        if (!(condition))                                                                          \
            check::fail(__FILE__, __LINE__, #condition);                                           \
    } while (0)

#define CHECK_EQUAL(actual, expected)                                                              \
    check::checkEqual(actual, expected, #actual, __FILE__, __LINE__)

// Catches derived types as well. An exception of another type passes through, ends the test and is
// reported by runTest.
#define CHECK_THROWS(type, expression)                                                             \
    do {                                                                                           \
        bool checkThrown = false;                                                                  \
        try {                                                                                      \
            (void)(expression);                                                                    \
        } catch (const type&) {                                                                    \
            checkThrown = true;                                                                    \
        }                                                                                          \
        if (!checkThrown)                                                                          \
            check::fail(__FILE__, __LINE__, #expression " throws " #type);                         \
    } while (0)
