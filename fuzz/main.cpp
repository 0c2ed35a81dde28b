// Damages what the program reads, and keeps each input that reaches code which none reached before. It stops
// at the first fault: a crash, a check that fails, two minutes without an end, or a runaway use of memory.
//
//     build/fuzz/fuzz                         the names of all readers
//     build/fuzz/fuzz READER seeds FOLDER     writes what to begin with
//     build/fuzz/fuzz READER FOLDER           goes on from there, with the options of clang's fuzzer
//     build/fuzz/fuzz READER FILE             reads one input again
#include <unistd.h>
#include <zlib.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "engine/transcription/midi_files/options.h"
#include "fuzz/reader.h"
#include "platform/application.h"
#include "platform/windows/alerts.h"
#include "support/no_devices.h"
#include "support/program.h"

extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t max_size);
extern "C" const char* __asan_default_options() { return "detect_leaks=0"; }
extern "C" const char* __ubsan_default_options() { return "print_stacktrace=1"; }

namespace fuzz {

static std::map<std::string, Reader>& readers() {
    static std::map<std::string, Reader> all;
    return all;
}
static const Reader* reader;

// They live until the process ends.
static support::Program* running_program;
static platform::AlertRecorder* alerts;

Readers::Readers(std::initializer_list<Reader> added) {
    for (const Reader& each : added) readers()[each.name] = each;
}

support::Program& program() { return *running_program; }
size_t alerts_shown() { return alerts->alerts.size(); }

platform::FilePath place(const char* name) { return platform::temporary_folder() / name; }
platform::FilePath write_file(const char* name, Bytes bytes) {
    platform::replace_file(place(name), bytes);
    return place(name);
}
std::string bytes_of(const platform::FilePath& path) {
    std::string bytes;
    platform::read_file(path, bytes);
    return bytes;
}

static void start_program(int& argc, char**& argv) {
    for (const char* folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"})
        setenv(folder, place(folder).c_str(), 1);
    setenv("QT_QPA_PLATFORM", "offscreen", 1), setenv("LC_ALL", "C.UTF-8", 1);
    setenv("QT_LOGGING_RULES", "default.warning=false", 1);
    support::hide_devices();
    new platform::Application(argc, argv);
    alerts = new platform::AlertRecorder;
    running_program = new support::Program;
    g_bShowMIDIOptionsOnOpen = false;
    std::atexit([] { std::fflush(nullptr), _exit(0); });  // what lives until the end isn't taken apart
}

}  // namespace fuzz

using namespace fuzz;

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    if (*argc > 1 && readers().contains((*argv)[1])) reader = &readers()[(*argv)[1]];
    if (!reader) {
        for (const auto& [name, _] : readers()) std::puts(name.c_str());
        std::exit(0);
    }
    (*argv)[1] = (*argv)[0], ++*argv, --*argc;
    start_program(*argc, *argv);
    if (*argc == 3 && !std::strcmp((*argv)[1], "seeds")) {
        for (const auto& [name, bytes] : reader->seeds())
            platform::replace_file(platform::FilePath((*argv)[2]) / name, bytes);
        std::exit(0);
    }
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    alerts->alerts.clear();
    reader->read({reinterpret_cast<const char*>(data), size}, unsigned(crc32_z(0, data, size)));
    return 0;
}

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t max_size, unsigned seed) {
    if (!reader->change) return LLVMFuzzerMutate(data, size, max_size);
    const std::string changed = reader->change({reinterpret_cast<const char*>(data), size}, seed);
    if (changed.size() > max_size) return size;
    std::memcpy(data, changed.data(), changed.size());
    return changed.size();
}
