#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/geometry.h"

namespace platform {

class View;

// While it lives, the desktop's input method works for a view: dead keys, the compose key, scripts that are
// typed by picking from a list. An editor has one as long as it is open; the view may be that of a drawn item
// of a dialog. Keys that the input method takes reach nobody else, all others come as keys. Texts are UTF-8.
class TextInput {
public:
    explicit TextInput(View& view);
    ~TextInput();  // what is in composition is dropped
    TextInput(const TextInput&) = delete;
    TextInput& operator=(const TextInput&) = delete;

    // Finished text, to be taken as if it was typed. It may destroy this object.
    std::function<void(const std::string& text)> on_commit;
    // `composition` is another one.
    std::function<void()> on_compose;

    // What is not finished yet, to be shown underlined at the caret.
    const std::string& composition() const;
    // Before the caret moves or the text is stored: the input method commits what it has, or drops it.
    void finish();
    // In the view: lists of candidates open beside it.
    void set_caret(const Rect& place);

private:
    class Watcher;
    std::unique_ptr<Watcher> watcher_;
};

}  // namespace platform
