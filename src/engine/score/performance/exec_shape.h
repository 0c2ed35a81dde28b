#pragma once

#include <cstdint>
#include <vector>

enum ExecShapeFlag : uint16_t {
    kStopsAfterSamples = 0x0200,  // else the list of samples starts again
    kHasSampleList = 0x0400,
    kSendsEveryStep = 0x0800,  // also when the value stays
};

// An executable shape: the value that an expression plays follows a drawn shape from left to right.
// Its numbers count from 1.
struct EXECSHAPE {
    static constexpr uint16_t kOneToOne = 0x0101;

    int16_t shape = 0;
    uint16_t timeScale = kOneToOne;  // the high byte over the low byte
    uint16_t valueScale = kOneToOne;
    int16_t step = 1;  // from one sample to the next
    int16_t repeats = 0;
    uint16_t flags = 0;

    EXECSHAPE() = default;
    explicit EXECSHAPE(int16_t number) { LoadExecShape(number); }  // all zero when there is none
    bool operator==(const EXECSHAPE&) const = default;

    bool has(ExecShapeFlag flag) const { return (flags & flag) != 0; }

    bool LoadExecShape(int16_t number);
    void SaveExecShape(int16_t number) const;
    static bool ExistExecShape(int16_t number);
    static bool SweepExecShape(int16_t& number);  // start with 0
    static int16_t GetNewExecShapeCmper();        // 0 when there is none

    // These take the samples along. The shape stays, since others may show it.
    static bool DeleteExecShape(int16_t number);
    static bool Move(int16_t from, int16_t to);
    // Those behind it move down, and the expressions that play them follow.
    static void DeleteLibraryElementAndClose(int16_t number);
    // With a shape of its own. Answers the new number, or 0.
    static int16_t DuplicateExecShape(int16_t number);

    // The same settings and shapes that look alike.
    static bool IsEquivalent(const EXECSHAPE& a, const EXECSHAPE& b);
    // Of stored ones, with their samples.
    static bool PlayAlike(int16_t a, int16_t b);

    void ReverseBytes();
};
static_assert(sizeof(EXECSHAPE) == 12);

// Steps of their own from each sample to the next, under the executable shape's number. A 0 ends them.
struct EXECLIST {
    static constexpr int16_t kSamples = 6;
    int16_t samples[kSamples] = {};

    void SaveExecList(int16_t number) const;  // nothing stays of an empty one
};
static_assert(sizeof(EXECLIST) == 12);

// The stored steps before the first 0, at most so many.
std::vector<int16_t> strip_sample(int16_t number, int16_t most = EXECLIST::kSamples);
