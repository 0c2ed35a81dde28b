#pragma once

#include <memory>

namespace platform {

// The one application object of the process: the toolkit's state, the locale, the end on a signal.
// Stands before any window, picture or font is made, and outlives them.
class Application {
public:
    Application(int& argc, char** argv);
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    // Handles events until the program is told to end; answers its exit status.
    static int run();
    // Whether it was a signal that ended the run, and not a person who could be asked.
    static bool was_terminated();

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
