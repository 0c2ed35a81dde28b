#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <string_view>

#include "platform/files/files.h"

namespace support {
class Program;
}

namespace fuzz {

using Bytes = std::string_view;
using Inputs = std::map<std::string, std::string>;  // by name

// One kind of input from outside, and what the program does with it. What is accepted is used as a person
// would. `choice` follows from the bytes: it says which part of all that is done this time.
struct Reader {
    const char* name;
    void (*read)(Bytes input, unsigned choice);
    Inputs (*seeds)();  // what the program itself writes
    // Answers a changed input. Without it bytes change anywhere.
    std::string (*change)(Bytes input, unsigned seed) = nullptr;
};

// Registers readers from the file that holds them:
//
//     const Readers kReaders{{"clips", paste_clip, clips}};
class Readers {
public:
    Readers(std::initializer_list<Reader> readers);
};

// The program that all of them run in.
support::Program& program();
// How many alerts it has shown since the input came.
size_t alerts_shown();

// A file of this name for the input at hand.
platform::FilePath place(const char* name);
platform::FilePath write_file(const char* name, Bytes bytes);
std::string bytes_of(const platform::FilePath& path);

}  // namespace fuzz
