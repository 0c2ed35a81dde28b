#pragma once

#include <cstdint>
#include <memory>

#include "engine/records/links.h"
#include "engine/records/tags.h"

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
                       LINK_ITEMS_TYPE items = kLinkAll);
    static bool SweepSeparates(int16_t tag, int16_t& measure, int16_t& inci);
    LINK_STATE GetLinkState(int16_t measure, int16_t inci) const;
    void SetLinkState(LINK_STATE state, int16_t measure, int16_t inci, LINK_ITEMS_TYPE items) const;

protected:
    struct Mask {
        uint16_t words[6] = {};
    };
    // A bit in a mask lets a part keep its own value; one in the second kind takes no part in linking.
    virtual Mask default_mask(LINK_STATE state, LINK_ITEMS_TYPE items) const = 0;
    virtual Mask ignore_mask(LINK_ITEMS_TYPE items) const = 0;
    virtual void mark_changes(Mask& mask, const SEPARATES& before) const = 0;
    virtual std::unique_ptr<SEPARATES> new_one() const = 0;
    virtual bool starts_unlinked() const { return false; }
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
    Mask default_mask(LINK_STATE state, LINK_ITEMS_TYPE items) const override;
    Mask ignore_mask(LINK_ITEMS_TYPE items) const override;
    void mark_changes(Mask& mask, const SEPARATES& before) const override;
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
    Mask default_mask(LINK_STATE state, LINK_ITEMS_TYPE items) const override;
    Mask ignore_mask(LINK_ITEMS_TYPE items) const override;
    void mark_changes(Mask& mask, const SEPARATES& before) const override;
};

// The second key is the assignment's posID.
class SEPARATES_DYNAMIC : public SEPARATES_ONE {
public:
    int16_t GetTag() const override { return kExpressionPlacesTag; }
    static void Delete(int16_t measure);
    static void Copy(int16_t from, int16_t to);

protected:
    std::unique_ptr<SEPARATES> new_one() const override { return std::make_unique<SEPARATES_DYNAMIC>(); }
};

// The second key is the assignment's index.
class SEPARATES_TextRepeat : public SEPARATES_ONE {
public:
    int16_t GetTag() const override { return kTextRepeatPlacesTag; }
    static void Delete(int16_t measure);
    static void Copy(int16_t from, int16_t to);

protected:
    std::unique_ptr<SEPARATES> new_one() const override { return std::make_unique<SEPARATES_TextRepeat>(); }
};

// Score and parts share them.
class SEPARATES_REHEARSALMARK : public SEPARATES_ONE {
public:
    int16_t GetTag() const override { return kRehearsalMarkPlacesTag; }

protected:
    std::unique_ptr<SEPARATES> new_one() const override {
        return std::make_unique<SEPARATES_REHEARSALMARK>();
    }
};

class SEPARATES_RepeatBack : public SEPARATES_LINE {
public:
    int16_t GetTag() const override { return kBackwardRepeatPlacesTag; }
    static void Delete(int16_t measure);
    static void Delete(int16_t measure, int16_t inci);
    static void Copy(int16_t from, int16_t to);

protected:
    std::unique_ptr<SEPARATES> new_one() const override { return std::make_unique<SEPARATES_RepeatBack>(); }
    bool starts_unlinked() const override { return words[4] < 0; }
};

class SEPARATES_RepeatEndingLine : public SEPARATES_LINE {
public:
    int16_t GetTag() const override { return kEndingLinePlacesTag; }
    static void Delete(int16_t measure);
    static void Delete(int16_t measure, int16_t inci);
    static void Copy(int16_t from, int16_t to);

protected:
    std::unique_ptr<SEPARATES> new_one() const override {
        return std::make_unique<SEPARATES_RepeatEndingLine>();
    }
    bool starts_unlinked() const override { return words[4] > 0; }
};

// The text of an ending, and how far its closing hook reaches.
class SEPARATES_RepeatEndingText : public SEPARATES {
public:
    int16_t horz() const { return words[2]; }
    int16_t vert() const { return words[3]; }
    int16_t hook_vert() const { return words[5]; }

    int16_t GetTag() const override { return kEndingTextPlacesTag; }
    static void Delete(int16_t measure);
    static void Delete(int16_t measure, int16_t inci);
    static void Copy(int16_t from, int16_t to);

protected:
    Mask default_mask(LINK_STATE state, LINK_ITEMS_TYPE items) const override;
    Mask ignore_mask(LINK_ITEMS_TYPE items) const override;
    void mark_changes(Mask& mask, const SEPARATES& before) const override;
    std::unique_ptr<SEPARATES> new_one() const override {
        return std::make_unique<SEPARATES_RepeatEndingText>();
    }
};
