"""What programs of others, and the ear, say of the program's output."""

import math
import subprocess
from array import array

RATE = 16000  # samples a second
MOMENT = RATE // 10
QUIET = 100


def said_by(*command):
    return subprocess.run([str(word) for word in command], capture_output=True, text=True, check=True).stdout


def printed_words(file):
    return said_by("pdftotext", file, "-")


def keys_written(file):
    """The keys of a MIDI file's notes."""
    events = [line.split(", ") for line in said_by("midicsv", file).splitlines()]
    return [int(event[4]) for event in events if event[2] == "Note_on_c" and event[5] != "0"]


def keys_heard(recording, keys):
    """Those of the keys that are at some moment louder than all between them and beside them."""
    read = recording.read_bytes()
    samples = array("h", read[:len(read) // 2 * 2])
    pitches = {key: 440 * 2 ** ((key - 69) / 12) for key in range(min(keys) - 1, max(keys) + 2)}
    heard = set()
    for start in range(0, len(samples) - MOMENT, MOMENT):
        moment = samples[start:start + MOMENT]
        if max(moment) > QUIET:
            heard.add(max(pitches, key=lambda key: strength(moment, pitches[key])))
    return heard & set(keys)


def strength(samples, frequency):
    """Of one frequency among others."""
    turn = 2 * math.cos(2 * math.pi * frequency / RATE)
    last = before = 0.0
    for sample in samples:
        last, before = sample + turn * last - before, last
    return last * last + before * before - turn * last * before
