#include <algorithm>
#include <array>
#include <cstdlib>

#include "engine/score/entries/entry.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"

// Notes of tablature go where the hand can reach them together.

namespace {

constexpr int kReach = 2;  // frets
constexpr int16_t kNowhere = INT16_MAX;

struct Place {
    int16_t string = 0, fret = kNowhere;
    bool exact = true;  // a diatonic instrument may lack the pitch
    bool fixed = false;
};

// The frets that notes of the chord have so far.
struct Hand {
    int lowest = kNowhere, highest = 0;

    int distance(int fret) const {
        return std::max(lowest == kNowhere ? 0 : std::abs(fret - lowest),
                        highest ? std::abs(fret - highest) : 0);
    }
    void add(int fret, int frets) {
        if (fret >= 0) lowest = std::min(lowest, fret);
        if (fret <= frets) highest = std::max(highest, fret);
    }
};

}  // namespace

void KCFretInst::PlaceEntry(TENTRY& entry, const EKeySig& key, int16_t lowest_fret, bool store,
                            int16_t capo) const {
    const int16_t capo_offset = FretToPitchOffset(capo);
    const FETCH_TCD_PARAMS params(key, entry);
    const auto key_of = [&](int16_t note) {
        return key.ConvertNoteToMIDIKeyNumber(entry.notes[note], params);
    };
    const auto place_on = [&](int16_t string, int pitch) {
        Place place{string};
        place.fret = PitchOffsetToFret(int16_t(pitch - GetStringPitch(string) - capo_offset), place.exact);
        return place;
    };
    const int16_t strings = GetNumStrings();
    if (!strings) return;
    Place places[kMostNotes];
    bool used[kMostStrings + 1] = {};
    Hand hand;

    if (store) {
        TABALTER::Delete(entry.entnum);
    } else if (entry.flags & kHasNoteAlterations && TABALTER::Exist(entry.entnum)) {
        for (int16_t note = 0; note < entry.numNotes; ++note) {
            TABALTER choice;
            if (choice.LoadTabAlter(entry.entnum, entry.notes[note].id()) < 0) continue;
            if (choice.string < 1 || choice.string > strings) continue;
            places[note] = place_on(choice.string, key_of(note));
            places[note].fixed = used[choice.string] = true;
            hand.add(places[note].fret, GetNumFrets());
        }
    }

    // Whether each note got a string of its own.
    const auto place_others = [&, used_before = std::to_array(used), hand_before = hand](int reach) {
        std::ranges::copy(used_before, used);
        hand = hand_before;
        bool apart = true;
        for (int16_t note = entry.numNotes; note-- > 0;) {
            if (places[note].fixed) continue;
            const int pitch = key_of(note);
            Place near, far, inexact, lowest;
            int far_distance = kNowhere;
            for (int16_t string = 1; string <= strings; ++string) {
                const Place place = place_on(string, pitch);
                if (!lowest.string || GetStringPitch(string) < GetStringPitch(lowest.string)) lowest = place;
                if (place.fret < lowest_fret) continue;
                if (!place.exact) {
                    if (place.fret < inexact.fret) inexact = place;
                } else if (!used[string] && place.fret < near.fret) {
                    const int distance = hand.distance(place.fret);
                    if (distance <= reach) {
                        near = place;
                    } else if (distance < far_distance) {
                        far_distance = distance;
                        far = place;
                    }
                }
            }
            Place& place = places[note];
            place = near.string                       ? near
                    : far.string                      ? far
                    : lowest.exact || !inexact.string ? lowest
                                                      : inexact;
            apart &= !used[place.string];
            used[place.string] = true;
            hand.add(place.fret, GetNumFrets());
        }
        return apart;
    };
    // Two on one string can't be played: then each takes its lowest fret, as open chords do.
    if (!place_others(kReach) && !place_others(kNowhere)) place_others(kReach);

    for (int16_t note = 0; note < entry.numNotes; ++note) {
        const Place& place = places[note];
        if (store) {
            TABALTER{int16_t(entry.notes[note].id()), place.string}.SaveTabAlter(entry.entnum);
            entry.flags |= kHasNoteAlterations;
        }
        if (size_t(note) >= entry.tabNoteInfo.size()) continue;
        TabNoteInfo& shown = entry.tabNoteInfo[size_t(note)];
        shown.string = place.string;
        shown.fret = place.fret;
        shown.marked = place.fret < 0 || place.fret > GetNumFrets() || !place.exact;
    }
}
