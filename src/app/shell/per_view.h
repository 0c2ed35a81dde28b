#pragma once

#include <any>
#include <type_traits>

class MusicGlobalsRec;

namespace shell {

// What changes with the view that has the focus. All of them are known from the program's start to its end.
class ViewState {
protected:
    ViewState();
    ViewState(const ViewState&) = delete;
    ViewState& operator=(const ViewState&) = delete;

private:
    friend MusicGlobalsRec;
    virtual std::any value() const = 0;
    virtual void set_value(const std::any& value) = 0;  // nothing for a view that is new

    ViewState* const next_;
};

}  // namespace shell

// A variable of which each view has a value of its own, such as where a tool works. Its type says so, and
// nothing else is to be done:
//
//     inline PerView<int16_t> LyNumb{1};
//
// It holds the value of the view that has the focus (documents/window_focus.h). A new view begins with the
// first one, and what a view had goes with it. At file level only, and for the main thread alone.
//
// PerView<T&> does the same for a variable that a room below owns.
template <class T>
class PerView : shell::ViewState {
    using Value = std::remove_reference_t<T>;

public:
    explicit PerView(T first) : first_(first), now_(first) {}
    PerView() requires std::is_default_constructible_v<T> : PerView(T()) {}

    PerView& operator=(const PerView& other) { return *this = other.now_; }
    PerView& operator=(const Value& value) { return now_ = value, *this; }
    operator Value&() { return now_; }
    operator const Value&() const { return now_; }
    Value* operator->() { return &now_; }

private:
    friend MusicGlobalsRec;
    std::any value() const override { return now_; }
    void set_value(const std::any& value) override { now_ = value.has_value() ? *cast(value) : first_; }
    static const Value* cast(const std::any& value) { return std::any_cast<Value>(&value); }

    const Value first_;
    T now_;
};
