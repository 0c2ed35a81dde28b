#include "app/dialogs/targets.h"

#include <utility>

#include "platform/event.h"
#include "platform/windows/windows.h"

namespace {

Target* current = nullptr;

}  // namespace

Target::Target(void* object, WindowRef window, Callbacks callbacks)
    : object_(object), window_(window), callbacks_(std::move(callbacks)) {}

Target::~Target() {
    if (current == this) current = nullptr;
}

void Target::set_active(bool active) {
    if (std::exchange(active_, active) != active && callbacks_.activate) callbacks_.activate(active);
}

void Target::tell_current(bool is_current) const {
    // A copy: who is told that the typing is over may destroy the target.
    if (const auto tell = callbacks_.become_current) tell(is_current);
}

void Target::TakeBack() const {
    if (const auto take_back = callbacks_.take_back) take_back();
}

Target* TargetHandler::GetCurrentTarget() { return current; }

bool TargetHandler::SetCurrentTarget(Target* target) {
    if (target == current) return true;
    if (current && !current->IsValid()) return false;
    if (Target* before = std::exchange(current, nullptr)) {
        before->Deactivate();
        before->tell_current(false);
    }
    current = target;
    if (target) target->tell_current(true);
    if (target && target == current) target->Activate();
    return true;
}

void TargetHandler::EndTyping() {
    if (UnTarget()) return;
    if (current) current->TakeBack();
    UnTarget();
}

void TargetHandler::ActivateTarget(bool on) {
    if (current) current->set_active(on);
}

bool TargetHandler::DoKeyEvent(const platform::Event& key) {
    if (!current) return false;
    Target* neighbour = key.shift() ? current->previous : current->next;
    if (key.key == platform::kTabKey && neighbour) return SetCurrentTarget(neighbour), true;
    if (current->DoKeyEvent(key)) return true;
    if (key.key == platform::kReturnKey || key.key == platform::kEnterKey) UnTarget();
    return false;
}

bool TargetHandler::TargetInFloatingWindow() {
    const platform::Window* window = current ? current->GetOwningWindow() : nullptr;
    return window && !window->is_document() && window->kind() != platform::kDialogWindow;
}
