#include "engine/playback/midi/lock.h"

#include <mutex>

namespace {
std::recursive_mutex the_midi_mutex;
}

MidiLock::MidiLock() { the_midi_mutex.lock(); }
MidiLock::~MidiLock() { the_midi_mutex.unlock(); }
