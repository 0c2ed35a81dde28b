#pragma once

#include "platform/files/files.h"

// The SoundFont from which the synthesizer plays. At first it is the stored one, else the default.
class SoundFontSelect {
public:
    static const FSSpec& GetSoundFontFileRep();
    static void SetSoundFontFileRep(const FSSpec& file);
    // Lets the person choose one; false when nothing changed.
    static bool SetSoundFontFileRep();
    static void SetToDefaultSoundFont() { SetSoundFontFileRep(DefaultSoundFont()); }
    static bool IsValidSoundFont();

    static FSSpec DefaultSoundFont();
};

// The choice that outlives the program; empty: none. It is kept at once.
FSSpec LoadSoundFontPrefAlias();
bool SaveSoundFontPrefAlias(const FSSpec& file);
