#include <algorithm>
#include <vector>

#include "engine/containers/list.h"
#include "engine/files/conversion/texts/old_text_blocks.h"
#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/definitions/duplicates.h"
#include "engine/libraries/definitions/elements.h"
#include "engine/libraries/definitions/uses.h"
#include "engine/libraries/kinds/kind_readers.h"
#include "engine/libraries/kinds/library_kinds.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/records/playback_tags.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/marks/chords.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"

namespace {

// Removes what a list has brought although the document had it.
class Merging {
public:
    explicit Merging(LIBFILE& file)
        : file_(file),
          kind_(file.current_id()),
          first_(kind_ < kFirstDetailTag ? first_free(kind_) : uint16_t(0)),
          first_instrument_(first_free(kFrettedInstrumentTag)),
          first_shape_(first_free(kShapeTag)),
          first_exec_shape_(first_free(kExecShapeTag)) {}

    void strip_copies() {
        StripDupLibItems strip;
        strip.share_texts = false;
        // First, since what names shapes is compared by their numbers.
        strip.StripDupShapes(first_shape_);
        switch (kind_) {
            case kArticulationTag:
                strip.StripDupArtics(first_, false);
                break;
            case kTextExpressionTag:
                strip.StripDupTextExprs(first_, false);
                break;
            case kShapeExpressionTag:
                strip.StripDupShapeExprs(first_, false);
                break;
            case kTextRepeatDefinitionTag:
                strip.StripDupTextRepeats(first_, false);
                break;
            case kExecShapeTag:
                strip.StripDupExecShapes(first_);
                break;
            case kLineStyleTag:
                strip.StripDupSmartLineStyles(first_);
                break;
            case kChordSuffixTag:
                convert_old_instruments();
                strip.StripDupChordSuffixes(first_, first_instrument_, suffix(kMajorFretGroups),
                                            suffix(kMinorFretGroups), true);
                strip_learned_chords();
                break;
            case kFretStyleTag:
                KCFretStyle::StripDupAddedFretStyles(first_);
                break;
            case kStaffStyleTag:
                STAFFSTYLE::DeleteDuplicates();
                DRUMLIB::DeleteDuplicates(1);
        }
        if (kind_ == kTextExpressionTag || kind_ == kShapeExpressionTag) delete_unused_exec_shapes();
    }

private:
    static uint16_t first_free(int16_t tag) { return GetNewOthersCmper(tag, 1, UINT16_MAX, true); }

    // By its number in the file.
    uint16_t suffix(uint16_t number) const {
        const uint16_t* made = file_.used.SearchLibrUsed(kChordSuffixTag, number);
        return made ? *made : uint16_t(0);
    }

    void convert_old_instruments() const {
        constexpr uint32_t kLastWithOldInstruments = 0x08000001;
        if (file_.version > kLastWithOldInstruments) return;
        for (auto number = uint16_t(first_instrument_ - 1); KCFretInst::Sweep(number);) {
            KCFretInst instrument(number);
            instrument.ConvertToTmxR8v2();
            instrument.SaveFretInst(number, false);
        }
    }

    static void strip_learned_chords() {
        for (eDetailKey key; key.SweepDetails(kLearnedChordTag); key.inci = kAfterLastInci) {
            TMXLIST<DETAILBLOCK> all;
            LoadAllDetails(kLearnedChordTag, key.cmper1, key.cmper2, all);
            std::vector<DETAILBLOCK> kept;
            for (const DETAILBLOCK& chord : all)
                if (std::ranges::none_of(kept, [&](const DETAILBLOCK& other) {
                        return std::ranges::equal(other.words, chord.words);
                    }))
                    kept.push_back(chord);
            if (std::ssize(kept) < all.count())
                SaveAllDetails(kLearnedChordTag, key.cmper1, key.cmper2, kept.data(), int(kept.size()));
        }
    }

    // Those that belonged to copies.
    void delete_unused_exec_shapes() const {
        for (uint16_t last = first_free(kExecShapeTag); last > first_exec_shape_;)
            if (!FindLibraryAssignment(kExecShapeTag, --last, kFindUses))
                DeleteLibraryElementAndClose(kExecShapeTag, last);
    }

    LIBFILE& file_;
    const int16_t kind_;
    const uint16_t first_, first_instrument_, first_shape_, first_exec_shape_;
};

template <auto kRead>
void read_each(LIBFILE& file) {
    for (const int16_t id = file.current_id(); !file.error && file.current_id() == id;) kRead(file);
}
constexpr auto read_key = [](LIBFILE& file) {
    constexpr uint16_t kMinor = 1;
    if (const auto made = ReadKeySigLibraryBranch(file); made > kMinor) GiveWayToEqualKey(*made);
};
constexpr auto read_shape = [](LIBFILE& file) { return ReadShapeDefLibraryBranch(file); };
constexpr auto read_expression = [](LIBFILE& file) {
    return ReadExpressionLibraryBranch(file, file.current_id());
};

constexpr LibraryChanges kRedraws{.redraw = true}, kResetsInstruments{.instruments = true},
    kDoesBoth{.redraw = true, .instruments = true};

constexpr struct KindReader {
    int16_t kind;
    void (*read)(LIBFILE& file);
    LibraryChanges changes{};
} kKindReaders[] = {
    {kArticulationTag, read_each<ReadArticulationLibraryBranch>},
    {kTextExpressionTag, read_each<read_expression>},
    {kShapeExpressionTag, read_each<read_expression>},
    {kTextRepeatDefinitionTag, read_each<ReadLibTextRepeatDef>},
    {kLineStyleTag, read_each<ReadLineStyleLibraryBranch>},
    {kStaffStyleTag, read_each<ReadStaffStyleLibraryRecord>, kDoesBoth},
    {kKeyFormatTag, read_each<read_key>},
    {kExecShapeTag, read_each<ReadExecShapeLibraryBranch>},
    {kShapeTag, read_each<read_shape>},
    {kPercussionMapTag, ReadDrumLibrary, kDoesBoth},
    {kPercussionMapPacket, ReadDrumLibrary, kDoesBoth},
    {kOutputChannelTag, ReadOutputRoutesLibrary, kResetsInstruments},
    {kPageFormatPacket, ReadPageFormatLibrary, kRedraws},
    {kAllotmentsTag, ReadOptionLibrary},
    {kOldTextLayoutTag, [](LIBFILE&) {}},  // layouts of texts that aren't there
    {kLayoutOptionsPacket, ReadOptionLibrary},
};

KindReader reader_of(int16_t kind) {
    for (const KindReader& reader : kKindReaders)
        if (reader.kind == kind) return reader;
    if (IsGlobalNumericTag(kind)) return {kind, ReadOptionLibrary, kRedraws};
    return {kind, ReadRecordTreeLibrary};
}

// All lists of the file, each at its first packet. One that ends early, or holds anything else, is damaged.
ORVENA_ERROR load_lists(LIBFILE& file, std::vector<READLIB>& lists) {
    uint32_t length = 0;
    int32_t end = 0;
    if (const ORVENA_ERROR error = file.GetOrvenaFileLen(end)) return error;
    if (file.version) {
        if (const ORVENA_ERROR error = FindOrvenaFileSegment(file, kLibrarySegment, length)) return error;
        end = file.GetOrvenaFilePos() + int32_t(length);
    }
    while (file.GetOrvenaFilePos() < end) {
        if (const ORVENA_ERROR error = file.reader.LoadList(file))
            return error == kFileEnded || error == kUnknownPacket ? kFileDamaged : error;
        if (file.reader.current()->id != kNullPacket) lists.push_back(file.reader);
    }
    return file.GetOrvenaFilePos() == end ? 0 : kFileDamaged;
}

}  // namespace

ORVENA_ERROR ReadLibData(LIBFILE& file, LibraryChanges& changes, const std::function<bool(int16_t)>& go_on) {
    std::vector<READLIB> lists;
    ORVENA_ERROR error = load_lists(file, lists);
    // Without a header only the contents tell that it is a library.
    if (!file.version && (error || lists.empty())) error = kFileKindUnknown;
    if (error) return file.error = error;
    for (const READLIB& list : lists) {
        file.reader = list;
        file.used = {};  // numbers change when copies go
        const KindReader reader = reader_of(file.current_id());
        if (!go_on(reader.kind)) return file.error = kReadingStopped;
        Merging merging(file);
        reader.read(file);
        if (file.error) return file.error;
        merging.strip_copies();
        changes.redraw |= reader.changes.redraw;
        changes.instruments |= reader.changes.instruments;
    }
    return 0;
}
