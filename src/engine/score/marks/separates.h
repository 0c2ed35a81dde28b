#pragma once

#include <cstdint>
#include <span>

#include "engine/records/links.h"
#include "engine/records/tags.h"

struct eOtherKey;
struct LinkedFields;

// An item of a measure can stand elsewhere on each staff. Its places are records of the measure, one for each
// staff that differs; what they hold is added to the item's own offsets. In linked parts a change unlinks
// just the values that changed.

class SEPARATES {
public:
    // 0: the staff. 1: which item of the measure, for kinds of which it can have several. All offsets are in
    // OVPU.
    int16_t words[6] = {};

    int16_t staff() const { return words[0]; }

    virtual ~SEPARATES() = default;
    virtual int16_t GetTag() const = 0;

    bool LoadSEPARATES(int16_t measure, int16_t inci, int16_t* count = nullptr);
    // The place on a staff; -1 when there is none, the object is then a new one. A second key of -1 fits any.
    int16_t FindSEPARATES(int16_t measure, int16_t staff, int16_t second = -1);
    // A negative inci makes a new record, in all parts. It is linked when the item's own setting is: ask its
    // IsIndividualPositioningLinked.
    void SaveSEPARATES(int16_t measure, int16_t inci, bool item_is_linked = true, bool force = false,
                       LINK_ITEMS_TYPE items = kLinkAll) const;
    static bool SweepSeparates(int16_t tag, int16_t& measure, int16_t& inci);
    LINK_STATE GetLinkState(int16_t measure, int16_t inci) const;
    void SetLinkState(LINK_STATE state, int16_t measure, int16_t inci, LINK_ITEMS_TYPE items) const;

protected:
    virtual std::span<const LinkedFields> linked_fields() const = 0;
    virtual bool has_second_key() const { return true; }
    virtual bool is_always_unlinked() const { return false; }

    static void delete_all(int16_t tag, int16_t measure);
    static void delete_one(int16_t tag, int16_t measure, int16_t inci);
    static void copy_all(int16_t tag, int16_t from, int16_t to);

private:
    eOtherKey key(int16_t measure, int16_t inci) const;
    int16_t create(int16_t measure, bool linked) const;
    void store(int16_t measure, int16_t inci) const;
};

// Measure expressions and text repeats: one offset, and a hidden mark.
class SEPARATES_ONE : public SEPARATES {
public:
    int16_t horz() const { return words[2]; }
    int16_t vert() const { return words[3]; }
    bool hidden() const { return (words[5] & 1) != 0; }
    void set_offset(int16_t horz, int16_t vert) { words[2] = horz, words[3] = vert; }
    void set_hidden(bool on) { words[5] = int16_t((words[5] & ~1) | int(on)); }

protected:
    std::span<const LinkedFields> linked_fields() const override;
};

// Backward repeats and the lines of endings: two ends, and a hidden mark.
class SEPARATES_LINE : public SEPARATES {
public:
    int16_t start_horz() const { return words[2]; }
    int16_t start_vert() const { return words[3]; }
    int16_t end_horz() const { return words[4]; }
    int16_t end_vert() const { return words[5]; }
    bool hidden() const { return (words[1] & 1) != 0; }
    void set_hidden(bool on) { words[1] = int16_t((words[1] & ~1) | int(on)); }

protected:
    std::span<const LinkedFields> linked_fields() const override;
    bool has_second_key() const override { return false; }
    bool is_always_unlinked() const override {
        return GetTag() == kBackwardRepeatPlacesTag ? end_horz() < 0 : end_horz() > 0;
    }
};

// The text of an ending, and how far its closing hook reaches.
class SEPARATES_TEXT : public SEPARATES {
public:
    int16_t horz() const { return words[2]; }
    int16_t vert() const { return words[3]; }
    int16_t hook_vert() const { return words[5]; }

protected:
    std::span<const LinkedFields> linked_fields() const override;
};

template <class Values, int16_t kTag>
class SEPARATES_OF : public Values {
public:
    int16_t GetTag() const override { return kTag; }
    static void Delete(int16_t measure) { Values::delete_all(kTag, measure); }
    static void Delete(int16_t measure, int16_t inci) { Values::delete_one(kTag, measure, inci); }
    // The target's places become copies of the source's.
    static void Copy(int16_t from, int16_t to) { Values::copy_all(kTag, from, to); }
};

// Their second keys: the posID of an expression's assignment, the index of a text repeat's.
using SEPARATES_DYNAMIC = SEPARATES_OF<SEPARATES_ONE, kExpressionPlacesTag>;
using SEPARATES_TextRepeat = SEPARATES_OF<SEPARATES_ONE, kTextRepeatPlacesTag>;
using SEPARATES_REHEARSALMARK = SEPARATES_OF<SEPARATES_ONE, kRehearsalMarkPlacesTag>;  // all parts share them
using SEPARATES_RepeatBack = SEPARATES_OF<SEPARATES_LINE, kBackwardRepeatPlacesTag>;
using SEPARATES_RepeatEndingLine = SEPARATES_OF<SEPARATES_LINE, kEndingLinePlacesTag>;
using SEPARATES_RepeatEndingText = SEPARATES_OF<SEPARATES_TEXT, kEndingTextPlacesTag>;
