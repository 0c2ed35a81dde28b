#include "engine/transcription/hands.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/transcription/performed_notes.h"
#include "engine/transcription/settings.h"

namespace {

constexpr int kFingers = 5;
constexpr size_t kMostHeldKeys = 12;
constexpr ODU kRolled = 100;  // later keys belong to another chord

class Hand {
public:
    void let_go() { keys_.clear(); }
    void move_on_to(ODU time) {
        std::erase_if(keys_, [time](const Held& held) { return held.until <= time; });
    }
    void press(std::span<const SPLITINFO> notes, ODU elapsed) {
        for (const SPLITINFO& note : notes)
            if (keys_.size() < kMostHeldKeys)
                keys_.push_back({note.key, elapsed + note.end + ODU(note.noteFlags & kTieStart ? 1 : 0)});
        std::ranges::sort(keys_, {}, &Held::key);
    }

    bool is_free() const { return keys_.empty(); }
    bool is_full() const {
        return !is_free() && (keys_.size() > kFingers || highest() - lowest() > HandWidth);
    }
    int lowest() const { return keys_.front().key; }
    int highest() const { return keys_.back().key; }
    int average() const {
        int sum = 0;
        for (const Held& held : keys_) sum += held.key;
        return is_free() ? 0 : sum / int(keys_.size());
    }

private:
    struct Held {
        int key;
        ODU until;
    };
    std::vector<Held> keys_;
};

Hand left_hand, right_hand;

// Each answer is the number of notes for the left hand.
struct PlayedChord {
    std::span<const SPLITINFO> notes;

    int all = int(notes.size());
    int low = notes.front().key, high = notes.back().key;
    bool is_narrow = high - low < HandWidth;

    int key(int i) const { return notes[size_t(std::clamp(i, 0, all - 1))].key; }
    int out_of_reach_from(int anchor) const {
        int left = all;
        while (left > 0 && std::abs(anchor - key(left - 1)) < HandWidth) --left;
        return left;
    }

    int beside_left_hand() const {
        if (left_hand.highest() > high) return left_hand.highest() - high < HandWidth ? all : 0;
        return high - left_hand.lowest() < HandWidth ? all : out_of_reach_from(high);
    }

    int beside_right_hand() const {
        if (right_hand.lowest() < low) return low - right_hand.lowest() < HandWidth ? 0 : all;
        if (right_hand.highest() - low < HandWidth) return 0;
        return int(
            std::ranges::count_if(notes, [&](const SPLITINFO& note) { return note.key - low < HandWidth; }));
    }

    int between_both_hands() const {
        const int right = right_hand.lowest(), left = left_hand.lowest();
        if (right > left)
            return right < low ? 0 : left > high ? all : out_of_reach_from(right_hand.highest());
        // The hands have crossed.
        return right > low ? 0 : left < high || right - low > left - high ? all : 0;
    }

    int nearest_to_positions() const {
        const auto to_right = [](int key) {
            return std::abs(key - RightHandPos) - std::abs(key - LeftHandPos);
        };
        if (to_right(low) < 0)
            return is_narrow ? std::max(all - kFingers, 0) : std::max(out_of_reach_from(high), 1);
        if (to_right(high) > 0) return is_narrow ? std::min(all, kFingers) : all - 1;
        return int(
            std::ranges::count_if(notes, [&](const SPLITINFO& note) { return to_right(note.key) > 0; }));
    }

    int by_positions() const {
        int left = nearest_to_positions();
        while (left > 0 && key(left - 1) - low > HandWidth && high - key(left) <= HandWidth) --left;
        while (left < all && high - key(left) > HandWidth && key(left - 1) - low <= HandWidth) ++left;
        return left;
    }

    int for_left_hand() const {
        if (left_hand.is_full() && right_hand.is_full()) killhands();
        if (right_hand.is_full()) return all;
        if (left_hand.is_full()) return 0;
        if (right_hand.is_free()) return left_hand.is_free() ? by_positions() : beside_left_hand();
        return left_hand.is_free() ? beside_right_hand() : between_both_hands();
    }
};

// The positions never cross. 0: that hand didn't play.
void follow_hands(int left, int right) {
    if (left && right && left < right)
        LeftHandPos = left, RightHandPos = right;
    else if (right && right > LeftHandPos)
        RightHandPos = right;
    else if (left && left < RightHandPos)
        LeftHandPos = left;
}

std::vector<bool> notes_of_left_hand(const ScrbList& notes, ODU elapsed) {
    std::vector<bool> is_left(notes.size());
    for (size_t first = 0, i = 0; first < notes.size(); first = i) {
        std::vector<SPLITINFO> chord;
        for (; i < notes.size() && notes[i].start - notes[first].start <= kRolled &&
               chord.size() < kMostHeldKeys;
             ++i)
            if (!notes[i].is_beat())
                chord.push_back({notes[i].key, notes[i].noteFlags, notes[i].end, int16_t(i)});
        std::ranges::sort(chord, {}, &SPLITINFO::key);
        const int16_t left = nbpnos(chord, notes[first].start, elapsed);
        for (size_t n = first; left > 0 && n < i; ++n)
            is_left[n] = notes[n].key <= chord[size_t(left - 1)].key;
    }
    return is_left;
}

}  // namespace

void killhands() {
    left_hand.let_go();
    right_hand.let_go();
}

int16_t nbpnos(std::span<const SPLITINFO> chord, ODU start, ODU elapsed) {
    if (chord.empty()) return 0;
    left_hand.move_on_to(elapsed + start);
    right_hand.move_on_to(elapsed + start);
    const auto left = size_t(PlayedChord{chord}.for_left_hand());
    left_hand.press(chord.first(left), elapsed);
    right_hand.press(chord.subspan(left), elapsed);
    follow_hands(left > 0 ? left_hand.average() : 0, left < chord.size() ? right_hand.average() : 0);
    return int16_t(left);
}

void split(SPLIT_TYPE type, int16_t key_or_channel, ScrbList& notes, ScrbList& lower, ODU elapsed,
           bool copy) {
    lower.clear();
    if (type != kSplitAtKey && type != kSplitByHands && type != kSplitByChannel) return;
    const std::vector<bool> is_left =
        type == kSplitByHands ? notes_of_left_hand(notes, elapsed) : std::vector<bool>();
    ScrbList upper;
    for (size_t i = 0; i < notes.size(); ++i) {
        const SCRBRECORD& note = notes[i];
        const bool moves = type == kSplitAtKey       ? note.key < key_or_channel
                           : type == kSplitByChannel ? note.channel != key_or_channel
                                                     : is_left[i];
        if (note.is_beat() || !moves) upper.push_back(note);
        if (note.is_beat() || moves || (copy && type == kSplitByChannel)) lower.push_back(note);
    }
    notes.swap(upper);
}
