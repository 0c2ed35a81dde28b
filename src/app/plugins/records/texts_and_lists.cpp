// Texts and lists of numbers, which are as long as they are. Steps go from one key to the next.
#include <algorithm>
#include <vector>

#include "app/plugins/records/general_kinds.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/text_kinds.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/styled_text.h"
#include "engine/text/syllables.h"

namespace plugins {

namespace {

constexpr char kNewText[] = "X";

class LongForm : public RecordKind {
    bool is_read_by_steps() const override { return false; }
    bool always_tells_size() const override { return false; }
};

// Under one number.
class OtherLongForm : public LongForm {
    bool Delete(const RecordCall& call) const override {
        return DeleteOthersMultiple(call.tag, call.id.other.number);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return step_to_next_number(call, forward);
    }
};

class OtherTextForm : public OtherLongForm {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        const auto& key = call.id.other;
        const bool found = key.place >= 0 && ExistOther(call.tag, key.number, key.place);
        if (found) reply.put_text(LoadStringFromOthers(call.tag, key.number, key.place));
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        if (!given.is_given()) return false;
        SaveStringToOthers(call.tag, call.id.other.number, 0, given.text());
        return true;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        if (!choose_other_number(call)) return false;
        SaveStringToOthers(call.tag, call.id.other.number, 0, given.is_given() ? given.text() : kNewText);
        return true;
    }
};

class NumberListForm : public OtherLongForm {
    static constexpr size_t kMostNumbers = 256;

    // Their size is told in numbers, with the 0 behind the last.
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        std::vector<int16_t> numbers =
            LoadTwobyteArrayFromOthers(call.tag, call.id.other.number, 0, kMostNumbers);
        if (numbers.empty()) return false;
        if (numbers.back() != 0) numbers.push_back(0);
        if (reply.asks_for_size())
            reply.skip(numbers.size());
        else
            reply.put(numbers.data(), numbers.size() * sizeof numbers[0]);
        return true;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        if (!given.is_given()) return false;
        std::vector<int16_t> numbers(std::min(given.bytes().size() / sizeof(int16_t), kMostNumbers));
        if (!numbers.empty())
            std::memcpy(numbers.data(), given.bytes().data(), numbers.size() * sizeof numbers[0]);
        numbers.erase(std::ranges::find(numbers, 0), numbers.end());
        SaveArrayToOthers(call.tag, call.id.other.number, 0, numbers.data(),
                          numbers.size() * sizeof numbers[0]);
        return true;
    }
    // An empty one is a record of zeros.
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        if (!choose_other_number(call)) return false;
        return given.is_given() ? Save(call, given) : SaveOther(call.tag, call.id.other.number, 0, nullptr);
    }
};

class DetailTextForm : public LongForm {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        const auto& key = call.id.detail;
        const bool found = key.place >= 0 && ExistDetail(call.tag, key.first, key.second, key.place);
        if (found) reply.put_text(LoadStringFromDetails(call.tag, key.first, key.second, key.place));
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        if (!given.is_given()) return false;
        SaveStringToDetails(call.tag, call.id.detail.first, call.id.detail.second, 0, given.text());
        return true;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        if (!choose_detail_numbers(call)) return false;
        SaveStringToDetails(call.tag, call.id.detail.first, call.id.detail.second, 0,
                            given.is_given() ? given.text() : kNewText);
        return true;
    }
    bool Delete(const RecordCall& call) const override {
        return DeleteDetailsMultiple(call.tag, call.id.detail.first, call.id.detail.second);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        auto& from = call.id.detail;
        eDetailKey key{call.tag, from.first, from.second, forward ? kAfterLastInci : int16_t(0)};
        if (!key.SweepDetails(call.tag, 0, 0, forward)) return false;
        from = {key.cmper1, key.cmper2, 0, 0};
        return true;
    }
};

// Texts with commands, which plug-ins get as words.
class DocumentTextForm : public LongForm {
    static uint16_t& number(const RecordCall& call) { return call.id.other.number; }

    static STYLED_TEXT_STREAM new_text(int16_t kind) {
        STYLED_TEXT_STREAM text;
        text.m_DefaultStyle.font = GetDefaultSyllFont(kind);
        return text;
    }
    // The effects of expressions were told by one command for each.
    static std::string with_old_effects(std::string text) {
        constexpr std::string_view kCommand = "^nfx";
        constexpr uint16_t kNotTold = kFontHidden;
        for (size_t at = 0; (at = text.find(kCommand, at)) != text.npos;) {
            const size_t end = std::min(text.find(')', at), text.size() - 1) + 1;
            TEXTSTYLE style;
            proc_caret(style, std::string_view(text).substr(at, end - at));
            const std::string old = CreatePreR9EfxFormatString(style.font.effects & ~kNotTold);
            text.replace(at, end - at, old);
            at += old.size();
        }
        return text;
    }

    static std::string words(const RecordCall& call) {
        STYLED_TEXT_STREAM text = new_text(call.tag);
        text.LoadRawTextBlock(call.tag, number(call));
        return call.is_before(PX_VERSION_9) ? with_old_effects(text.GetText(true)) : text.GetText(true);
    }

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        if (!DoesRawTextBlockExist(call.tag, number(call))) return false;
        reply.put_text(words(call));
        return true;
    }
    // A text that is left alone keeps its commands as they are written.
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        if (!given.is_given()) return false;
        const bool is_unchanged =
            DoesRawTextBlockExist(call.tag, number(call)) && given.text() == words(call);
        return is_unchanged || store(call, given.text());
    }
    static bool store(const RecordCall& call, const std::string& given) {
        if (call.tag == kFileInfoText) return put_text(call.tag, number(call), given);
        STYLED_TEXT_STREAM text = new_text(call.tag);
        text.LoadText(given);
        return text.SaveRawTextBlock(call.tag, number(call));
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        if (number(call) == kNewNumber) number(call) = GetNewTextBlockNumber(call.tag);
        return store(call, given.is_given() ? given.text() : kNewText);
    }
    bool Delete(const RecordCall& call) const override { return DeleteRawText(call.tag, number(call)); }
    bool Step(const RecordCall& call, bool forward) const override {
        const uint16_t next = next_text(call.tag, number(call), forward);
        if (next) number(call) = next;
        return next != 0;
    }
    bool is_read_by_steps() const override { return true; }
};

}  // namespace

bool step_to_next_number(const RecordCall& call, bool forward) {
    auto& from = call.id.other;
    eOtherKey key{call.tag, from.number, forward ? kAfterLastInci : int16_t(0)};
    if (!key.SweepOthers(call.tag, 0, forward)) return false;
    from.number = key.cmper, from.place = 0;
    return true;
}

const RecordKind& OtherTexts() { return the_only<OtherTextForm>(); }
const RecordKind& DetailTexts() { return the_only<DetailTextForm>(); }
const RecordKind& NumberLists() { return the_only<NumberListForm>(); }
const RecordKind& DocumentTexts() { return the_only<DocumentTextForm>(); }

}  // namespace plugins
