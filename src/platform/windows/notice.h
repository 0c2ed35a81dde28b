#pragma once

#include <cstdint>
#include <memory>

namespace platform {

class Form;

// A dialog of resources/dialogs that only tells what goes on while the program is busy. It never becomes the
// active window: what a person types meanwhile still reaches the one that was.
class Notice {
public:
    explicit Notice(int16_t dialog);
    ~Notice();
    Notice(const Notice&) = delete;
    Notice& operator=(const Notice&) = delete;

    Form& form() const;
    // Brings it onto the screen as it is now, without waiting for the event loop. Keys and clicks wait.
    void show();
    // They lie above all else, also above a question. Each comes back with its next show().
    static void hide_all();

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
