#pragma once

#include <cstdint>
#include <functional>

// A place in the music as a view shows it. Documents keep named ones, with numbers from kFirstBookmark on.
struct BOOKMARK {
    static constexpr uint16_t kFirstBookmark = 0x8000;
    enum Option : uint16_t { kSetsPercent = 0x0001 };
    enum PositionFlag : uint16_t { kSetsHorizontal = 0x0001, kSetsVertical = 0x0002 };

    char name[48] = {};
    int16_t viewKind = 0;  // page or scroll view
    int16_t viewPercent = 0;
    uint16_t options = 0;
    int16_t reserved[3] = {};
    int16_t where = 0;       // the page, or the measure
    int16_t horizontal = 0;  // page view: OVPU; scroll view: the staff at the top
    int16_t vertical = 0;    // page view: OVPU; scroll view: the staff list
    uint16_t positionFlags = 0;
    int16_t reserved2[2] = {};

    BOOKMARK() = default;
    explicit BOOKMARK(uint16_t number) { Load(number); }
    bool Load(uint16_t number);
    void Save(uint16_t number) const;
    // Each as a step that can be undone. The new one's number is 0 when none is free.
    void SaveBookmark(uint16_t number) const;
    uint16_t CreateBookmark() const;
    // Calls for each measure that one names; the change stays.
    static void ChangeMeasures(const std::function<void(int16_t& measure)>& change);

    // Of the current window. Options and flags are left to the caller.
    void SetFromCurrentView();
    // The top window goes there.
    void DoBookmark() const;
};
static_assert(sizeof(BOOKMARK) == 72);
