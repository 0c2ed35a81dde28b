#pragma once

// Helpers for developers; nothing here shows anything to a person.

// Appends a text to a file of this name in the folder for logs. Nothing happens when it can't be opened.
void TmxDebugStringFile(const char* name, const char* format, ...) __attribute__((format(printf, 2, 3)));

// Whether CallTmxDebugger stops the program.
extern bool debugOn;

// Marks a place that should never be reached: stops there in the debugger while debugOn is set.
void CallTmxDebugger(const char* source, unsigned line);
