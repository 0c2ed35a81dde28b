#pragma once

namespace platform {
struct Event;
}

// Every key that no field has taken comes here from the main window. It asks in turn: the tool's claim, the
// menus, the front document's window, playback. So views and windows of documents take no keys themselves.
bool RouteKey(const platform::Event& key);

// Runs the command whose enabled item shows these keys; false when there is none.
bool DoMenuKeyEvent(const platform::Event& key);
