// Typing in the shape editor.

#include <vector>

#include "app/tools/shape_editor/path_edits.h"
#include "app/tools/shape_editor/path_listener.h"
#include "app/tools/shape_editor/path_objects.h"
#include "app/tools/shape_editor/shape_editor.h"
#include "platform/event.h"

namespace {

class Characters : public PathListener {
public:
    explicit Characters(const EGraphicsPath& path) { WalkPath(path, *this); }
    void character(const PathCharacter& c) override { all.push_back(c); }
    std::vector<PathCharacter> all;
};

// From the instruction on; where the object ends, if it has no more.
int32_t next_character(const EGraphicsPath& path, int32_t i) {
    while (path.instructions[i].code != kPathCharacter && !EndsPathLevel(path.instructions[i].code) &&
           path.instructions[i].code != kPathEnd)
        ++i;
    return i;
}

int32_t end_of_text(const EGraphicsPath& path, int32_t i) {
    while (path.instructions[i].code == kPathCharacter) i = next_character(path, i + 1);
    return i;
}

// Within the same object; -1: none.
int32_t character_before(const EGraphicsPath& path, int32_t i) {
    for (--i; i >= 0 && !StartsPathLevel(path.instructions[i].code); --i)
        if (path.instructions[i].code == kPathCharacter) return i;
    return -1;
}

}  // namespace

bool ShapeEditor::press_text() {
    EGraphicsPath& path = state_.path;
    DeleteEmptyPathObjects(path);
    state_.insertion = -1;
    int32_t hit = HitTestTextObjects(path, pressed_);
    if (hit < 0) {
        hit = state_.insertion = NewPathObject(path, tool_, place_after_object(), pressed_);
        if (hit < 0) return false;
    } else {
        for (const PathCharacter& c : Characters(path).all)
            if (pressed_.x.value >= c.at.x && pressed_.x.value <= c.at.x + c.width &&
                pressed_.y.value >= c.at.y - c.descent && pressed_.y.value <= c.at.y + c.ascent)
                state_.insertion = c.instruction;
        if (state_.insertion < 0) state_.insertion = end_of_text(path, hit);
    }
    SelectPathObject(path, path.GetGroupOrObject(hit), 0, true, kPathFrameMode);
    return true;
}

ORVENAFONT ShapeEditor::TypingFont() const { return GetLastFont(state_.path, state_.insertion, SD_DefFont); }

bool ShapeEditor::Type(uint8_t character) {
    if (tool_ != kShapeTextTool || state_.insertion < 0) return false;
    edit([&] {
        return InsertPathValues(state_.path, state_.insertion++, kPathCharacter, {int32_t(character)}) >= 0;
    });
    return true;
}

bool ShapeEditor::type_key(int32_t key) {
    EGraphicsPath& path = state_.path;
    int32_t& at = state_.insertion;
    if (at < 0) return false;
    switch (key) {
        case platform::kEnterKey:
            at = -1;
            return true;
        case platform::kBackspaceKey:
        case platform::kLeftKey: {
            const int32_t before = character_before(path, at);
            if (before < 0) return true;
            if (key == platform::kLeftKey) return at = before, true;
            edit([&] { return path.DeletePathInst(at = before), true; });
            return true;
        }
        case platform::kRightKey:
            if (!EndsPathLevel(path.instructions[at].code)) at = next_character(path, at + 1);
            return true;
        case platform::kDeleteKey:
        case platform::kKeypadClearKey:
            if (path.instructions[at].code == kPathCharacter)
                edit([&] { return path.DeletePathInst(at), true; });
            return true;
        default:
            return false;
    }
}

std::optional<ShapeEditor::Caret> ShapeEditor::caret() const {
    if (tool_ != kShapeTextTool || state_.insertion < 0) return {};
    const EGraphicsPath& path = state_.path;
    int32_t object = state_.insertion;
    while (object > 0 && !StartsPathLevel(path.instructions[object].code)) --object;
    const PATHDATA* v = path.GetPathData(object);
    Caret caret{{OVPU(v[kPathStartX].whole), OVPU(v[kPathStartY].whole)}, TypingFont().size * kOvpuPerPoint};
    const OVPU line_start = caret.foot.x;
    for (const PathCharacter& c : Characters(path).all) {
        if (c.instruction < object || c.instruction > state_.insertion) continue;
        const bool is_new_line = c.code == '\r' || c.code == '\n';
        caret.height = OVPU(c.ascent);
        caret.foot = {OVPU(c.at.x), OVPU(c.at.y)};
        if (c.instruction == state_.insertion) break;
        if (is_new_line) {
            caret.foot = {line_start, OVPU(c.at.y - c.ascent - c.descent)};
        } else {
            caret.foot.x += OVPU(c.width);
        }
    }
    return caret;
}
