#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/geometry.h"

// What screen readers hear of views that the program paints, and of values that only a picture explains.

namespace platform {

class Control;
class View;

// Something that a view paints and a person chooses, such as a button of a palette.
struct SpokenPart {
    std::string name;
    Rect place;
    bool enabled = true, chosen = false;
};

enum class SpokenRole : uint8_t { picture, button, status };

// A view derives from this, too, when it is more than a picture.
class Spoken {
public:
    virtual ~Spoken() = default;
    virtual SpokenRole spoken_role() const { return SpokenRole::picture; }
    virtual std::vector<SpokenPart> spoken_parts() const { return {}; }
    // The one that has the keys while the view has them, from 0; -1: none.
    virtual int current_part() const { return -1; }
};

// After another part of it has got the keys or was chosen.
void tell_part(const View& view);
// Until then it is called as what it stands in.
void set_spoken_name(const View& view, const std::string& name);
// What the item's value means, in place of its hint. Each change is heard.
void set_spoken_value(const Control& item, const std::string& words);

}  // namespace platform
