#include "engine/store/tags.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace {

// Codes of consecutive tags, from the given one on.
struct Row {
    int16_t first;
    std::string_view codes;
};

// clang-format off
constexpr Row kOtherCodes[] = {
    {1, "_g _F _e _f _v _m _p _1 _2 _3 _4 _5 _d _R 01 02 03 04 05 06 07 08 09 10 11"},
    {26, "12 13 14 15 16 17 18 19 20 21 22 23 24 25 26 27 28 29 30 31 32 33 34 35 36"},
    {51, "37 38 39 40 41 42 43 44 45 46 47 48 49 50 51 52 53 54 55 56 57 58 59 60 61"},
    {76, "62 63 64 65 66 67 68 69 70 71 72 73 74 75 76 77 78 79 80 81 82 83 84 85 86"},
    {101, "87 88 89 90 91 92 93 94 95 96 97 98 99 An Ap On Op AB AH AM IX BC BK CP IV"},
    {126, "IK CE CS su ms DL DS FY DA XL XS Fa Fd Fp FB FI MP Fi FN FA FR FM fg fI fd"},
    {151, "ft Fs fS Tn Tp GU HE lp Iu KF KM KA LA MN &a &c &f &d &k &r &h &s &t &u XI"},
    {176, "MS DY Me ns NY NS Ny TX IU OC oc PS pg PM pd Pd PD fi pT rM rA rT ro rl rO"},
    {201, "rL rE BR ES ET EE DI rI BI EI LI RI sb SD sL sg Sx Mx Sp br SM ls SS SP Dc"},
    {226, "dc io DC IO PL IS SY Sy sx DO PT TL TU TD AC DT De RU RS Rx RT VS EB EN FS"},
    {251, "GP GS HS HT He IA IN IP KL MI Mn PO PP SB SL TM TO aX cX eX in oX sX VI AU"},
    {276, "VP Ai Vi bn PA KS pD PR Md Mp Ma _M PG"},
    {290, "Ms Mv Mk"},
    {297, "_W WS"},
};
constexpr Row kDetailCodes[] = {
    {1001, "_M _1 _2 _3 _4 _5 Ah AS IM CL XA XB GL Bc Bs Bv TA TB BA BM DE UE St ub BL"},
    {1026, "BH bL bH bs Cx Ch Cn Cp GT gt CD do DF DN LP FL FO fb GF HH KS hC ch se ve"},
    {1051, "LE MM mg ME MI mt NG cn ED ac sB HI HY Ex Lx ST sl SU GN Te Ts TP AC CN DO"},
    {1076, "LL LD MT CH SL TN bX dX +F +P +S +f +p te ts Cl Xa Xb Gl bc BS bv Ta Tb"},
    {1103, "nc"},
};
// clang-format on

struct Pair {
    int16_t code;
    int16_t tag;
};

template <size_t kPairs, size_t kRows>
constexpr std::array<Pair, kPairs> read_pairs(const Row (&rows)[kRows]) {
    std::array<Pair, kPairs> pairs{};
    size_t count = 0;
    for (const Row& row : rows)
        for (size_t at = 0; at < row.codes.size(); at += 3)
            pairs.at(count++) = {static_cast<int16_t>(row.codes[at] << 8 | row.codes[at + 1]),
                                 static_cast<int16_t>(row.first + at / 3)};
    if (count != kPairs) throw "the number of pairs is wrong";
    return pairs;
}

template <size_t kPairs>
class TagTable {
public:
    template <size_t kRows>
    constexpr explicit TagTable(const Row (&rows)[kRows])
        : by_tag_(read_pairs<kPairs>(rows)), by_code_(by_tag_) {
        std::ranges::sort(by_code_, {}, &Pair::code);
    }

    int16_t tag(int16_t code) const {
        const auto pair = std::ranges::lower_bound(by_code_, code, {}, &Pair::code);
        return pair != by_code_.end() && pair->code == code ? pair->tag : 0;
    }
    int16_t code(int16_t tag) const {
        const auto pair = std::ranges::lower_bound(by_tag_, tag, {}, &Pair::tag);
        return pair != by_tag_.end() && pair->tag == tag ? pair->code : 0;
    }
    int16_t code_at(int index) const {
        return index >= 0 && index < static_cast<int>(kPairs) ? by_code_[index].code : 0;
    }

private:
    std::array<Pair, kPairs> by_tag_;
    std::array<Pair, kPairs> by_code_;
};

constexpr TagTable<293> kOthers(kOtherCodes);
constexpr TagTable<100> kDetails(kDetailCodes);

constexpr int16_t kSeparateTags[] = {
    kBeatChartTag,
    kFrozenMeasuresTag,
    kFrozenSplitTag,
    kStaffSlotTag,
    kMeasureRestTag,
    kPageTag,
    kSystemTag,
    kStaffStyleAssignmentTag,
    kPartGlobalsTag,
    kPartVoicingTag,
    kSmartShapeCentreTag,
    kStaffSizeTag,
    kStaffGroupTag,
    kFirstSystemBaselineTag,  // and those of the other kinds
    kFirstSystemBaselineTag + 1,
    kFirstSystemBaselineTag + 2,
    kFirstSystemBaselineTag + 3,
    kFirstSystemBaselineTag + 4,
    kFirstSystemBaselineTag + 5,
    kFirstSystemBaselineTag + 6,
    kFirstSystemBaselineTag + 7,
    kFirstSystemBaselineTag + 8,
};

constexpr int16_t kLinkedTags[] = {
    kMeasureExpressionTag,
    kShortNamePositionTag,
    kStyleShortNamePositionTag,
    kFullNamePositionTag,
    kStyleFullNamePositionTag,
    kPageGraphicTag,
    kPageOssiaTag,
    kPageTextTag,
    kBackwardRepeatTag,
    kEndingTag,
    kExpressionPlacesTag,
    kBackwardRepeatPlacesTag,
    kEndingLinePlacesTag,
    kEndingTextPlacesTag,
    kTextRepeatPlacesTag,
    kSmartShapeTag,
    kTextRepeatTag,
    kArticulationAssignmentTag,
    kChordBaselineTag,
    kExpressionAboveBaselineTag,
    kExpressionBelowBaselineTag,
    kFretboardBaselineTag,
    kChorusBaselineTag,
    kSectionBaselineTag,
    kVerseBaselineTag,
    kTextAboveBaselineTag,
    kTextBelowBaselineTag,
    kChordTag,
    kChorusTag,
    kSectionTag,
    kVerseTag,
    kOssiaAssignmentTag,
    kMeasureGraphicTag,
    kMeasureNumberPositionTag,
    kMeasureTextTag,
    kNoteAlterationTag,
    kNoteExpressionTag,
    kTupletTag,
};
static_assert(std::ranges::is_sorted(kSeparateTags) && std::ranges::is_sorted(kLinkedTags));

}  // namespace

TagKind KindOfTag(int16_t tag) {
    if (tag == kMeasureTag) return TagKind::kMeasures;
    if (std::ranges::binary_search(kSeparateTags, tag)) return TagKind::kSeparate;
    if (std::ranges::binary_search(kLinkedTags, tag)) return TagKind::kLinked;
    return TagKind::kShared;
}

int16_t OldToNewOtherTag(int16_t code) { return kOthers.tag(code); }
int16_t NewToOldOtherTag(int16_t tag) { return kOthers.code(tag); }
int16_t OldToNewDetailTag(int16_t code) { return kDetails.tag(code); }
int16_t NewToOldDetailTag(int16_t tag) { return kDetails.code(tag); }
int16_t GetOldOtherTag(int index) { return kOthers.code_at(index); }
int16_t GetOldDetailTag(int index) { return kDetails.code_at(index); }
