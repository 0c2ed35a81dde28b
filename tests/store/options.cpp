#include "engine/store/options/options.h"

#include <gmock/gmock.h>

#include <functional>

#include "engine/store/document_store.h"
#include "engine/store/options/option_places.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/undo_steps.h"

namespace {

using namespace option_places;
using testing::IsEmpty;
using testing::SizeIs;

std::span<uint16_t> symbols(int first, int count) { return std::span(MusicSymbols).subspan(first, count); }

template <class T>
void change(const Word&, T& value) {
    if constexpr (std::is_same_v<T, bool>)
        value = !value;
    else if constexpr (std::is_floating_point_v<T>)
        value += 0.7f;
    else
        value = T(int32_t(value) + 1);
}
template <class T, size_t kExtent>
void change(const Word& place, std::span<T, kExtent> values) {
    for (T& value : values) change(place, value);
}
template <class T>
void change(const Record&, T& value) {
    reinterpret_cast<uint8_t*>(&value)[0] ^= 1;
}
template <size_t kExtent>
void change(const Record&, std::span<std::byte, kExtent> bytes) {
    bytes[0] ^= std::byte{1};
}

struct Option {
    std::string name;
    std::function<void()> change;
};
template <class Place, class T>
void add(std::vector<Option>& options, const char* name, const Place& place, T&& value) {
    if constexpr (std::is_same_v<Place, Nowhere> || std::is_same_v<T, int>)
        return;
    else if constexpr (std::is_lvalue_reference_v<T>)
        options.push_back({name, [place, &value] { change(place, value); }});
    else  // a span
        options.push_back({name, [place, value] { change(place, value); }});
}

std::vector<Option> all_options() {
    std::vector<Option> options;
#define OPTION(type, name, value, place) add(options, #name, place, name);
#define TABLE(name, standard, place) add(options, #name, place, name);
#define STORED(memory, place) add(options, #memory, place, memory);
#include "engine/store/options/option_table.h"
    return options;
}

// The options as they are now, to name those that differ later.
class Snapshot {
public:
    Snapshot() {
#define OPTION(type, name, value, place) keep(#name, name);
#define TABLE(name, standard, place) keep(#name, name);
#define STORED(memory, place)
#include "engine/store/options/option_table.h"
    }
    std::vector<std::string> differing() const {
        std::vector<std::string> names;
        for (const auto& [name, is_same] : options_)
            if (!is_same()) names.push_back(name);
        return names;
    }

private:
    template <class T>
    void keep(const char* name, const T& value) {
        options_.emplace_back(name, [copy = value, &value] { return copy == value; });
    }
    std::vector<std::pair<std::string, std::function<bool()>>> options_;
};

class Options : public testing::Test {
protected:
    Options() {
        DeleteAllDocumentRecords();
        SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
        ResetGlobals();
    }
    ~Options() override { ResetGlobals(); }
    StCurrentDocument document_{1};
};

TEST_F(Options, EachIsKeptWithoutTouchingAnother) {
    const Snapshot standard;
    UnpackGlobals();
    EXPECT_THAT(standard.differing(), IsEmpty()) << "a document without option records";
    for (const Option& option : all_options()) {
        SCOPED_TRACE(option.name);
        option.change();
        EXPECT_THAT(standard.differing(), SizeIs(1));
        const Snapshot changed;
        PackGlobals();
        ResetGlobals();
        EXPECT_THAT(standard.differing(), IsEmpty());
        UnpackGlobals();
        EXPECT_THAT(changed.differing(), IsEmpty());
        ResetGlobals();
    }
}

TEST_F(Options, LieWhereDocumentsHaveThem) {
    MaxSlurStretch = 70000;
    gMultFretItemsPerStr = true;
    SlurAvoidAccidentals = false;
    uMAXSLOPE = -5;
    PackGlobals();
    const struct {
        int16_t tag, inci, word;
        uint16_t value;
    } places[] = {{65, 0, 0, 1},   {65, 0, 1, 4464},  {55, 1, 3, 15},     {55, 1, 4, 16960},
                  {55, 1, 5, 1},   {64, 0, 4, 1},     {34, 0, 0, 0xFFFB}, {29, 0, 5, 6},
                  {20, 0, 1, 207}, {54, 0, 3, 64768}, {108, 0, 1, 360},   {91, 0, 0, 3168}};
    for (const auto& place : places) {
        OTHERBLOCK record;
        LoadOther(place.tag, kOptionsCmper, place.inci, &record);
        EXPECT_EQ(record.words[place.word], place.value) << place.tag << " " << place.inci;
    }
}

TEST_F(Options, OfOtherProgramsAreRepaired) {
    const auto store = [](int16_t tag, int word, int value) {
        OTHERBLOCK record;
        LoadOther(tag, kOptionsCmper, 0, &record);
        record.words[word] = uint16_t(value);
        SaveOther(tag, kOptionsCmper, 0, &record);
        UnpackGlobals();
    };
    store(29, 4, 0);
    EXPECT_EQ(BEZIERSTEP, 16);
    store(29, 4, 300);
    EXPECT_EQ(BEZIERSTEP, 128);
    store(64, 4, 1);
    EXPECT_FALSE(SlurAvoidAccidentals);
    store(64, 4, 0);
    EXPECT_TRUE(SlurAvoidAccidentals);

    // Spacing options of the old form, partly in the other byte order, make place for today's.
    const uint16_t old_layout[][6] = {{2, 100, 900, 12, 36, 1}, {0, 0, 2, 100, 0, 0}, {0x343F}};
    SaveAllOthers(103, kOptionsCmper, old_layout, 3);
    UnpackGlobals();
    EXPECT_EQ(DefaultLayoutOptions.minMeasureWidth, 100);
    EXPECT_EQ(DefaultLayoutOptions.referenceDuration, 512);
    EXPECT_EQ(DefaultLayoutOptions.referenceWidth, 100);
    EXPECT_FLOAT_EQ(DefaultLayoutOptions.ratio, 1.618f);
    const LAYOUT_OPTIONS read = DefaultLayoutOptions;
    PackGlobals();
    EXPECT_FALSE(ExistOther(103, kOptionsCmper));
    UnpackGlobals();
    EXPECT_EQ(DefaultLayoutOptions, read);
}

TEST_F(Options, FollowUndoAndAreKeptQuietlyWhenADocumentIsLeft) {
    PackGlobalsUnlogged();
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
    EXPECT_EQ(GetLastTransactionID(), 0u);

    Edit edit(1);
    uSTEMLENGTH = 90;
    gHorizontalGuides = {{100, 0}, {200, 0}};
    PackGlobals();
    edit.end();
    UndoOrvenaEdit();
    EXPECT_EQ(uSTEMLENGTH, 84);
    EXPECT_TRUE(gHorizontalGuides.empty());

    uSTEMLENGTH = 85;
    PackGlobalsUnlogged();
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
    EXPECT_TRUE(RedoOrvenaEdit()) << "nothing new, so the redo is still there";
    EXPECT_EQ(uSTEMLENGTH, 90);
    EXPECT_EQ(gHorizontalGuides.size(), 2u);
}

}  // namespace
