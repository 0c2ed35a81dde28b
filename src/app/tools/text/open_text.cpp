#include "app/tools/text/open_text.h"

#include <memory>

#include "app/dialogs/targets.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/music_view.h"
#include "app/tools/draggers.h"
#include "app/tools/selection_table.h"
#include "app/tools/text/edit_session.h"
#include "app/tools/text/text_handles.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/reports/page.h"
#include "engine/store/current_document.h"
#include "engine/store/undo/undo_info.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/text/caret_text.h"
#include "engine/text/file_info.h"
#include "engine/text/inserts.h"
#include "engine/utility/message_box.h"
#include "platform/event_loop.h"
#include "texts/10109-typing.h"
#include "texts/3700-text-edits.h"

namespace {

void tell_no_room_for_text() { TmxMessageBox(nullptr, kOkBox | kStopSign, kTextNotStored); }

// The step that made a new block, and what the document was before it.
struct TextCreation {
    uint32_t step = 0;
    EDIRTYFLAG dirty_before = kDocumentChanged;
};

class EDIT_TEXT_INFO final : public TextEditorHost {
public:
    EDIT_TEXT_INFO(DocumentWindow& window, const SelectionKey& key, TextCreation creation)
        : key(key), window_(window), page_(GetCurrentEPagePtr()->number), creation_(creation) {}

    bool Open();
    bool IsShown() const;
    void Place();
    void Save();
    bool Close();

    void AtText(const std::function<void()>& work) override {
        const StWindowFocus focus(window_);
        window_.GetMusicView().SyncMusicOrigin();
        const ESCALING scaling(GetViewPercent() * scale_);
        work();
    }

    const SelectionKey key;

private:
    platform::View& view() override { return window_.GetMusicView(); }
    Overlay& overlay() override { return window_.GetMusicView().overlay(); }
    float scale() const override { return scale_; }
    void TextCommitted(const std::string& text) override {
        WithOpenText([&](EDIT_TEXT_BLOCK_SESSION& editor) { return editor.DoType(text), true; });
    }
    void FrameResized(EPOINT moved) override;

    // Undo, or an edit from elsewhere, may have given its number to another text.
    bool is_assigned() const { return TextAssignment(key).block() == editor.m_nTextBlockID; }
    void spell_out();
    void store_spelled_out(ALIGNED_TEXT_BLOCK& text) const;
    bool store();
    void update_views(bool stored);

    DocumentWindow& window_;
    const int16_t page_;
    TextCreation creation_;
    float scale_ = 1;
    TEXTSTYLE_LISTELEM spelled_out_;  // the insert that the stored text is: a title or a composer
    bool out_of_room_ = false;
    Target target_{this,
                   &window_.window(),
                   {.become_current =
                        [](bool on) {
                            if (!on) CloseEditText();
                        },
                    .key = [this](const platform::Event& event) { return window_.HandleKeyPress(event); }}};

public:
    EDIT_TEXT_BLOCK_SESSION editor{*this};
};

// Shared with whoever is in the middle of a call on it: a key or an alert may close it.
std::shared_ptr<EDIT_TEXT_INFO> open_text;

bool EDIT_TEXT_INFO::Open() {
    const TextAssignment text(key);
    const auto anchor = text.anchor();
    if (!text.block() || !anchor) return false;
    scale_ = anchor->scale;
    editor.m_Environ.pageNumber = page_;
    bool loaded = false;
    AtText([&] {
        loaded = editor.LoadEditTextBlock(text.block(), anchor->at, anchor->horizontal, anchor->vertical,
                                          kFontTextBlocks, text.color());
        if (loaded) spell_out();
    });
    if (!loaded || !TargetHandler::SetCurrentTarget(&target_)) return false;
    view().take_focus();
    AtText([this] { editor.SetActiveStatus(true); });
    return true;
}

bool EDIT_TEXT_INFO::IsShown() const {
    const int16_t page = GetTmxView() == kPageView ? GetPageScrollVal() : int16_t(0);
    return page == page_ && is_assigned() && TextAssignment(key).anchor();
}

void EDIT_TEXT_INFO::Place() {
    const TextAssignment text(key);
    const TextAssignment::Anchor anchor = *text.anchor();
    EPage::DeleteDisplayListObject(text.object());
    scale_ = anchor.scale;
    AtText([&] {
        editor.Align(anchor.at.x, anchor.at.y, anchor.horizontal, anchor.vertical);
        editor.Show();
    });
}

// An insert would only go as a whole. A title is to be corrected letter by letter, and copied as it reads.
void EDIT_TEXT_INFO::spell_out() {
    const int32_t run = editor.runs().FindStyleRun(0);
    if (run < 0 || editor.runs().GetRunEnd(run, editor.length()) < editor.length()) return;
    const TEXTSTYLE_LISTELEM insert = *editor.styles().FindStylePtr(editor.runs()[run].style);
    if (!IsFileInfo(insert.insert.tag)) return;
    spelled_out_ = insert;
    const int16_t font = insert.style.font.id;
    const std::string letters = MakeCaretText(FitText(editor.GetUnicode(0, editor.length()), font), font);
    const TEXTSTYLE_LISTELEM plain{.style = insert.style};
    editor.ReplaceText(0, editor.length(), &plain, letters, true);
    editor.SetSelectionRange(0, 0);
}

// The letters go back to the document's information, and the insert takes their place in `text`, unless there
// are none, or they have several styles or inserts of their own now.
void EDIT_TEXT_INFO::store_spelled_out(ALIGNED_TEXT_BLOCK& text) const {
    TEXTSTYLE style;
    TEXT_STYLE_MASK same;
    const bool is_plain = text.length() && !text.HasEmbeds();
    if (!is_plain || !text.GatherStyles(0, text.length(), style, same) || !same.all()) return;
    const std::string letters = text.GetUnicode(0, text.length());
    const EMBEDINFO& insert = spelled_out_.insert;
    if (letters != GetEmbedChars(insert, text.m_Environ, false) &&
        !SaveFileInfoString(letters, insert.tag).empty())
        return;
    // The first letter may have come with another character set of the same family.
    const int16_t font = spelled_out_.style.font.id;
    if (GetOrvenaFontName(style.font.id) == GetOrvenaFontName(font)) style.font.id = font;
    text.EmbedObject(insert, 0, text.length(), style);
}

// Answers whether the text's own block was written. One that reads as it is stored keeps its bytes.
bool EDIT_TEXT_INFO::store() {
    FORMATTED_TEXT_BLOCK stored;
    stored.m_Environ = editor.m_Environ;
    if (!stored.LoadFormattedTextBlock(editor.m_nTextBlockID, kFontTextBlocks, ECOLOR_BLACK)) return false;
    editor.m_TextBlock.rawText = stored.m_TextBlock.rawText;  // a snapshot may be from before it had one
    ALIGNED_TEXT_BLOCK text = editor;
    if (spelled_out_.insert.tag) store_spelled_out(text);
    if (stored.m_TextBlock == text.m_TextBlock && stored.GetText() == text.GetText()) return false;
    out_of_room_ = !text.SaveTextBlock();
    editor.m_TextBlock.rawText = text.m_TextBlock.rawText;
    return true;
}

// Without a changed record the view can't know that the block is missing from its page.
void EDIT_TEXT_INFO::update_views(bool stored) {
    if (!stored) window_.GetMusicView().Invalidate(kDrawAnew);
    NewUpdateMusicView(kUpdateNow);
    if (std::exchange(out_of_room_, false)) tell_no_room_for_text();
}

void EDIT_TEXT_INFO::FrameResized(EPOINT moved) {
    TextAssignment text(key);
    text.Move(moved, true);
    text.Save();
    store();
    NewUpdateMusicView(kUpdateSoon);
}

void EDIT_TEXT_INFO::Save() {
    bool stored = false;
    AtText([&] {
        editor.FinishComposition();
        editor.StoreInLastStep([&] { stored = store(); });
    });
    creation_.dirty_before = kDocumentChanged;  // the file may hold the block from now on
    if (stored) update_views(true);
}

bool EDIT_TEXT_INFO::Close() {
    const bool emptied = editor.length() == 0 && is_assigned();
    bool stored = false;
    AtText([&] {
        editor.FoldSteps(
            creation_.step ? kUndoCreateText : kUndoEditText,
            [&] {
                if (!emptied) return void(stored = store());
                TextAssignment(key).Delete();
                DeleteTextBlock(editor.m_nTextBlockID);
            },
            creation_.step);
        editor.SetActiveStatus(false);
    });
    const bool vanished = creation_.step && !DOCUNDOINFO().GetUndoInfo(creation_.step) && emptied;
    if (vanished) SetCurrentOrvenaDocumentDirtyFlag(creation_.dirty_before);
    if (emptied) SelectTable().deselect();
    if (TargetHandler::GetCurrentTarget() == &target_) TargetHandler::UnTarget();
    update_views(stored || emptied);
    return vanished;
}

bool open_editor(const SelectionKey& key, TextCreation creation) {
    DocumentWindow* window = GetCurrentDocumentWindow();
    if (!window || open_text) return false;
    auto opened = std::make_shared<EDIT_TEXT_INFO>(*window, key, creation);
    if (!opened->Open()) return false;
    open_text = std::move(opened);
    if (SELECTIONS* handle = FindTextHandle(key)) handle->shape = kInvisibleHandle;
    SelectTextHandle(key);
    PlaceOpenText();
    return true;
}

// A side that was hardly dragged follows the text.
NEWTEXTBLOCK block_in_frame(const EHRECT& frame) {
    static constexpr DUNIT kLeast = 20;
    const auto side = [](DUNIT dots) {
        return dots < kLeast ? int16_t(0) : saturated<int16_t>(GState::CurGState.HUNITtoOVPU_X(dots).value);
    };
    NEWTEXTBLOCK block;
    block.width = side(frame.right - frame.left);
    block.height = side(frame.bottom - frame.top);
    return block;
}

// The point of a frame that a new text on the page hangs on.
EHPOINT anchor_in_frame(const EHRECT& frame, const NEWTEXTBLOCK& block,
                        const TextAssignment::Anchor& anchor) {
    const auto edge = [](int32_t alignment, bool fixed, DUNIT first, DUNIT last) {
        return !fixed || alignment == kAlignLeft ? first
               : alignment == kAlignRight        ? last
                                                 : (first + last) / 2;
    };
    return {edge(anchor.vertical, block.height, frame.top, frame.bottom),
            edge(anchor.horizontal, block.width, frame.left, frame.right)};
}

}  // namespace

bool OpenEditText(const SelectionKey& key) { return open_editor(key, {}); }

void CreateAndEditText(const TM_MOUSECLICK_DATA& click, bool in_measure) {
    const EHRECT frame = drag_rect(click.point);
    if (!TargetHandler::UnTarget()) return;
    const EHPOINT corner{frame.top, frame.left};
    std::optional<TextAssignment> text =
        in_measure ? TextAssignment::InMeasure(click.point, corner) : std::nullopt;
    if (!text) text = TextAssignment::OnPage(corner);
    const auto anchor = text->anchor();
    if (!anchor) return;
    NEWTEXTBLOCK block;
    {
        const ESCALING scaling(GetViewPercent() * anchor->scale);
        block = block_in_frame(frame);
    }
    if (text->is_on_page()) text = TextAssignment::OnPage(anchor_in_frame(frame, block, *anchor));

    TextCreation creation{.dirty_before = GetCurrentOrvenaDocumentDirtyFlag()};
    Edit edit(kUndoCreateText);
    creation.step = GetCurrentUndoID();
    const uint16_t id = block.SaveNEWTEXTBLOCK(0);
    if (!id) return edit.end(), tell_no_room_for_text();
    text->Create(id);
    edit.end();
    NewUpdateMusicView(kUpdateNow);
    open_editor(text->key(), creation);
}

bool IsTextOpen() { return open_text != nullptr; }

bool IsTextBeingEdited(const SelectionKey& key) {
    const auto parts = [](const SelectionKey& k) { return std::tie(k.cmper1, k.cmper2, k.tag, k.inci); };
    return open_text && parts(open_text->key) == parts(key);
}

bool WithOpenText(const std::function<bool(EDIT_TEXT_BLOCK_SESSION&)>& use) {
    bool answer = false;
    if (const auto text = open_text) text->AtText([&] { answer = use(text->editor); });
    return answer;
}

// The view may be in the middle of painting, where nothing is stored.
void PlaceOpenText() {
    if (!open_text) return;
    if (open_text->IsShown()) return open_text->Place();
    platform::post([which = std::weak_ptr(open_text)] {
        if (const auto text = which.lock(); text && text == open_text && !text->IsShown()) CloseEditText();
    });
}

void SaveEditText() {
    if (const auto text = open_text) text->Save();
}

bool CloseEditText() {
    WithOpenText([](EDIT_TEXT_BLOCK_SESSION& editor) { return editor.FinishComposition(), true; });
    const auto text = std::exchange(open_text, nullptr);
    return text && text->Close();
}

void ChangeTextBlocks(int32_t undo_name, const std::function<void()>& change) {
    const auto in_editor = [&](EDIT_TEXT_BLOCK_SESSION& editor) {
        return editor.Change(undo_name, [&] { return change(), true; });
    };
    if (!WithOpenText(in_editor)) {
        Edit edit(undo_name);
        change();
        edit.end();
    }
    NewUpdateMusicView(kUpdateNow);
}
