#include "engine/graphics/paths/figure.h"

using Verb = platform::Path::Verb;

static FPOINT to_float(DPOINT p) { return {float(p.x), float(p.y)}; }

Figure& Figure::clear() {
    verbs_.clear();
    points_.clear();
    return *this;
}

Figure& Figure::add(Verb verb, DPOINT p) {
    verbs_.push_back(verb);
    points_.push_back(to_float(p));
    return *this;
}

Figure& Figure::curve_to(DPOINT control1, DPOINT control2, DPOINT end) {
    verbs_.push_back(Verb::cubic);
    points_.insert(points_.end(), {to_float(control1), to_float(control2), to_float(end)});
    return *this;
}

Figure& Figure::close() {
    verbs_.push_back(Verb::close);
    return *this;
}

Figure& Figure::add_rectangle(const EFRECT& r) {
    return move_to({r.left, r.top})
        .line_to({r.right, r.top})
        .line_to({r.right, r.bottom})
        .line_to({r.left, r.bottom})
        .close();
}

Figure& Figure::add_ellipse(const EFRECT& box) {
    const platform::Path path = platform::Path().add_ellipse({box.left, box.bottom, box.right, box.top});
    verbs_.insert(verbs_.end(), path.verbs().begin(), path.verbs().end());
    for (const platform::Point& p : path.points()) points_.push_back(to_float({p.x, p.y}));
    return *this;
}
