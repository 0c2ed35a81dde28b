#pragma once

#include <memory>

namespace platform {

// The one application object of the process: the toolkit's state and the locale.
// Stands before any window, picture or font is made, and outlives them.
class Application {
public:
    Application(int& argc, char** argv);
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    // Handles events until the program is told to end; answers its exit status.
    static int run();

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
