#pragma once

#include <cstdarg>
#include <cstddef>

// printf into a buffer of `size` bytes: always ended by a NUL, cut between two characters. Answers the length
// that the whole text would have.
int esprintf(char* text, size_t size, const char* format, ...) __attribute__((format(printf, 3, 4)));
int evsprintf(char* text, size_t size, const char* format, va_list arguments)
    __attribute__((format(printf, 3, 0)));

// A decimal number with at most `precision` places and no zeros at the end: 2.50 is 2.5, 3.0 is 3.
char* eftoa(double value, char* text, int size, int precision);
