#pragma once

#include <functional>
#include <string>

namespace bench {

// Registers one row: our way beside the bare cost of the same work. Each function does the work once.
// The row prints both times and their ratio; a ratio above `limit` fails `make bench` (0: no limit).
// `prepare` is called before either and isn't timed.
void compare(const std::string& name, std::function<void()> ours, std::function<void()> bare,
             double limit = 0, std::function<void()> prepare = {});

// Registers a row that has no bare counterpart: its time, against a limit in milliseconds (0: none).
void measure(const std::string& name, std::function<void()> work, double limit_ms = 0);

// Registers a row of memory: what ours takes beside what it is measured against, and the most for their
// ratio.
void compare_bytes(const std::string& name, size_t ours, size_t bare, double limit = 0);
// All that the program has on its heap.
size_t heap_bytes();

// The same for work that can't be repeated, with the time that the caller took.
void report(const std::string& name, double ms, double limit_ms = 0);

// Keeps a result from being optimised away.
template <class T>
void keep(const T& value) {
    asm volatile("" : : "r,m"(value) : "memory");
}

// At file scope: `BENCHES { bench::compare(...); }` registers when the program starts.
struct Registrar {
    explicit Registrar(void (*fill)());
};

}  // namespace bench

#define BENCHES                                          \
    static void register_benches();                      \
    static bench::Registrar registrar(register_benches); \
    static void register_benches()
