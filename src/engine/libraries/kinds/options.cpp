#include <map>
#include <utility>

#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/kinds/kind_readers.h"
#include "engine/libraries/kinds/library_kinds.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/libraries/packets/old_packets.h"
#include "engine/libraries/packets/option_packets.h"
#include "engine/store/options/option_places.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"

namespace {

constexpr int16_t kLayoutOption = 108;
constexpr uint16_t kBuiltInKeys = 2;  // major and minor: the octaves of their signatures depend on the clef

// Each option replaces that of the document; behind it come the fonts and shapes that it names.
class OptionReader {
public:
    explicit OptionReader(LIBFILE& file) : file_(file), kind_(file.current_id()) {}

    void read() {
        if (kind_ == kClefChartOption) delete_key_octaves();
        while (const int16_t id = file_.current_id()) {
            if (IsGlobalNumericTag(id))
                read_option(id);
            else if (id == kLayerAttributesTag || id == kAllotmentsTag)
                replace_all(id);
            else if (id == kShapeTag)
                read_shape(uint16_t(file_.reader.current()->cmper));
            else if (id == kFontNamePacket || id == kFontTag)
                read_font(uint16_t(file_.reader.current()->cmper));
            else if (kind_ != kClefChartOption || !read_key_table(id))
                read_layout_options();
        }
        if (file_.error) return;
        store_options();
        UnpackGlobals();
        follow_numbers();
        if (kind_ == kAllotmentsTag && !has_layout_options_) DefaultLayoutOptions.useAllotments = true;
        PackGlobals();
    }

private:
    using Numbers = std::map<int16_t, int16_t>;  // in the document, by that in the library

    void read_option(int16_t tag) {
        while (const auto packet = file_.take<OTLIB>(tag)) options_[tag].push_back(packet->record);
        option_ = tag;
    }

    void store_options() {
        if (file_.version < kCurrentFileVersion) {
            PackGlobals();  // the conversion needs the variables
            options_ = ConvertOldLibraryOptions(file_, options_);
        }
        for (const auto& [tag, records] : options_) {
            // An older clef chart is shorter, and the document keeps its last clefs.
            if (tag != kClefChartOption) DeleteOthersMultiple(tag, kOptionsCmper);
            for (int16_t inci = 0; inci < std::min<int64_t>(std::ssize(records), kMaxIncis); ++inci)
                SaveOther(tag, kOptionsCmper, inci, &records[size_t(inci)]);
        }
    }

    void replace_all(int16_t tag) {
        SweepDeleteOthers(tag);
        while (const auto packet = file_.take<OTLIB>(tag)) CreateOther(tag, packet->cmper, &packet->record);
    }

    void read_shape(uint16_t number) {
        shapes_[option_][int16_t(number)] = int16_t(ReadShapeDefLibraryBranch(file_));
    }
    void read_font(uint16_t number) {
        const auto font = ReadFontLibraryBranch(file_);
        if (!font) return;
        fonts_[option_][int16_t(number)] = *font;
        // Before there was a table of fonts, each option named its own.
        if (file_.version <= kLastOfReleaseTwo) fonts_[kFontsOption][int16_t(number)] = *font;
    }

    void read_layout_options() {
        if (const auto packet = file_.take<LAYOPTLIB>()) {
            const LAYOUT_GLOBALS stored(packet->GetLayoutOptions());
            SaveArrayToOthers(kLayoutOption, kOptionsCmper, 0, &stored, sizeof stored);
            has_layout_options_ = true;
        } else {
            file_.next();
        }
    }

    static void delete_key_octaves() {
        for (uint16_t key = 0; key < kBuiltInKeys; ++key) {
            DeleteKeyAttributes(key);
            for (uint16_t clef = 0; clef < kClefs; ++clef)
                for (const int16_t tag : {kKeyFlatOctavesTag, kKeySharpOctavesTag})
                    DeleteDetailsMultiple(tag, key, clef);
        }
    }

    bool read_key_table(int16_t id) {
        if (file_.reader.current()->cmper >= kBuiltInKeys) return false;
        if (id == kKeyAttributesTag) return ReadKeyAttributes(file_, file_.reader.current()->cmper);
        if (id != kKeyFlatOctavesTag && id != kKeySharpOctavesTag) return false;
        const auto packet = file_.take<DTLIB>(id);
        if (packet && packet->cmper2 < kClefs)
            CreateDetail(id, packet->cmper, packet->cmper2, &packet->record);
        return packet != nullptr;
    }

    // Each number is looked up once, so that none is changed twice.
    void follow_numbers() {
        const auto follow = [](const Numbers& numbers, auto& number) {
            if (const auto found = numbers.find(int16_t(number)); found != numbers.end())
                number = std::remove_reference_t<decltype(number)>(found->second);
        };
        if (options_.contains(kFontsOption)) {
            const Numbers& fonts = fonts_[kFontsOption];
            // The second release had no table of fonts: a number says nothing unless its font has come along.
            const bool needs_name = file_.version <= kLastOfReleaseTwo;
            for (size_t i = 0; i < OrvenaFonts.size(); ++i)
                if (ORVENAFONT& font = OrvenaFonts[i];
                    needs_name && font.id != kMusicFontID && !fonts.contains(font.id))
                    font = fonts_before_[i];
                else
                    follow(fonts, font.id);
        }
        for (STEMCONNECT& stem : StemConnections) follow(fonts_[kStemConnectionsOption], stem.font);
        for (ORVENAFONT& font : ExtractPartsInfo.fonts) follow(fonts_[kPartsPagesOption], font.id);
        for (NewInsertSymInfo& symbol : gInsertSymInfo) follow(fonts_[kInsertSymbolsOption], symbol.fontID);
        follow(shapes_[kMeasureRestOption], DefaultMultiMeasRest.shapeID);
        for (CLEFDEF& clef : ClefChart) {
            if (clef.flags & kClefHasOwnFont) follow(fonts_[kClefChartOption], clef.font);
            if (clef.flags & kClefIsShape) follow(shapes_[kClefChartOption], clef.shape);
        }
    }

    LIBFILE& file_;
    const int16_t kind_;
    const decltype(OrvenaFonts) fonts_before_ = OrvenaFonts;
    OptionRecords options_;
    int16_t option_ = 0;  // which names what comes
    std::map<int16_t, Numbers> fonts_, shapes_;
    bool has_layout_options_ = false;
};

}  // namespace

void ReadOptionLibrary(LIBFILE& file) { OptionReader(file).read(); }

void ReadPageFormatLibrary(LIBFILE& file) {
    if (const auto packet = file.take<PAGEFORMATLIB>()) uPageFormat = packet->record;
    if (const auto packet = file.take<EXTRACTPARTSINFOLIB>()) {
        const auto fonts = std::to_array(ExtractPartsInfo.fonts);  // those of the library have other numbers
        ExtractPartsInfo = packet->record;
        std::ranges::copy(fonts, ExtractPartsInfo.fonts);
    }
    for (PAGEFORMAT* format : {&uPageFormat, &ExtractPartsInfo.pageFormat})
        if (const auto packet = file.take<PAGEFORMATLIB2>())
            format->systemPercent = packet->systemPercent, format->staffHeight = packet->staffHeight;
    PackGlobals();
    UnpackGlobals();  // which limits them
}
