#pragma once

#include <cstdint>
#include <string>

enum SMPTE_TIME_TYPE : int32_t {
    kTimeCode24,
    kTimeCode25,
    kTimeCode29_97Drop,
    kTimeCode30,
    kTimeCode29_97,
    kTimeCode29_94,
};

// A moment as film and tape count it.
struct MTCFrame {
    uint8_t hours = 0, minutes = 0, seconds = 0, frames = 0;
    SMPTE_TIME_TYPE type = kTimeCode30;
    uint8_t pieces = 0;  // a bit for each of the eight that MIDI sends it in, and that is known

    // Each figure becomes the nearest that the type has.
    void SetFromData(int32_t hours, int32_t minutes, int32_t seconds, int32_t frames, SMPTE_TIME_TYPE type);
    // Takes the data byte of a quarter-frame message, and answers which piece it is.
    int SetFromMTCMessage(uint8_t data);
    bool IsCompleteMessage() const { return pieces == 0xFF; }
    // In ms; 0 while a piece is missing.
    int32_t GetTime() const;
    // "1:02:03:04", or "02:03:04".
    std::string FormatTime(bool with_hours) const;
};

// Hours, minutes, seconds and frames between colons, as far as they are given.
MTCFrame ReadTimeCode(const std::string& text, SMPTE_TIME_TYPE type);
