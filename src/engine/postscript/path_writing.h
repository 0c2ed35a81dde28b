#pragma once

#include <span>

#include "engine/postscript/ps_text.h"
#include "platform/drawing/path.h"

// Writes the steps of a path. `place` answers where in the output one of its points lies.
template <class Point, class Place>
void write_path(PSText& to, std::span<const platform::Path::Verb> verbs, const Point* next,
                const Place& place) {
    const auto write = [&](int points, std::string_view step) {
        for (; points > 0; --points) {
            const platform::Point at = place(*next++);
            to.begin(at.x, at.y);
        }
        to.line(step);
    };
    for (const platform::Path::Verb verb : verbs) {
        switch (verb) {
            case platform::Path::Verb::move:
                write(1, "m");
                break;
            case platform::Path::Verb::line:
                write(1, "L");
                break;
            case platform::Path::Verb::cubic:
                write(3, "C");
                break;
            case platform::Path::Verb::close:
                write(0, "closepath");
                break;
        }
    }
}
