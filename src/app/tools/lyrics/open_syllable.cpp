#include "app/tools/lyrics/open_syllable.h"

#include <algorithm>
#include <memory>

#include "app/dialogs/targets.h"
#include "app/editing/clips/system_clipboard.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/message_bar.h"
#include "app/shell/music_view.h"
#include "app/shell/view_positions.h"
#include "app/tools/entry_search.h"
#include "app/tools/lyrics/new_verses.h"
#include "app/tools/lyrics/pasted_words.h"
#include "app/tools/lyrics/syllable_field.h"
#include "app/tools/lyrics/typed_syllable.h"
#include "app/tools/text/edit_session.h"
#include "engine/engraving/items/syllable_places.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/missing_characters.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/layout/asks.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/hit_tests.h"
#include "engine/reports/page_space.h"
#include "engine/score/entries/entry_measures.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/sung_notes.h"
#include "engine/score/staves/staff.h"
#include "engine/store/tables/entries.h"
#include "engine/store/undo/undo_info.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/unicode.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "platform/windows/cursors.h"
#include "texts/10109-typing.h"
#include "texts/2900-lyric-edits.h"

namespace {

using platform::command;

// Where a syllable is drawn, or will be; nothing when the page doesn't show its entry.
// `shift`: of a line that isn't there yet.
std::optional<SyllableField::Place> place_of_syllable(const TypedSyllable& syllable, OVPU shift = 0) {
    IMTRACKER cell;
    const ENTREPORT* entry = FindEntryReport(syllable.staff, syllable.measure, syllable.entry, &cell);
    if (!entry || entry->bounds == EBOUNDRECT() || cell.staffScale <= 0) return {};
    const float percent = float(cell.staffScale) / 100;
    const auto in_staff = [percent](const EFRECT& r) {
        return EFRECT(r.left * 100 / percent, r.top * 100 / percent, r.right * 100 / percent,
                      r.bottom * 100 / percent);
    };
    const auto [tag, number] = syllable.lyric;
    const OVPU baseline =
        STAFFSPEC(cell.staff, cell.measure, entry->elapsed).GetHarmonicMidLine(cell.referenceY) +
        FetchLyricBaselineDisp(BaselineOfPiece(syllable.lyric), cell.system, cell.staff, tag, number) +
        OVPU(syllable.assignment.vertOffset) + shift;

    const ESCALING scaling(percent);
    const SyllableBlock block = GetMaxSyllableWidth(syllable.entry);
    const LyricAlignment alignment = GetResolvedLyricAlignJustify(
        syllable.entry, block, cell.flags & kCellStartsSystem && entry->elapsed <= cell.IMTStartODU());
    const float left = in_staff(entry->bounds).left + syllable.assignment.horzOffset;
    const float right = left + GetGraphicsContext().GetStroke();
    Lyric_Object drawn;
    const bool is_drawn = GetLyricReport(cell.staff, cell.measure, syllable.entry, number, tag, drawn) &&
                          drawn.bounds != EBOUNDRECT();
    return SyllableField::Place{percent / GetViewPercent(), float(baseline),
                                [=](float width) {
                                    return CalcLyricStartPos(left, right, std::max(block.width, width), width,
                                                             alignment);
                                },
                                is_drawn ? in_staff(drawn.bounds) : EFRECT()};
}

struct InterruptedTyping {
    TypedPlace place;
    bool stored = false;  // something that no step held before
};
std::optional<InterruptedTyping> interrupted_typing;

void remember_in_last_step(const TypedSyllable& syllable) {
    DOCUNDOINFO step;
    if (!step.GetCurrentUndoInfo(false)) return;
    const TypedPlace place{syllable.staff, syllable.measure, syllable.entry, syllable.lyric};
    SetUndoToolData(step.id, &place, sizeof place);
}

class OnPageEditor {
public:
    OnPageEditor(DocumentWindow& window, const TypedSyllable& syllable)
        : window_(window), syllable_(syllable) {}

    bool Open();
    bool Place();
    bool Store(SyllableEnding ending = kEndAsItIs, bool ends_word = false);
    void Save();
    bool Close();
    bool DoKey(const platform::Event& key);
    void Type(const std::string& text);
    void Paste(const std::string& text);
    TypedPlace place() const {
        return {syllable_.staff, syllable_.measure, syllable_.entry, syllable_.lyric};
    }

    // Keys and clicks come with the view's focus; all else may not.
    void AtPage(const std::function<void()>& work) {
        const StWindowFocus focus(window_);
        window_.GetMusicView().SyncMusicOrigin();
        work();
    }

private:
    void load(EntryPlace place);
    bool bring_into_sight(EntryPlace place) const;
    bool MoveOnPageEdit(std::optional<EntryPlace> to);
    bool step(int direction);
    std::optional<EntryPlace> next_note(EntryPlace from, int direction = 1) const {
        return NextSungNote(syllable_.staff, from, direction);
    }
    bool end_with(char16_t separator, bool backwards);
    std::u16string storable(const std::string& text) const;
    void change_lyric(int step);

    DocumentWindow& window_;
    TypedSyllable syllable_;
    std::optional<OVPU> shift_of_line_;  // nothing: not asked yet for this lyric
    uint32_t saved_step_ = 0;  // that holds what was typed of it before a save
    Target target_{this,
                   &window_.window(),
                   {.become_current =
                        [](bool on) {
                            if (!on) CloseOnPageEdit();
                        },
                    .key = [this](const platform::Event& event) { return window_.HandleKeyPress(event); }}};

public:
    SyllableField field{window_.GetMusicView()};
};

// Shared with whoever is in the middle of a call on it: a key or an alert may close it.
std::shared_ptr<OnPageEditor> on_page_editor;

bool with_on_page_editor(const std::function<bool(OnPageEditor&)>& use) {
    bool answer = false;
    if (const auto editor = on_page_editor) editor->AtPage([&] { answer = use(*editor); });
    return answer;
}

// ---- opening, storing and closing

bool OnPageEditor::Open() {
    if (!place_of_syllable(syllable_) || !TargetHandler::SetCurrentTarget(&target_)) return false;
    window_.GetMusicView().take_focus();
    field.input.on_commit = [](const std::string& text) {
        with_on_page_editor([&](OnPageEditor& editor) { return editor.Type(text), true; });
    };
    field.input.on_compose = [this] { AtPage([this] { field.Show(); }); };
    load(syllable_.place());
    return true;
}

void OnPageEditor::load(EntryPlace place) {
    const LyricName before = syllable_.lyric;
    syllable_ = TypedSyllable(syllable_.staff, place.measure, place.entry, CurrentLyric());
    saved_step_ = 0;
    // The answer takes a look at all notes of the staff.
    if (!shift_of_line_ || syllable_.lyric != before)
        shift_of_line_ = IsSung(syllable_.staff, syllable_.lyric)
                             ? OVPU(0)
                             : ShiftOfNewLyric(syllable_.staff, syllable_.lyric);
    LyricInst = syllable_.staff, LyricMeas = place.measure, LySyll = syllable_.assignment.syllable;
    field.Load(syllable_.text, syllable_.font);
    RefreshBaseLineWnd(true);
    Place();
}

bool OnPageEditor::Place() {
    const auto place = place_of_syllable(syllable_, shift_of_line_.value_or(0));
    if (place) field.Show(*place);
    return place.has_value();
}

bool OnPageEditor::Store(SyllableEnding ending, bool ends_word) {
    const auto last_step = [] {
        DOCUNDOINFO step;
        return step.GetCurrentUndoInfo(false) ? step.id : 0;
    };
    const bool joins = saved_step_ && saved_step_ == last_step();
    if (!syllable_.SaveOnPageSyll(field.text(), ending, ends_word)) return false;
    if (joins) MergeUndoTransactions(saved_step_, kLastTransaction, kUndoTypeSyllable);
    saved_step_ = last_step();
    remember_in_last_step(syllable_);
    shift_of_line_ = OVPU(0);
    syllable_ = TypedSyllable(syllable_.staff, syllable_.measure, syllable_.entry, syllable_.lyric);
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

void OnPageEditor::Save() {
    field.input.finish();
    Store();
}

bool OnPageEditor::Close() {
    const bool stored = Store();
    if (TargetHandler::GetCurrentTarget() == &target_) TargetHandler::UnTarget();
    return stored;
}

// ---- from note to note

bool OnPageEditor::bring_into_sight(EntryPlace place) const {
    const EHRECT strip = LyricBaseLine.CalcBaselineRect();
    const DUNIT half = (strip.bottom - strip.top) / 2;
    const EHRECT margins{half, BASELINE_WINDOW::kWidth, half, 0};
    eEntryInfo drawn;
    if (MoveToMeasure(syllable_.staff, place.measure, kThisMeasure, &margins) < 0 ||
        !drawn.FindSpecificEntry(place.entry, syllable_.staff, place.measure))
        return false;
    // A measure can be wider than the view.
    MusicView& view = window_.GetMusicView();
    if (drawn.hardX > view.GetMusicRect().right - BASELINE_WINDOW::kWidth) {
        view.PixelScroll(drawn.hardX.value - int32_t(view.width() / 2), 0);
        view.page_cache();
    }
    return true;
}

// False when there is nowhere to go. The same syllable is open anew then, and what is typed is added to it.
bool OnPageEditor::MoveOnPageEdit(std::optional<EntryPlace> to) {
    if (to && bring_into_sight(*to)) return load(*to), true;
    bring_into_sight(syllable_.place());
    load(syllable_.place());
    field.ReplaceSelection(std::u16string(field.text()));
    field.Show();
    return false;
}

// To the next entry, whatever it is.
bool OnPageEditor::step(int direction) {
    const int16_t layer = LayerOfEntry(syllable_.staff, syllable_.measure, syllable_.entry);
    LayerWalk walk(syllable_.staff, layer, syllable_.place(), direction);
    return MoveOnPageEdit(walk.next() ? std::optional(walk.place()) : std::nullopt);
}

bool OnPageEditor::end_with(char16_t separator, bool backwards) {
    if (separator == u' ' && !backwards && field.IsAtEdge(true) && IsVerseNumber(field.text())) {
        field.ReplaceSelection({&kNoBreakSpace, 1});
        field.Show();
        return true;
    }
    const bool is_line = separator == u'-' || separator == u'_';
    const SyllableEnding ending = is_line            ? SyllableEnding(separator)
                                  : separator < u' ' ? kEndAsItIs
                                                     : kEndInBlank;
    Store(ending, separator != u'\r' && !backwards);
    const int direction = backwards ? -1 : 1;
    return ending == kEndAsItIs ? step(direction) : MoveOnPageEdit(next_note(syllable_.place(), direction));
}

// Downwards as far as the first lyric that no note sings yet.
void OnPageEditor::change_lyric(int step) {
    Store();
    const int number = LyNumb + step;
    if (number < 1 || number > LyricData::kMostLyrics) return;
    if (step > 0 && number > GetHighestLyricNumber(LyTag) + 1) return;
    LyNumb = int16_t(number);
    RefreshBaseLineWnd(false);
    MoveOnPageEdit(syllable_.place());
}

// ---- keys

// Nothing, and a message, when no font holds all of it.
std::u16string OnPageEditor::storable(const std::string& text) const {
    std::string missing;
    const std::u16string typed = PreviewTypedText(text, field.font().id, missing);
    if (!missing.empty())
        TmxMessageBox(nullptr, kOkBox | kCautionSign, AboutMissingCharacter(missing), missing);
    return typed;
}

// Behind the last note, the next syllable would take the place of this one.
void OnPageEditor::Type(const std::string& text) {
    const std::u16string typed = storable(text);
    for (size_t at = 0; at < typed.size() && on_page_editor.get() == this; ++at) {
        if (!EndsTypedSyllable(typed[at])) {
            field.ReplaceSelection(typed.substr(at, 1));
        } else if (!end_with(typed[at], false) && at + 1 < typed.size()) {
            platform::beep();
            break;
        }
    }
    field.Show();
}

void OnPageEditor::Paste(const std::string& text) {
    const std::u16string typed = storable(WithPlainHyphens(text));
    if (typed.empty()) return;
    if (DivideWords(typed).empty()) return void(end_with(std::max(typed[0], u' '), false));
    const bool is_free = field.text().empty() && syllable_.text.empty();
    field.ReplaceSelection(typed);
    const std::u16string pasted = field.text();
    if (std::ranges::none_of(pasted, EndsTypedSyllable)) return;

    const std::vector<PastedSyllable> syllables = DivideWords(pasted);
    EntryPlace first = syllable_.place();
    if (is_free && syllables.size() > 1 && !TakesSyllable(HENTRY(first.entry)))
        first = next_note(first).value_or(first);
    const std::vector<EntryPlace> notes = LayWords(syllable_.staff, first, syllable_.lyric, syllables);
    NewUpdateMusicView(kUpdateSoon);
    if (notes.empty()) return load(syllable_.place()), TellNoRoomForSyllable();
    remember_in_last_step(syllable_);
    shift_of_line_ = OVPU(0);

    const auto left = std::span(syllables).subspan(notes.size());
    const bool leads_on = left.empty() && EndsTypedSyllable(pasted.back());
    if (!leads_on || !MoveOnPageEdit(next_note(notes.back()))) {
        MoveOnPageEdit(notes.back());
        field.ReplaceSelection(std::u16string(field.text()));  // more can be added to it
    }
    field.Show();
    if (const int words = CountWords(left))
        TmxMessageBox(nullptr, kOkBox | kCautionSign, kWordsLeftOver, words, to_utf8(left.front().text));
}

bool OnPageEditor::DoKey(const platform::Event& key) {
    const bool backspace = key.character == platform::kBackspaceKey;
    const bool right = key.key == platform::kRightKey, sideways = right || key.key == platform::kLeftKey;
    const bool is_return = key.key == platform::kReturnKey || key.key == platform::kEnterKey;
    if (backspace && field.text().empty())
        return Store(), MoveOnPageEdit(next_note(syllable_.place(), -1)), true;
    if (sideways && field.IsAtEdge(right) && !key.shift()) return Store(), step(right ? 1 : -1), true;
    if (field.DoKey(key)) return field.Show(), true;
    switch (key.key) {
        case platform::kEscapeKey:
            return CloseOnPageEdit(), true;
        case platform::kUpKey:
        case platform::kDownKey:
            return change_lyric(key.key == platform::kUpKey ? -1 : 1), true;
        case platform::kSpaceKey:
        case platform::kTabKey:
        case platform::kReturnKey:
        case platform::kEnterKey:
            if (key.command() || key.character > U' ') break;  // some keyboards type a no-break space so
            return end_with(key.key, key.shift() && !is_return), true;
    }
    const std::string typed = key.command() ? std::string() : TextTypedBy(key);
    if (!typed.empty()) Type(typed);
    return !typed.empty();
}

// ---- clicks

// What is seen there, in whichever verse and however near to the next staff. Tall letters reach into the line
// above.
std::optional<TypedSyllable> SyllableAt(EHPOINT place) {
    HitList hits;
    HitTestEPage({place.v, place.h, place.v, place.h}, kReportLyric, kHitRests, hits);
    std::optional<TypedSyllable> nearest;
    int32_t least = INT32_MAX;
    for (const HitList_Item& hit : hits) {
        const auto* drawn = dynamic_cast<const Lyric_Object*>(hit.report());
        if (!drawn || !hit.cell() || !hit.entry()) continue;
        const OVPU middle = to_ovpu((drawn->bounds.top + drawn->bounds.bottom) / 2);
        const int32_t distance = std::abs((middle - device_to_page(place).y).value);
        if (distance >= least) continue;
        nearest.emplace(hit.cell()->staff, hit.cell()->measure, hit.entry()->entnum,
                        LyricName{drawn->tag, drawn->lyric});
        least = distance;
    }
    return nearest;
}

void open_on_staff(int16_t staff, EntryPlace place) {
    LyricInst = staff, LyricMeas = place.measure;
    // The verse that was typed last may be another staff's third.
    if (!IsSung(staff, CurrentLyric()) && !IsSung(staff, {LyTag, 1})) LyNumb = 1;
    RefreshBaseLineWnd(true);
    HardResetMessage();
    OpenOnPageEdit(staff, place.measure, place.entry);
}

// For who types without a mouse.
bool open_first_note_in_sight() {
    IMTRACKER cell;
    if (topleft_imt(&cell, false, kStaffTrack) < 0) return false;
    for (LayerWalk walk(cell.staff, 0, {cell.measure, 0}, 1); walk.next();)
        if (TakesSyllable(walk.entry)) return open_on_staff(cell.staff, walk.place()), true;
    return false;
}

}  // namespace

void OpenOnPageEdit(int16_t staff, int16_t measure, int32_t entry) {
    CloseOnPageEdit();
    DocumentWindow* window = GetCurrentDocumentWindow();
    if (!window) return;
    window->GetMusicView().page_cache();
    auto opened =
        std::make_shared<OnPageEditor>(*window, TypedSyllable(staff, measure, entry, CurrentLyric()));
    if (opened->Open()) on_page_editor = std::move(opened);
}

bool CloseOnPageEdit() {
    with_on_page_editor([](OnPageEditor& editor) { return editor.field.input.finish(), true; });
    const auto editor = std::exchange(on_page_editor, nullptr);
    bool stored = false;
    if (editor) editor->AtPage([&] { stored = editor->Close(); });
    return stored;
}

bool InterruptTyping() {
    if (on_page_editor) interrupted_typing = {on_page_editor->place()};
    const bool stored = CloseOnPageEdit();
    if (interrupted_typing) interrupted_typing->stored = stored;
    return stored;
}

std::optional<TypedPlace> PlaceOfTypedWords(const DOCUNDOINFO& step) {
    return step.tool == TTID_Lyric ? step.ToolDataAs<TypedPlace>() : std::nullopt;
}

void GoOnTyping(const DOCUNDOINFO& step) {
    const auto typing = std::exchange(interrupted_typing, std::nullopt);
    if (!typing) return;
    TypedPlace place = typing->place;
    if (!typing->stored) {
        if (const auto words = PlaceOfTypedWords(step))
            place = *words;
        else if (!IsImtInSight(find_imt(place.staff, place.measure, nullptr)))
            return;
    }
    LyTag = place.lyric.tag, LyNumb = place.lyric.number;
    MoveToMeasure(place.staff, place.measure);
    OpenOnPageEdit(place.staff, place.measure, place.entry);
}

void SaveOnPageEdit() {
    with_on_page_editor([](OnPageEditor& editor) { return editor.Save(), true; });
}

// The view may be in the middle of painting, where nothing is stored.
void PlaceOnPageEdit() {
    if (!on_page_editor || with_on_page_editor(&OnPageEditor::Place)) return;
    platform::post([which = std::weak_ptr(on_page_editor)] {
        if (on_page_editor == which.lock() && !with_on_page_editor(&OnPageEditor::Place)) CloseOnPageEdit();
    });
}

std::optional<std::string> GetOnPageText() {
    return on_page_editor ? std::optional(to_utf8(on_page_editor->field.text())) : std::nullopt;
}

bool LyOnPage_KeyDownTask(const platform::Event& key) {
    if (!on_page_editor && key.key == platform::kReturnKey) return open_first_note_in_sight();
    return with_on_page_editor([&](OnPageEditor& editor) { return editor.DoKey(key); });
}

// ---- mouse and menus

bool LyOnPage_SetCursor(EHPOINT mouse) {
    if (!on_page_editor || !on_page_editor->field.Holds(mouse)) return false;
    GetCurrentMusicView()->set_cursor(platform::kTextCursor);
    return true;
}

// The entry is the one that was seen at the click: storing may move the music.
void LyOnPage_MouseClickTask(const TM_MOUSECLICK_DATA& click) {
    if (const auto editor = on_page_editor; editor && editor->field.Holds(click.point)) {
        editor->field.input.finish();
        return editor->field.TrackSelection(click.event);
    }
    const std::optional<TypedSyllable> syllable = SyllableAt(click.point);
    IMTRACKER cell;
    const int16_t index = GetClosestIMT(click.point, &cell);
    const int32_t entry = FindEntryForWords(click.point, click.shift, cell).entnum;
    CloseOnPageEdit();
    if (DragLyricBaseline(click.point) || index < 0) return;
    if (syllable) {
        LyTag = syllable->lyric.tag, LyNumb = syllable->lyric.number;
        RefreshBaseLineWnd(false);
        open_on_staff(syllable->staff, syllable->place());
    } else if (entry) {
        open_on_staff(cell.staff, {cell.measure, entry});
    } else {
        LyricInst = cell.staff, LyricMeas = cell.measure;
        RefreshBaseLineWnd(true);
        HardMessage(kNoNoteForWords);
    }
}

bool LyOnPage_EditCommand(platform::Command code) {
    return with_on_page_editor([code](OnPageEditor& editor) {
        SyllableField& field = editor.field;
        field.input.finish();
        if (code == command("sall")) {
            field.SelectAll();
        } else if (code == command("past")) {
            editor.Paste(gSystemClipService.GetClipboardData(kPlainTextClip).value_or(""));
        } else if (code != command("copy") && code != command("cut ")) {
            return false;
        } else if (!field.selected().empty()) {
            gSystemClipService.PutClipboardData(kPlainTextClip, to_utf8(field.selected()), true);
            if (code == command("cut ")) field.ReplaceSelection({});
        }
        return field.Show(), true;
    });
}

void LyOnPage_AdjustEditMenu(platform::Menu& menu) {
    if (!on_page_editor) return;
    for (platform::MenuItem& item : menu.items) {
        if (item.code == command("cut ") || item.code == command("copy"))
            item.enabled = !on_page_editor->field.selected().empty();
        if (item.code == command("past")) item.enabled = gSystemClipService.HasDataType(kPlainTextClip);
    }
}
