#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "app/dialogs/targets.h"
#include "platform/controls/edit.h"

namespace platform {
class View;
}

// A field of a palette or another window that refuses characters and checks its text before it lets go of the
// keys. It is the current target while a person types in it.
class TextEdit {
public:
    // On a field of a dialog, which may go first. Without one it is empty and never valid.
    explicit TextEdit(ControlRef field);
    // With a field of its own, in a view that the program paints.
    TextEdit(WindowRef window, platform::View& view, const platform::Rect& place);
    virtual ~TextEdit();

    Target& target() { return target_; }
    WindowRef GetOwningWindow() const { return target_.GetOwningWindow(); }
    int16_t GetItemNumber() const { return own_ ? int16_t(-1) : item_; }

    std::string text() const;
    // Into a buffer of `size` bytes, cut between two characters and ended by a NUL; answers the length of the
    // whole text.
    int32_t GetCText(char* text, int32_t size) const;
    void SetCText(std::string_view text);
    void InsertText(std::string_view text);  // at the end

    void SetAlignment(platform::EditControl::Alignment alignment);
    void SetRect(const platform::Rect& place);  // of a field of its own
    void SetSelection(int32_t start, int32_t end);
    void SelectAll() { SetSelection(0, INT32_MAX); }

    virtual void Activate(bool on);
    virtual void BecomeCurrentTarget(bool on);
    // False for a character that is refused, and for Return, Enter, Tab and Escape.
    virtual bool DoKeyEvent(const platform::Event& key);
    virtual bool IsValid() { return field() != nullptr; }
    virtual void TakeBack() {}  // what was typed; for fields that can refuse it
    virtual bool FilterCharacter(char32_t) const { return true; }

protected:
    platform::EditControl* field() const;

private:
    TextEdit(WindowRef window, std::unique_ptr<platform::Form> own, ControlRef field);
    bool take_key(const platform::Event& key);

    std::unique_ptr<platform::Form> own_;
    EDLG dialog_;
    int16_t item_;
    Target target_;
};

enum KeyClasses : uint16_t {
    kDigitKeys = 0x001,
    kArrowKeys = 0x002,
    kBackspaceKeys = 0x004,
    kEnterKeys = 0x008,
    kEscapeKeys = 0x010,
    kReturnKeys = 0x020,
    kTabKeys = 0x040,
    kMinusKeys = 0x080,
    kLetterKeys = 0x100,
    kPointKeys = 0x200,
    kPunctuationKeys = 0x400,  // with the minus and the point
};
// Whether a character is of one of these classes, or one of the others.
bool StdKeyFilter(char32_t character, uint16_t classes, std::u32string_view others = {});

// A number between two bounds; a person who types anything else is told, and has to stay.
template <class Number>
class NumberTextEdit : public TextEdit {
public:
    NumberTextEdit(ControlRef field, Number initial, int32_t least, int32_t most);

    Number GetValue() const;
    void SetValue(Number value);  // nothing happens outside the bounds

    bool IsValid() override;
    bool FilterCharacter(char32_t character) const override;
    virtual bool RangeCheck() const;
    virtual void InvalidAlert();

private:
    void show(Number value);
    int32_t least_, most_;
};

using IntegerTextEdit = NumberTextEdit<int32_t>;
using RealTextEdit = NumberTextEdit<double>;  // shown with two decimals at most
