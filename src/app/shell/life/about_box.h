#pragma once

#include <memory>

namespace platform {
class Notice;
}

// Shows the program's name, version and links, until a key is pressed or a click beside the links.
void DoAbout();

// The same face while the program starts; it goes with the answer.
std::unique_ptr<platform::Notice> OpenSplashScreen();
